#pragma once

#include <string>

// Puts sprite sheets and single pictures into the caches and takes them out again, one family of screens at
// a time.
class ParseEncryption {
public:
    static ParseEncryption* getInstance();

    // (Re)loads the sheet `name` + ".plist" with its ".pvr.ccz", ".jpg" or ".png"; the first flag wins.
    void ParseIMG(const std::string& name, bool pvr, bool jpg);
    void removeplist(const std::string& name);
    void ParsePicture(const std::string& file);
    void removePicture(const std::string& file);

    void Add_MianLayer_Plist();          // what the hub shows
    void Add_PlayLayer_Plist();          // what a battle shows
    void removeAllOrUnusePic(bool all);  // false: nothing
    void Remove_Common_Plist();          // all textures
    void checkFileToCache(const std::string& directory, const std::string& suffix);

    // The screens of these families load and drop their pictures themselves.
    void AddZhuJue_Plist() {}
    void RemoveZhuJue_Plist() {}
    void Add_Common_Plist() {}
    void Remove_MianLayer_Plist() {}
    void Remove_PlayLayer_Plist() {}
};
