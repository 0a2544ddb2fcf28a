#include "Parse/RanSeedArray.h"

#include "Numbers.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"

namespace {

const int boardSize = 64;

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

// Ignores the gems of the first board, because its matches are removed before the battle starts.
bool RanSeedArray::isThirdInARow(int colour, int drawnBefore) const {
    const CGameData& data = *CGameData::getInstance();
    return drawnBefore > boardSize && data.lastButOneColour == colour && data.lastColour == colour;
}

int RanSeedArray::drawForDuel(int drawnBefore) {
    constexpr size_t fewColours = 49;  // time to request more
    int colour = 0;
    bool isCalculated = false;
    do {
        // If the server's colours are late, both devices calculate the same one.
        isCalculated = seeds.empty();
        colour = isCalculated ? (drawnBefore * 5 + 1) % GemColour::all : takeFirst();
        if (seeds.size() <= fewColours) post("cmd_addseedarray");
    } while (!isCalculated && isThirdInARow(colour, drawnBefore));
    CGameData::getInstance()->lastDrawnColour = colour;
    return colour;
}

int RanSeedArray::drawFreely(int drawnBefore) {
    CGameData& data = *CGameData::getInstance();
    auto draw = [](int count) {
        return static_cast<int>(Random::arc4random() % static_cast<uint32_t>(count));
    };
    int colour = draw(GemColour::all);
    // The first board has at most eight attack gems.
    if (drawnBefore <= boardSize && data.sushiCount[GemColour::Attack] >= 8 && colour == GemColour::Attack)
        colour = draw(GemColour::energies);
    while (isThirdInARow(colour, drawnBefore)) colour = draw(GemColour::all);
    data.lastDrawnColour = colour;
    return colour;
}
