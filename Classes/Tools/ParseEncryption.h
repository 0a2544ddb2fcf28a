#pragma once

#include <string>

// Loads pictures and sprite sheets before a screen needs them, and frees them.
//
// A loading screen first frees everything and then loads the pictures of the hub or of a battle, so the two
// sets are never in memory together. Other screens load a missing sheet themselves.
class ParseEncryption {
public:
    static ParseEncryption* getInstance();

    // Loads a sprite sheet. Its picture is a ".png" file, or another format if one of the flags is set.
    //
    // `ParseIMG` and `ParsePicture` read a file again if it is already loaded, because an update may have
    // replaced it.
    void ParseIMG(const std::string& name, bool pvr = false, bool jpg = false);
    void removeplist(const std::string& name);
    void ParsePicture(const std::string& file);
    void removePicture(const std::string& file);

    void Add_MianLayer_Plist();          // the backgrounds of the hub and its screens
    void Add_PlayLayer_Plist();          // the sheets of a battle
    void removeAllOrUnusePic(bool all);  // `false` is ignored: unused pictures stay
    void Remove_Common_Plist();          // frees all pictures at the end of the game
    // Loads all pictures of a folder that end with `suffix`. The folder must be one of the search paths.
    void checkFileToCache(const std::string& directory, const std::string& suffix);

    // These functions do nothing, because the screens load and free their pictures themselves.
    void AddZhuJue_Plist() {}
    void RemoveZhuJue_Plist() {}
    void Add_Common_Plist() {}
    void Remove_MianLayer_Plist() {}
    void Remove_PlayLayer_Plist() {}
};
