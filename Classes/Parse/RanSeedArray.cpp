// Decides the colour of every new gem. `draw` chooses between three sources: the server's list in a duel, the
// list of a scripted battle, and random numbers.
#include "Parse/RanSeedArray.h"

#include "Numbers.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"

namespace {

// While a duel's list contains at most this many colours, the game requests more after each new gem.
constexpr size_t fewColours = 49;

// True while the first board is being filled, and also for the first gem after it. Both devices of a duel
// must treat this extra gem in the same way, so do not correct the limit.
bool isFirstBoard(int drawnBefore) {
    constexpr int boardSize = 64;
    return drawnBefore <= boardSize;
}

int randomBelow(int count) {
    return static_cast<int>(Random::arc4random() % static_cast<uint32_t>(count));
}

int randomColour() {
    return randomBelow(GemColour::all);
}

int randomEnergy() {  // any colour except `Attack`, which is the last one
    return randomBelow(GemColour::energies);
}

// Limits the number of attack gems.
int randomForFirstBoard() {
    constexpr int mostAttackGems = 8;
    const int colour = randomColour();
    const int attackGems = CGameData::getInstance()->sushiCount[GemColour::Attack];
    const bool isOneTooMany = colour == GemColour::Attack && attackGems >= mostAttackGems;
    return isOneTooMany ? randomEnergy() : colour;
}

}  // namespace

int RanSeedArray::getRanNum() {
    CGameData& data = *CGameData::getInstance();
    const int colour = draw(data.sushiAllCount());
    data.lastButOneColour = data.lastColour;
    data.lastColour = colour;
    ++data.sushiCount[static_cast<size_t>(colour)];
    return colour;
}

int RanSeedArray::draw(int drawnBefore) {
    CGameData& data = *CGameData::getInstance();
    const bool isScripted = !data.isRealPvp && SceneManager::getInctanse()->m_isNewBie;
    if (isScripted && !colours.empty()) return takeFirst();  // the next colour of the script
    const int colour = data.isRealPvp ? drawForDuel(drawnBefore) : drawFreely(drawnBefore);
    data.lastDrawnColour = colour;  // for apps that use the game as a library
    return colour;
}

// --- The list

void RanSeedArray::reset() {
    colours.clear();
}

void RanSeedArray::addseed(int colour) {
    colours.push_back((colour % GemColour::all + GemColour::all) % GemColour::all);
}

int RanSeedArray::takeFirst() {
    const int colour = colours.front();
    colours.pop_front();
    return colour;
}

// --- Duels

// Takes colours from the server's list, and skips those that would come three times in a row. If the list is
// empty, the game cannot wait for more colours. Then the colour only depends on the number of gems, which is
// the same on both devices.
int RanSeedArray::drawForDuel(int drawnBefore) {
    while (!colours.empty()) {
        const int colour = takeFirst();
        if (colours.size() <= fewColours) post("cmd_addseedarray");
        if (!isThirdInARow(colour, drawnBefore)) return colour;
    }
    post("cmd_addseedarray");
    return (drawnBefore * 5 + 1) % GemColour::all;
}

// --- Battles against the computer

int RanSeedArray::drawFreely(int drawnBefore) {
    if (isFirstBoard(drawnBefore)) return randomForFirstBoard();
    int colour = randomColour();
    while (isThirdInARow(colour, drawnBefore)) colour = randomColour();
    return colour;
}

// Always false on the first board. It may contain matches, because they are removed before the battle starts.
bool RanSeedArray::isThirdInARow(int colour, int drawnBefore) const {
    const CGameData& data = *CGameData::getInstance();
    return !isFirstBoard(drawnBefore) && data.lastButOneColour == colour && data.lastColour == colour;
}
