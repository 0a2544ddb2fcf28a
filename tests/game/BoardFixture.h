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

// The battle with its inner rooms open.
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

// A whole battle without a window, on layouts that hold next to nothing.
//
// Three cards stand on each side. All have attack 7, armour 5, 20 hit points, magic 2 and no skill; card 0 is
// charged by gems of colour 0, and so on, at a cost of 10. Nobody has a chance of a surge.
class BoardTest : public BattleTest {
protected:
    BoardTest();
    ~BoardTest() override;

    // Enters the battle as the game state says.
    void enter();
    // Goes on until a stage; fails when it does not come.
    void awaitStage(int stage);
    // Enters, and waits for the player's first move.
    void begin();
    // From here on the test itself ticks.
    void tickByHand() { battle->IsOpenUpdateLogic(false); }
    void tick() { battle->updateLogic(0.2f); }

    // Gives the gems their colours: rows as they are seen, from the top down, the last one is row 0. A '.'
    // and what is not told keeps a ground without a run, and with one move in its upper right corner.
    void lay(std::initializer_list<const char*> rows);
    // What falls into a column next, from below; the other new gems are of colour `others`.
    void refill(std::map<int, std::string> columns);
    std::string row(int row);  // its colours, '-' for an empty cell

    // The player's finger, from one cell to another.
    void drag(int row, int col, int toRow, int toCol);
    SushiSprite* gem(int row, int col) { return battle->sushiMatrix[board::cellAt(row, col)]; }
    CardSprite* own(size_t slot) { return battle->ownArmy->cards.at(slot); }
    CardSprite* enemy(size_t slot);
    void kill(CardSprite* card);

    int told(const std::string& message) { return messages[message]; }  // how often so far
    std::map<std::string, int> messages;

    WeakPtr<OpenBattle> battle;

private:
    struct Listener;
    std::unique_ptr<Listener> listener;
};
