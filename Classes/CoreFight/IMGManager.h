#pragma once

#include <string>

// Loads the sprite sheet of the card pictures, for screens that show cards outside a battle.
class IMGManager {
public:
    static IMGManager* getInstance();

    void ParseIMG(const std::string& name, bool pvr);  // with the texture ".pvr.ccz" if `pvr`, else ".png"
    void LoadRes_CoreFight();
    void ReleaseRes_CoreFight();
};
