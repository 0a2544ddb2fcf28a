#pragma once

#include <initializer_list>
#include <map>
#include <memory>
#include <string>

#include "BattleFixture.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/PlayLayer.h"
#include "SkillRows.h"

// Gives the tests access to private members of the battle.
class OpenBattle : public PlayLayer {
public:
    static OpenBattle* create() { return make<OpenBattle>(); }
    using PlayLayer::addMPData;
    using PlayLayer::aicallback;
    using PlayLayer::AILogic;
    using PlayLayer::announcedSide;
    using PlayLayer::aotoChange;
    using PlayLayer::boardColours;
    using PlayLayer::changeRightStart;
    using PlayLayer::checkTableISOverLink;
    using PlayLayer::coinToss;
    using PlayLayer::colourSurgeFired;
    using PlayLayer::comboCount;
    using PlayLayer::createFightData;
    using PlayLayer::createSkill;
    using PlayLayer::DisplayMytime;
    using PlayLayer::endTurn;
    using PlayLayer::enemyTimeNode;
    using PlayLayer::enenyQuitFight;
    using PlayLayer::getMagicEnergy;
    using PlayLayer::getNormalhurtTargetCard;
    using PlayLayer::IntervalJudgement;
    using PlayLayer::isSureSurge;
    using PlayLayer::isTurnPass;
    using PlayLayer::leaveArmy;
    using PlayLayer::LineJudgement;
    using PlayLayer::MoveCell;
    using PlayLayer::moveDueIn;
    using PlayLayer::myTimeNode;
    using PlayLayer::myTimeText;
    using PlayLayer::ownMaster;
    using PlayLayer::pvpClock;
    using PlayLayer::rechangeRight;
    using PlayLayer::refreshUIAndRemove;
    using PlayLayer::reportResult;
    using PlayLayer::SettingLayerShow;
    using PlayLayer::setTriggerStage;
    using PlayLayer::Side;
    using PlayLayer::skillEditorLayer;
    using PlayLayer::slotPositions;
    using PlayLayer::swapCircleSource;
    using PlayLayer::swapCircleTarget;
    using PlayLayer::testMenu;
    using PlayLayer::tipWay;
    using PlayLayer::touchSpine;
    using PlayLayer::turnOver;
    using PlayLayer::updateBuffer;
    using PlayLayer::updateTimer;
};

// A whole battle without a window, with tiny layouts.
//
// Each side has three cards without skills, which start with the values below. Cards 0, 1 and 2 get energy
// from blue, red and green gems. There are no random surges.
class BoardTest : public BattleTest {
protected:
    BoardTest();
    ~BoardTest() override;

    static constexpr int startAttack = 7, startArmour = 5, startHp = 20, startMagic = 2, energyCost = 10;

    void enter();                // creates the battle from the game state
    void begin();                // the same, and waits until the player can make the first move
    void awaitStage(int stage);  // waits for a `BattleStage`, and fails after 20 seconds

    // The battle checks its board in regular ticks. After `tickByHand`, only the test calls them.
    void tickByHand() { battle->IsOpenUpdateLogic(false); }
    void tick() { battle->updateLogic(0.2f); }

    // Sets the colours of the gems, as `GemColour` numbers. The last row is row 0, at the bottom. All cells
    // that are '.' or not given get colours without a run. They offer a few moves, all at the upper right.
    void setBoard(const std::vector<const char*>& rows);
    void setBoardWithMove();   // gem (1, 2) makes a match if it moves down to (0, 2)
    void setFirstDuelBoard();  // the board that the duel server sends; it has a move at the bottom
    // Chooses the next gems that fall into these columns, from the lowest to the highest.
    void setNextGems(std::map<int, std::string> columns);
    std::string row(int row);  // the colours in this row, '-' for an empty cell

    // Moves the player's finger from one cell to another.
    void drag(int row, int col, int toRow, int toCol);
    SushiSprite* gem(int row, int col) { return battle->sushiMatrix[board::cellAt(row, col)]; }
    CardSprite* own(size_t slot) { return battle->ownArmy->cards.at(slot); }
    CardSprite* enemy(size_t slot);
    void kill(CardSprite* card);
    static void takeAway(CardSprite* card);  // the card leaves the battle at once, without dying

    // Gives the card a skill with these rows, and the energy to cast it.
    void teach(CardSprite* card, const std::vector<SkillRow>& rows);
    // Gives the card a trigger: at this event, it casts the skill with this number.
    static Trigger* addTrigger(CardSprite* card, int event, int skill);

    // The number of these messages since the start of the test: "turn over", "enemy casts", "won", "lost" or
    // "card died".
    int timesSent(const std::string& message) { return messages[message]; }
    std::map<std::string, int> messages;

    WeakPtr<OpenBattle> battle;

private:
    struct Listener;
    std::unique_ptr<Listener> listener;
};
