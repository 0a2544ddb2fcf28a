// Loads pictures and sprite sheets, and frees them.
#include "Tools/ParseEncryption.h"

#include <filesystem>

#include "Tools/Settings.h"
#include "engine/base/Log.h"
#include "engine/render/FrameCache.h"
#include "engine/render/Texture.h"

using namespace engine;

ParseEncryption* ParseEncryption::getInstance() {
    static auto* loader = new ParseEncryption;
    return loader;
}

// --- Sprite sheets

void ParseEncryption::ParseIMG(const std::string& name, bool pvr, bool jpg) {
    const std::string ending = pvr ? ".pvr.ccz" : jpg ? ".jpg" : ".png";
    removeplist(name);  // an update may have replaced the file
    const auto& key = Settings::current().textureKey;
    TextureCache::getInstance()->setTextureKey(key[0], key[1], key[2], key[3]);  // only for encrypted sheets
    FrameCache::getInstance()->addSheet(name + ".plist", name + ending);
}

void ParseEncryption::removeplist(const std::string& name) {
    FrameCache::getInstance()->removeSheet(name + ".plist");
}

void ParseEncryption::Add_PlayLayer_Plist() {
    ParseIMG("fightRES1");
    ParseIMG("fightRES2");
}

// --- Single pictures

void ParseEncryption::ParsePicture(const std::string& file) {
    removePicture(file);  // an update may have replaced it
    TextureCache::getInstance()->add(file);
}

void ParseEncryption::removePicture(const std::string& file) {
    TextureCache::getInstance()->remove(file);
}

// Loads the backgrounds of the hub and its screens.
void ParseEncryption::Add_MianLayer_Plist() {
    for (const char* picture :
         {"bg_city0.jpg", "pic_bgquan01.png", "pic_bgquan02.png", "pic_jingjibg.jpg", "shouyebg_01.jpg",
          "shouyebg_02.jpg", "shouyebg_03.jpg", "shouyebg_04.jpg", "shouyebg_05.jpg", "shouyebg_06.jpg",
          "shouyebg_07.jpg", "shouyebg_08.jpg", "shouyebg_09.jpg"}) {
        ParsePicture(picture);
    }
}

// Loads all pictures of a folder whose names end with the suffix. The folder must be one of the search paths,
// because only the names are passed on.
void ParseEncryption::checkFileToCache(const std::string& directory, const std::string& suffix) {
    std::error_code ignored;  // a missing folder counts as empty
    for (const auto& entry : std::filesystem::directory_iterator(directory, ignored)) {
        const std::string name = entry.path().filename();
        const bool hasSuffix = name.size() > suffix.size() && name.ends_with(suffix);
        if (!entry.is_regular_file(ignored) || !hasSuffix) continue;
        log("Ok file_name %s\n", name.c_str());
        ParsePicture(name);
    }
}

// --- Everything

// Frees all pictures before a loading screen loads new ones. It is not possible to free only the unused ones,
// so `false` does nothing.
void ParseEncryption::removeAllOrUnusePic(bool all) {
    if (!all) return;
    FrameCache::getInstance()->clear();
    TextureCache::getInstance()->removeAll();
}

// Frees all pictures at the end of the game, when nothing is drawn any more.
void ParseEncryption::Remove_Common_Plist() {
    TextureCache::getInstance()->removeAll();
}
