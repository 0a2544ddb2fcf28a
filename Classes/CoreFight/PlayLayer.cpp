/*
 * Holds the basics that the rest of the battle builds on: the life of the board array, the
 * conversion between cells and points, and a sort for cards. `positionOfItem` turns a cell into a
 * point, while `sushiOfPoint` finds a gem by where it is now, even between two cells.
 */
#include "CoreFight/PlayLayer.h"

#include <utility>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/SkillEditor.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Log.h"
#include "engine/draw/ColorLayer.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Menu.h"
#include "engine/ui/Text.h"

bool PlayLayer::m_isTouchEnable = true;
bool PlayLayer::ISLockSkill = false;

PlayLayer* PlayLayer::create() {
    return make<PlayLayer>();
}

PlayLayer::PlayLayer() {
    // The flag is static and outlives a battle, so a lock left by the last one would otherwise
    // block this one.
    m_isTouchEnable = true;
}

// A battle that was never shown has not been left either.
PlayLayer::~PlayLayer() {
    // Frees only the array of pointers, not the gems.
    delete[] sushiMatrix;
}

Vec2 PlayLayer::positionOfItem(int row, int col) {
    // Half an edge is added to reach the centre: with an edge of 80 and the origin at 0, column 2
    // gives x = 200.
    float edge = SushiSprite::getContentWidth();
    return {matrixOriginX + (static_cast<float>(col) + 0.5f) * edge,
            matrixOriginY + (static_cast<float>(row) + 0.5f) * edge};
}

// Changes the caller's point, so passing the same one twice would subtract `boardOffset` twice.
SushiSprite* PlayLayer::sushiOfPoint(Vec2* point) {
    *point -= boardOffset;
    for (int cell = 0; cell < matrixWidth * matrixHeight; ++cell) {
        SushiSprite* gem = sushiMatrix[cell];
        if (!gem) continue;
        Size size = gem->getContentSize();
        Vec2 corner = gem->getPosition() - Vec2(size.width, size.height) / 2;
        if (Rect(corner, size).contains(*point)) return gem;
    }
    return nullptr;
}

Vec2 PlayLayer::getDataIndex(int cell) {
    if (cell < 0 || cell >= board::cells) log("cell %d is outside the board", cell);
    return {static_cast<float>(board::rowOf(cell)), static_cast<float>(board::colOf(cell))};
}

// Remembers the gem that was touched last.
void PlayLayer::createSS(SushiSprite* gem) {
    if (gem && copySushi) *copySushi = {gem->getPosition(), gem->getImgIndex()};
}

bool PlayLayer::isDuel() {
    const auto* game = CGameData::getInstance();
    return game->isRealPvp || game->isPvpAiFight;
}

// A bubble sort. With "greater than", 3, 1, 2 becomes 1, 3, 2 and then 1, 2, 3. Equal cards keep
// their order only if `outOfOrder` is false for them.
void PlayLayer::ArrayOrder(std::vector<CardSprite*>* cards,
                           const std::function<bool(CardSprite*, CardSprite*)>& outOfOrder) {
    if (!outOfOrder) return;
    for (size_t pass = 0; pass < cards->size(); ++pass) {
        for (size_t j = 0; j + 1 < cards->size(); ++j) {
            if (outOfOrder((*cards)[j], (*cards)[j + 1])) std::swap((*cards)[j], (*cards)[j + 1]);
        }
    }
}
