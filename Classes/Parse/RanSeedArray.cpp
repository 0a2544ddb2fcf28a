#include "Parse/RanSeedArray.h"

#include "Numbers.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"

namespace {

constexpr size_t fewColours = 49;  // if no more than these are left in a duel, more are requested

// True while the first board is being filled, and also for the first gem after it. Both devices of a duel
// must use the same limit, so do not change it.
bool isFirstBoard(int drawnBefore) {
    constexpr int boardSize = 64;
    return drawnBefore <= boardSize;
}

int randomBelow(int count) {
    return static_cast<int>(Random::arc4random() % static_cast<uint32_t>(count));
}

}  // namespace

void RanSeedArray::reset() {
    seeds.clear();
}

void RanSeedArray::addseed(int colour) {
    seeds.push_back((colour % GemColour::all + GemColour::all) % GemColour::all);
}

int RanSeedArray::takeFirst() {
    int colour = seeds.front();
    seeds.pop_front();
    return colour;
}

int RanSeedArray::getRanNum() {
    CGameData& data = *CGameData::getInstance();
    int drawnBefore = data.sushiAllCount();
    const bool isPlanned = SceneManager::getInctanse()->m_isNewBie && !seeds.empty();
    int colour = data.isRealPvp ? drawForDuel(drawnBefore)
                 : isPlanned    ? takeFirst()
                                : drawFreely(drawnBefore);
    data.lastButOneColour = data.lastColour;
    data.lastColour = colour;
    ++data.sushiCount[static_cast<size_t>(colour)];
    return colour;
}

// Never true on the first board, because its matches are removed before the battle starts.
bool RanSeedArray::isThirdInARow(int colour, int drawnBefore) const {
    const CGameData& data = *CGameData::getInstance();
    return !isFirstBoard(drawnBefore) && data.lastButOneColour == colour && data.lastColour == colour;
}

// The game cannot wait for colours that are late. If both devices have none left, they calculate the same
// one.
int RanSeedArray::drawForDuel(int drawnBefore) {
    int colour = 0;
    bool isFromServer = true;
    do {
        isFromServer = !seeds.empty();
        colour = isFromServer ? takeFirst() : (drawnBefore * 5 + 1) % GemColour::all;
        if (seeds.size() <= fewColours) post("cmd_addseedarray");  // the server answers each request
    } while (isFromServer && isThirdInARow(colour, drawnBefore));
    CGameData::getInstance()->lastDrawnColour = colour;
    return colour;
}

int RanSeedArray::drawFreely(int drawnBefore) {
    CGameData& data = *CGameData::getInstance();
    constexpr int mostAttackGems = 8;  // on the first board
    int colour = randomBelow(GemColour::all);
    const bool hasEnoughAttackGems =
        isFirstBoard(drawnBefore) && data.sushiCount[GemColour::Attack] >= mostAttackGems;
    if (colour == GemColour::Attack && hasEnoughAttackGems) colour = randomBelow(GemColour::energies);
    while (isThirdInARow(colour, drawnBefore)) colour = randomBelow(GemColour::all);
    data.lastDrawnColour = colour;
    return colour;
}
