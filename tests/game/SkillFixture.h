#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "BattleFixture.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"

// Two armies, a board and the skills of the game, without a window.
//
// Every card has attack 7, armour 5, 20 hit points, magic 2 and the colour 0; its skill costs 10 energy. The
// player's stand at the places 0 to 2, the enemy's at 4 to 6. The board holds the colours 0 to 6 in turn.
// What the battle layer does on messages is done here in the fewest words: triggers look, dead cards leave.
class SkillTest : public BattleTest {
protected:
    SkillTest();
    ~SkillTest() override;

    CardSprite* at(int place) { return cards[place]; }
    void stand();  // all cards and gems as they were at the beginning
    SushiSprite* gem(int row, int col) { return board[static_cast<size_t>(row * 8 + col)]; }

    // As the player, or the computer, casts it. What has to be picked is picked when the skill asks for it.
    void cast(CardSprite* caster, int skill, CardSprite* pick = nullptr, SushiSprite* gem = nullptr);
    void install(CardSprite* card, int skill);  // a skill that waits for an event

    // A row as the table writes it, and a table that holds one skill: number 900.
    struct Row {
        int side, mode;
        bool wantsPick;
        int logic;
        std::array<int, 4> values;
        const char* number = "0";
        const char* second = "0";
        bool isShared = false;
    };
    void teach(const std::vector<Row>& rows);
    void turnStage(int stage);  // what the battle says at the steps of a turn

    // What has changed since the cast began: "4: armour 0 hp 17, 5: status 2".
    std::string changes();
    int count(int colour);
    int marked();                           // gems that will be cleared
    long told(const std::string& message);  // how often since the cast began

    std::vector<std::string> messages;

private:
    struct Listener;
    using Values = std::array<int, 5>;
    Values valuesOf(CardSprite* card);
    void remember();

    std::map<int, RefPtr<CardSprite>> cards;
    std::map<int, Values> before;
    std::array<SushiSprite*, 64> board{};
    Army own, enemy;
    std::unique_ptr<Listener> listener;
};
