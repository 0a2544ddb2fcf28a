/*
 * Builds paths in the writable folder, without checking that the file exists.
 */
#include "Tools/PathTools.h"

#include "engine/io/Files.h"

PathTools* PathTools::getInstance() {
    static PathTools tools;
    return &tools;
}

std::string PathTools::convertRealPath(const std::string& name, Path_Type_Enum kind) {
    // `kind` is the index, so the order must match the enum's values.
    static constexpr const char* folders[] = {"SpineAnime/", "Music/",     "CityBackground/",
                                              "ItemIcon/",   "CsbUpdate/", "localImage/"};
    // Any other kind adds no folder.
    bool known = kind >= PathKind::SpineAnime && kind <= PathKind::LocalImage;
    return getRealPath((known ? folders[kind] : "") + name);
}

std::string PathTools::getRealPath(const std::string& name) {
    return engine::Files::getWritablePath() + name;
}
