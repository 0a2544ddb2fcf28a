#pragma once

#include <vector>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "LayoutNames.h"
#include "Parse/Master.h"
#include "ScreenFixture.h"
#include "engine/draw/ColorLayer.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"

// A battle with four cards on each side. Only the skill of the player's first card needs a target.
class BattleScreenTest : public ScreenTest {
protected:
    void SetUp() override { startBattle(); }
    void startBattle();  // waits until the player's first turn

    CardSprite* own(size_t slot) { return battle->ownArmy->cards.at(slot); }
    CardSprite* enemy(size_t slot) { return battle->enemyMaster->army->cards.at(slot); }
    static void charge(CardSprite* card) { card->mp = card->f_maxmp; }

    // A tap on a card opens a panel with its values and skills. The player's cards can cast their skill
    // there. These taps do not wait, so that tests can look at the beginning of a cast.
    static void openPanel(CardSprite* card);
    static void closePanel() { tapWithoutWaiting(cardBackButton); }
    static bool isPanelOpen() { return isShown("Panel_3"); }
    // Null if the panel does not show the button.
    static Button* castButton() { return dynamic_cast<Button*>(shown("btn_XZ_0")); }
    static void cast() { tapWithoutWaiting("btn_XZ_0"); }

    // Tests are not friends of `PlayLayer`, so they use these functions.
    Node* dimLayer() { return battle->dimLayer; }
    Node* turnBanner() { return battle->turnBanner; }
    Node* cardLayer() { return battle->cardLayer; }
    Node* skillEditor() { return battle->skillEditorLayer; }
    bool hasTools() { return battle->testMenu; }
    Vec2 positionOfSlot(size_t slot) { return battle->slotPositions.at(slot); }
    void openSettings() { battle->SettingLayerShow(nullptr); }
    void announce(const char* picture, Vec2 place) {
        battle->announce(picture, "battle_mana_surge.mp3", place);
    }
    const auto& announcements() { return battle->words; }
    void removeCard(CardSprite* card);

    enum class Side { Own, Enemy };
    struct Reinforcement {
        const char* card;
        int slot;
    };
    static constexpr int levelOfReinforcements = 5;
    // Adds cards to one side during the battle, as scripts do.
    void reinforce(Side side, const std::vector<Reinforcement>& cards);

    WeakPtr<PlayLayer> battle;
};
