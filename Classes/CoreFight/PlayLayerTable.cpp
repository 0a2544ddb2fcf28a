#include <algorithm>
#include <array>
#include <cstdlib>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/scene/Actions.h"

// Fills the board with gems: at the start, after gems have been cleared, and when no move is possible.

namespace {

constexpr int randomColour = -1;

// Falling gems accelerate until they land.
ActionInterval* fall(float height, Vec2 place) {
    constexpr float averageSpeed = 1400;  // points per second
    constexpr float acceleration = 1.6f;
    auto* landing = callWithNode([](Node* gem) { static_cast<SushiSprite*>(gem)->land(); });
    return sequence(easeIn(moveTo(height / averageSpeed, place), acceleration), landing);
}

}  // namespace

// --- The first board

// Each of the player's cards calls this when it has taken its place. Only the first call counts.
void PlayLayer::OpenPlaylayerUpdata(Ref*) {
    const bool isFirstCall = isFirstTable;
    isFirstTable = false;
    if (!isFirstCall || isNoviceBattle()) return;  // the scripts of tutorial battles create their own boards
    auto* game = CGameData::getInstance();
    if (game->isRealPvp) {
        createTable(game->pvpInitBoard.data());
    } else {
        rebuildcallback();
    }
    constexpr float secondsUntilTicks = 0.8f;
    callAfter(secondsUntilTicks, [this] {
        if (!coinToss) IsOpenUpdateLogic(true);  // otherwise, the end of the toss does it
    });
}

// Replaces the board by a random one.
void PlayLayer::rebuildcallback(Ref*) {
    constexpr const char* roomWithoutRed = "1_4_3";
    tipStopLogic();
    boardNode->removeAllChildren();
    std::fill_n(sushiMatrix, board::cells, nullptr);
    if (GuankaManager::getInstance()->levelId == roomWithoutRed) {
        AI::getInstance()->createTable(boardColours.data(), GemColour::Red);
    } else {
        AI::getInstance()->createTable(boardColours.data());
    }
    createTable(boardColours.data());
}

void PlayLayer::createTable(int* colours) {
    waitForGems();
    if (isFirstTable) {  // only in tutorial battles, where `waitForGems` does not lock the board
        isInputLocked = true;
        callAfter(1, [this] { isInputLocked = false; });
    }
    columnDropCount.fill(board::side);
    for (int cell = 0; cell < board::cells; ++cell) {
        createAndDropSushi(board::rowOf(cell), board::colOf(cell), colours[cell]);
    }
}

// Lets the battle wait until a tick finds no moving gems, and locks the board until then. Tutorial battles
// can pause the ticks, so their boards would stay locked.
void PlayLayer::waitForGems() {
    isAnimating = true;
    if (!isNoviceBattle()) m_isTouchEnable = false;
}

// --- New gems for cleared ones

void PlayLayer::fillVacancies() {
    waitForGems();
    for (int col = 0; col < board::side; ++col) {
        closeGaps(col);
        columnDropCount[static_cast<size_t>(col)] = HasNULLBallNum(col);
    }
    // The tutorial can choose the colours of new gems. A chosen colour also applies to all later cells, until
    // another one is chosen.
    int colour = randomColour;
    for (int col = 0; col < board::side; ++col) {
        for (int row = board::side - columnDropCount[static_cast<size_t>(col)]; row < board::side; ++row) {
            for (const BallColor& wish : presetColours) {
                if (wish.column == col && wish.row == row) colour = wish.colour;
            }
            createAndDropSushi(row, col, colour);
        }
    }
    presetColours.clear();
}

// Lets the gems of a column fall into the empty cells below them.
void PlayLayer::closeGaps(int col) {
    int lowestGap = 0;
    for (int row = 0; row < board::side; ++row) {
        SushiSprite* gem = sushiMatrix[board::cellAt(row, col)];
        if (!gem) continue;
        if (row > lowestGap) {
            sushiMatrix[board::cellAt(row, col)] = nullptr;
            sushiMatrix[board::cellAt(lowestGap, col)] = gem;
            gem->setRow(lowestGap);
            gem->stopAllActions();
            const Vec2 place = positionOfItem(lowestGap, col);
            gem->runAction(fall(gem->getPositionY() - place.y, place));
        }
        ++lowestGap;
    }
}

int PlayLayer::HasNULLBallNum(int col) {
    int count = 0;
    for (int row = 0; row < board::side; ++row) count += sushiMatrix[board::cellAt(row, col)] ? 0 : 1;
    return count;
}

// All new gems of a column fall equally far, so that they stay together.
void PlayLayer::createAndDropSushi(int row, int col, int colour) {
    AudioManager::getInstance()->PlaySound("battle_gem_drop.mp3", /*unlessPlaying=*/true);
    auto* gem = SushiSprite::create(row, col, colour);
    const Vec2 place = positionOfItem(row, col);
    const float height =
        gem->getContentSize().height * static_cast<float>(columnDropCount[static_cast<size_t>(col)]);
    gem->setPosition(place + Vec2(0, height));
    Actions steps{fall(height, place)};
    if (MaskLayer::getInstance()->dropHookArmed) {  // the tutorial waits until the next gem has landed
        MaskLayer::getInstance()->dropHookArmed = false;
        steps.push_back(call([this] { tellLesson(LessonStep::Landing, this); }));
    }
    gem->runAction(sequence(steps));
    boardNode->addChild(gem);
    sushiMatrix[board::cellAt(row, col)] = gem;
}

