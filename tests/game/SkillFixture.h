#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "BattleFixture.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "SkillRows.h"

// Two armies, a board and the skills of the game, without a battle layer. The fixture handles the messages
// that the battle layer would handle: it runs triggers and removes dead cards.
//
// The player's cards have the places 0 to 2, the enemy's 4 to 6. All cards start with the values below and
// are blue. The gems of the board have the colours 0 to 6 in turn.
class SkillTest : public BattleTest {
protected:
    SkillTest();
    ~SkillTest() override;

    static constexpr int startAttack = 7, startArmour = 5, startHp = 20, startMagic = 2, energyCost = 10;

    // The card that started at this place, even if it has moved since then.
    CardSprite* at(int place) { return cards[place]; }
    void resetBattle();  // resets armies, cards and gems to their start, and forgets all messages
    SushiSprite* gem(int row, int col) { return board[static_cast<size_t>(row * 8 + col)]; }

    // Casts as the player or the computer would. If the skill asks for a pick, it gets this card or gem.
    void cast(CardSprite* caster, int skill, CardSprite* pick = nullptr, SushiSprite* gem = nullptr);
    void install(CardSprite* card, int skill);  // gives the card a skill that waits for an event

    static constexpr int taught = 900;
    void teach(const std::vector<SkillRow>& rows);  // adds skill `taught` to the game's table
    void turnStage(int moment);                     // tells all cards about a `TurnMoment`

    // The values that have changed since the start of the last cast (or since `resetBattle`), and all
    // statuses: "4: armour 0 hp 17, 5: frozen".
    std::string changes();
    int gemsOfColour(int colour);  // the number of gems
    int markedGems();              // the number of gems that will be cleared
    // The number of these messages since the start of the last cast: "turn over", "animation starts",
    // "animation ends", "extra turn" or "enemy goes on".
    long timesSent(const std::string& message);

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
