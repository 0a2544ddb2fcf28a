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

void ParseEncryption::ParseIMG(const std::string& name, bool pvr, bool jpg) {
    removeplist(name);
    const auto& key = Settings::current().textureKey;
    TextureCache::getInstance()->setTextureKey(key[0], key[1], key[2], key[3]);
    FrameCache::getInstance()->addSheet(name + ".plist", name + (pvr ? ".pvr.ccz" : jpg ? ".jpg" : ".png"));
}

void ParseEncryption::removeplist(const std::string& name) {
    FrameCache::getInstance()->removeSheet(name + ".plist");
}

void ParseEncryption::ParsePicture(const std::string& file) {
    removePicture(file);
    TextureCache::getInstance()->add(file);
}

void ParseEncryption::removePicture(const std::string& file) {
    TextureCache::getInstance()->remove(file);
}

void ParseEncryption::Add_MianLayer_Plist() {
    for (const char* picture :
         {"bg_city0.jpg", "pic_bgquan01.png", "pic_bgquan02.png", "pic_jingjibg.jpg", "shouyebg_01.jpg",
          "shouyebg_02.jpg", "shouyebg_03.jpg", "shouyebg_04.jpg", "shouyebg_05.jpg", "shouyebg_06.jpg",
          "shouyebg_07.jpg", "shouyebg_08.jpg", "shouyebg_09.jpg"}) {
        ParsePicture(picture);
    }
}

void ParseEncryption::Add_PlayLayer_Plist() {
    ParseIMG("fightRES1");
    ParseIMG("fightRES2");
}

void ParseEncryption::removeAllOrUnusePic(bool all) {
    if (!all) return;
    FrameCache::getInstance()->clear();
    TextureCache::getInstance()->removeAll();
}

void ParseEncryption::Remove_Common_Plist() {
    TextureCache::getInstance()->removeAll();
}

void ParseEncryption::checkFileToCache(const std::string& directory, const std::string& suffix) {
    std::error_code ignored;  // a missing folder counts as empty
    for (const auto& entry : std::filesystem::directory_iterator(directory, ignored)) {
        const std::string name = entry.path().filename();
        if (!entry.is_regular_file(ignored) || name.size() <= suffix.size() || !name.ends_with(suffix))
            continue;
        log("Ok file_name %s\n", name.c_str());
        ParsePicture(name);
    }
}
