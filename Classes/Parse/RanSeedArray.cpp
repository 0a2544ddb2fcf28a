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

// The first board may hold anything; its runs are cleared away.
bool RanSeedArray::isThirdInARow(int colour, int drawnBefore) const {
    const CGameData& data = *CGameData::getInstance();
    return drawnBefore > boardSize && data.lastButOneColour == colour && data.lastColour == colour;
}

int RanSeedArray::drawForDuel(int drawnBefore) {
    const size_t enough = 49;
    int colour = 0;
    bool isOurChoice = false;
    do {
        // The server's colours are late: both devices help themselves in the same way.
        isOurChoice = seeds.empty();
        colour = isOurChoice ? (drawnBefore * 5 + 1) % GemColour::all : takeFirst();
        if (seeds.size() <= enough) post("cmd_addseedarray");
    } while (!isOurChoice && isThirdInARow(colour, drawnBefore));
    CGameData::getInstance()->lastDrawnColour = colour;
    return colour;
}

int RanSeedArray::drawFreely(int drawnBefore) {
    CGameData& data = *CGameData::getInstance();
    auto draw = [](int count) {
        return static_cast<int>(Random::arc4random() % static_cast<uint32_t>(count));
    };
    int colour = draw(GemColour::all);
    // Eight attack gems are enough for a first board.
    if (drawnBefore <= boardSize && data.sushiCount[GemColour::Attack] >= 8 && colour == GemColour::Attack)
        colour = draw(GemColour::energies);
    while (isThirdInARow(colour, drawnBefore)) colour = draw(GemColour::all);
    data.lastDrawnColour = colour;
    return colour;
}
