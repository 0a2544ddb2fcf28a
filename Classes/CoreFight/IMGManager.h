#pragma once

#include <string>

// Loads the sheet of the card pictures alone, for a screen that shows cards outside a battle.
class IMGManager {
public:
    static IMGManager* getInstance();

    void ParseIMG(const std::string& name, bool pvr);  // the sheet with its ".pvr.ccz", else its ".png"
    void LoadRes_CoreFight();
    void ReleaseRes_CoreFight();
};
