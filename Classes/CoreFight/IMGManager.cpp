/*
 * Forwards the loading and removal of picture sheets to the shared `ParseEncryption`; the manager
 * keeps no state, so it does not count how often the card pictures were loaded.
 */
#include "CoreFight/IMGManager.h"

#include "Tools/ParseEncryption.h"

namespace {

constexpr const char* cardPictures = "kapai";

}  // namespace

IMGManager* IMGManager::getInstance() {
    static IMGManager manager;
    return &manager;
}

void IMGManager::ParseIMG(const std::string& name, bool pvr) {
    ParseEncryption::getInstance()->ParseIMG(name, pvr, false);
}

void IMGManager::LoadRes_CoreFight() {
    ParseIMG(cardPictures, false);
}

void IMGManager::ReleaseRes_CoreFight() {
    ParseEncryption::getInstance()->removeplist(cardPictures);
}
