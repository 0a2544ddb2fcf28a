#pragma once

#include <string>

// Loads sprite sheets and pictures into the caches and removes them, usually for a group of screens.
class ParseEncryption {
public:
    static ParseEncryption* getInstance();

    // Loads a sprite sheet, even if it is already in the cache. Its picture is a ".png" file, or another
    // format if one of the flags is set.
    void ParseIMG(const std::string& name, bool pvr = false, bool jpg = false);
    void removeplist(const std::string& name);
    void ParsePicture(const std::string& file);
    void removePicture(const std::string& file);

    void Add_MianLayer_Plist();          // the pictures of the hub
    void Add_PlayLayer_Plist();          // the pictures of a battle
    void removeAllOrUnusePic(bool all);  // does nothing if `all` is false
    void Remove_Common_Plist();          // all textures
    void checkFileToCache(const std::string& directory, const std::string& suffix);

    // These functions do nothing, because the screens load and free their pictures themselves.
    void AddZhuJue_Plist() {}
    void RemoveZhuJue_Plist() {}
    void Add_Common_Plist() {}
    void Remove_MianLayer_Plist() {}
    void Remove_PlayLayer_Plist() {}
};
