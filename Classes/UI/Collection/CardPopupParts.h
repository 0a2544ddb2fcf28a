#pragma once

#include "UI/Collection/Cardmoreinfolayer.h"

// The visible parts of a card's pop-up in one of its modes.
struct CardPopupParts {
    bool isOwnCard = false;  // false if the pop-up creates a card just to display it
    int tabs = 0;            // how many tabs are visible, counted from the first one
    bool hasButton = false;  // the button at the bottom
    bool hasMoney = false;   // the player's gold and hero souls
    bool hasCopies = true;   // the number of copies that the player has

    static CardPopupParts of(int mode) {
        switch (mode) {
            case Cardmoreinfolayer::OfHandbook: return {.isOwnCard = true, .tabs = 4, .hasMoney = true};
            case Cardmoreinfolayer::ToSummon: return {.isOwnCard = true, .hasButton = true, .hasMoney = true};
            case Cardmoreinfolayer::OfPicker:
                return {.isOwnCard = true, .tabs = 4, .hasButton = true, .hasMoney = true};
            case Cardmoreinfolayer::OfTeam:
                return {.isOwnCard = true, .tabs = 2, .hasButton = true, .hasMoney = true};
            case Cardmoreinfolayer::OfArena: return {.hasCopies = false};
            case Cardmoreinfolayer::OtherForm: return {.hasMoney = true, .hasCopies = false};
            default: return {};
        }
    }
    bool hasTab(int tab) const { return tab < tabs; }
};