// --- The shuffle

// Shuffles the board if no move is possible. True if it did.
bool PlayLayer::checkTableISOverLink() {
    AI* ai = AI::getInstance();
    ai->createTwoConnectArray(sushiMatrix);
    const bool hasMove = !ai->selectWays.empty();
    if (hasMove) return false;
    // In a duel, the next report mentions the shuffle, unless the other device has reported it first.
    if (CGameData::getInstance()->isRealPvp && !CommandData::getInstance()->IsFreshTable) {
        HelperPVP::getInstance()->m_isFreshTable = true;
    }
    WashingUpAllSushiSprite();
    return true;
}

void PlayLayer::WashingUpAllSushiSprite(Ref*) {
    constexpr float secondsUntilTicks = 0.7f;  // the gems fly for up to 0.5 seconds
    tipStopLogic();
    IsOpenUpdateLogic(false);
    do {
        mixBoard();
    } while (!board::hasMove(boardColours));
    SushiSpriteMoveAction();
    const auto restartComputersTurn = [this] {  // in the next frame, on the new board
        stageEntryPending = false;              // until then, the stage does not start
        runAction(call([this] {
            post("cmd_changegamestage", numberAsObject(BattleStage::EnemyBegin));
            stageEntryPending = true;  // now it starts, even if the battle was already in it
        }));
    };
    callAfter(secondsUntilTicks, [this, restartComputersTurn] {
        if (!isFightActive) return;
        const auto* game = CGameData::getInstance();
        const bool isComputersTurn = !game->isRealPvp && !game->isMyTurn;
        if (isComputersTurn) restartComputersTurn();
        IsOpenUpdateLogic(true);
    });
}

// Shuffles `boardColours`: swaps the opposite quarters of the board, then two gems in each half row, and
// finally removes all matches. `freshTableMap` records where each gem comes from.
void PlayLayer::mixBoard() {
    int* colours = boardColours.data();
    freshTableMap.clear();
    for (int cell = 0; cell < board::cells; ++cell) {
        colours[cell] = sushiMatrix[cell]->getImgIndex();
        freshTableMap[std::to_string(cell)] = cell;  // texts, because the map is sent as a JSON object
    }
    constexpr int half = board::side / 2;
    for (int row = 0; row < half; ++row) {
        for (int col = 0; col < board::side; ++col) {
            const int opposite = board::cellAt(row + half, (col + half) % board::side);
            exchangeCells(colours, board::cellAt(row, col), opposite);
        }
    }
    for (int first = 0; first < board::cells; first += half) {
        const int offset = static_cast<int>(Random::arc4random() % half);
        exchangeCells(colours, first + offset, first + half - 1 - offset);
    }
    refeshTable(colours);
}

void PlayLayer::exchangeCells(int* colours, int a, int b) {
    std::swap(colours[a], colours[b]);
    std::swap(freshTableMap[std::to_string(a)], freshTableMap[std::to_string(b)]);
}

void PlayLayer::refeshTable(int* colours) {
    board::removeReadyRuns(colours, [this, colours](int cell) { return PlayswapRan(colours, cell); });
}

// Called for a cell in a run, until it returns true. Swaps its gem with a random one, or returns true if both
// have the same colour. If there is still a run then, `removeReadyRuns` finds it again.
bool PlayLayer::PlayswapRan(int* colours, int index) {
    auto* math = GameMath::getInstance();
    const int row = math->getRand(0, board::side - 1), col = math->getRand(0, board::side - 1);
    const int other = board::cellAt(row, col);
    if (colours[index] == colours[other]) return true;
    exchangeCells(colours, index, other);
    return false;
}

// Lets the gems fly to the cells that `freshTableMap` gives them. They belong to these cells at once.
void PlayLayer::SushiSpriteMoveAction() {
    waitForGems();
    constexpr Vec2 screenCentre{667, 375};
    flyOff("pic_resetboard.png", screenCentre);

    std::array<SushiSprite*, board::cells> moved{};
    for (const auto& [key, source] : freshTableMap) {
        const int cell = std::atoi(key.c_str());
        constexpr std::array<float, 6> flightSeconds{0.3f, 0.4f, 0.2f, 0.3f, 0.4f, 0.5f};
        SushiSprite* gem = sushiMatrix[source];
        gem->runAction(moveTo(flightSeconds[Random::arc4random() % flightSeconds.size()],
                              sushiPositions[static_cast<size_t>(cell)]));
        gem->SetSushiSpriteCell(cell);
        moved[static_cast<size_t>(cell)] = gem;
    }
    std::copy(moved.begin(), moved.end(), sushiMatrix);
    for (size_t cell = 0; cell < moved.size(); ++cell) {
        boardColours[cell] = moved[cell]->getImgIndex();
        moved[cell]->updateIMG();
    }
    AudioManager::getInstance()->PlaySound("battle_gem_refresh.mp3");
}
