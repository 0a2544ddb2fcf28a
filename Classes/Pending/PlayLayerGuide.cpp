// No script leads a new player through his first battles yet. What the board itself needs of its guide part
// is here in earnest; everything else does nothing.
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/PlayLayer.h"

void PlayLayer::initAllSushiVec() {
    sushiPositions.clear();
    for (int cell = 0; cell < board::cells; ++cell) {
        sushiPositions.push_back(positionOfItem(board::rowOf(cell), board::colOf(cell)));
    }
}

Vec2 PlayLayer::GetBallPostion(int row, int col) {
    return positionOfItem(row, col) + boardOffset;
}

void PlayLayer::AcceptGuider(FunctionGuide* guider) {
    UIBaseLayer::AcceptGuider(guider);
}
void PlayLayer::FirstInitNewBie() {}
void PlayLayer::StartGameGuider(int) {}
void PlayLayer::initPlayGuide(int) {}
