#include <algorithm>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/scene/Actions.h"

// New boards, and the shuffle of a board without a possible move.

void PlayLayer::OpenPlaylayerUpdata(Ref*) {
    const bool isFirst = isFirstTable;
    isFirstTable = false;
    if (!isFirst || isNoviceBattle()) return;
    auto* game = CGameData::getInstance();
    if (game->isRealPvp) {
        createTable(game->pvpInitBoard.data());
    } else {
        rebuildcallback(nullptr);
    }
    runAction(sequence(wait(0.8f), call([this] {
                           if (!coinToss) IsOpenUpdateLogic(true);
                       })));
}

void PlayLayer::rebuildcallback(Ref*) {
    tipStopLogic();
    boardNode->removeAllChildren();
    std::fill_n(sushiMatrix, board::cells, nullptr);
    constexpr const char* roomWithoutRed = "1_4_3";
    if (GuankaManager::getInstance()->levelId == roomWithoutRed) {
        AI::getInstance()->createTable(boardColours.data(), GemColour::Red);
    } else {
        AI::getInstance()->createTable(boardColours.data());
    }
    createTable(boardColours.data());
}

// --- The shuffle of a board without a move

void PlayLayer::WashingUpAllSushiSprite(Ref*) {
    tipStopLogic();
    IsOpenUpdateLogic(false);
    do {
        mixBoard();
    } while (!board::hasMove(boardColours));
    SushiSpriteMoveAction();
    runAction(sequence(wait(0.7f), call([this] {
                           if (!isFightActive) return;
                           const auto* game = CGameData::getInstance();
                           if (!game->isRealPvp && !game->isMyTurn) {
                               // The enemy starts its move again, on the new board.
                               stageEntryPending = false;
                               runAction(call([this] {
                                   post("cmd_changegamestage", numberAsObject(BattleStage::EnemyBegin));
                                   stageEntryPending = true;
                               }));
                           }
                           IsOpenUpdateLogic(true);
                       })));
}

// Swaps the opposite quarters of the board, then two gems in each half row. Finally, it removes all runs.
void PlayLayer::mixBoard() {
    freshTableMap.clear();
    for (int cell = 0; cell < board::cells; ++cell) {
        boardColours[static_cast<size_t>(cell)] = sushiMatrix[cell]->getImgIndex();
        freshTableMap[std::to_string(cell)] = cell;
    }
    constexpr int half = board::side / 2;
    for (int row = 0; row < half; ++row) {
        for (int col = 0; col < board::side; ++col)
            exchangeCells(board::cellAt(row, col), board::cellAt(row + half, (col + half) % board::side));
    }
    for (int first = 0; first < board::cells; first += half) {
        const int offset = static_cast<int>(Random::arc4random() % half);
        exchangeCells(first + offset, first + half - 1 - offset);
    }
    refeshTable(boardColours.data());
}

void PlayLayer::exchangeCells(int a, int b) {
    std::swap(boardColours[static_cast<size_t>(a)], boardColours[static_cast<size_t>(b)]);
    std::swap(freshTableMap[std::to_string(a)], freshTableMap[std::to_string(b)]);
}

void PlayLayer::refeshTable(int* colours) {
    board::removeReadyRuns(colours, [this, colours](int cell) { return PlayswapRan(colours, cell); });
}

bool PlayLayer::PlayswapRan(int* colours, int index) {
    auto* math = GameMath::getInstance();
    int row = math->getRand(0, 7);
    int other = board::cellAt(row, math->getRand(0, 7));
    if (colours[index] == colours[other]) return true;
    exchangeCells(index, other);
    return false;
}

bool PlayLayer::IntervalJudgement() {
    auto colourAt = [this](int row, int col) {
        return board::isInside(row, col) ? boardColours[static_cast<size_t>(board::cellAt(row, col))]
                                         : board::none;
    };
    for (int cell = 0; cell < board::cells; ++cell) {
        int row = board::rowOf(cell), col = board::colOf(cell), colour = colourAt(row, col);
        if (colourAt(row, col + 1) == colour &&
            (colourAt(row, col - 2) == colour || colourAt(row, col + 3) == colour)) {
            return true;
        }
        if (colourAt(row + 1, col) == colour &&
            (colourAt(row - 2, col) == colour || colourAt(row + 3, col) == colour)) {
            return true;
        }
    }
    return false;
}

bool PlayLayer::LineJudgement() {
    for (int cell = 0; cell < board::cells; ++cell) {
        pathPoints.clear();
        pathVisited.fill(0);
        SearchPath(board::rowOf(cell), board::colOf(cell), boardColours[static_cast<size_t>(cell)]);
        const bool isFound = isPathFound;
        isPathFound = false;
        if (isFound) return true;
    }
    return false;
}

void PlayLayer::SearchPath(int row, int col, int colour) {
    for (int way = 0; way < 8; ++way) {
        if (!CheckPath(row, col, way, colour)) continue;
        PointVec next{row + pathRowStep[static_cast<size_t>(way)],
                      col + pathColStep[static_cast<size_t>(way)]};
        pathPoints.push_back(next);
        pathVisited[static_cast<size_t>(board::cellAt(next.row, next.col))] = 1;
        if (pathPoints.size() != 3) {
            SearchPath(next.row, next.col, colour);
        } else if (SumOfSquare(pathPoints[0], pathPoints[1], pathPoints[2]) > 4) {
            isPathFound = true;
            return;
        }
    }
}

bool PlayLayer::CheckPath(int row, int col, int direction, int colour) {
    row += pathRowStep[static_cast<size_t>(direction)];
    col += pathColStep[static_cast<size_t>(direction)];
    if (!board::isInside(row, col)) return false;
    const auto cell = static_cast<size_t>(board::cellAt(row, col));
    return boardColours[cell] == colour && pathVisited[cell] != 1;
}

int PlayLayer::SumOfSquare(PointVec a, PointVec b, PointVec c) {
    auto square = [](PointVec p, PointVec q) {
        return (p.row - q.row) * (p.row - q.row) + (p.col - q.col) * (p.col - q.col);
    };
    return square(a, b) + square(a, c) + square(c, b);
}

Vec2 PlayLayer::getDataIndex(int cell) {
    if (cell < 0 || cell >= board::cells) log("assertion: %s", "越界");
    return {static_cast<float>(cell / board::side), static_cast<float>(cell % board::side)};
}

// Moves every gem to its new cell. The cells are updated at once, and the gems fly there.
void PlayLayer::SushiSpriteMoveAction() {
    if (!isNoviceBattle()) {
        isAnimating = true;
        m_isTouchEnable = false;
    }
    flyOff("pic_resetboard.png", {667, 375});

    std::array<SushiSprite*, board::cells> moved{};
    for (const auto& [key, source] : freshTableMap) {
        const int cell = std::atoi(key.c_str());
        float seconds = static_cast<float>(Random::arc4random() % 6) / 10;
        if (seconds < 0.2f) seconds += 0.3f;
        SushiSprite* gem = sushiMatrix[source];
        gem->runAction(moveTo(seconds, sushiPositions[static_cast<size_t>(cell)]));
        gem->SetSushiSpriteCell(cell);
        moved[static_cast<size_t>(cell)] = gem;
    }
    std::copy(moved.begin(), moved.end(), sushiMatrix);
    for (size_t cell = 0; cell < moved.size(); ++cell) {
        boardColours[cell] = moved[cell]->getImgIndex();
        moved[cell]->updateIMG();
    }
    AudioManager::getInstance()->PlaySound("battle_gem_refresh.mp3", false);
}
