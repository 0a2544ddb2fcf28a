// Rules and pictures of the ladder chests.
#include "UI/Chests/ChestRules.h"

#include "Parse/CGameData.h"
#include "engine/base/Format.h"

// Keeps the chests' states, prices and pictures consistent: a countdown that ends changes the
// shared list itself, and the other functions only compute a result.
void markReadyChests() {
    for (ChestData& chest : CGameData::getInstance()->chestList) {
        if (chest.status == ChestStatus::Counting && secondsUntil(chest.canGetTime) == 0)
            chest.status = ChestStatus::Ready;
    }
}

int priceOfOpening(long secondsLeft) {
    constexpr long pricedSeconds = 10 * 60;  // the price is per ten minutes, rounded up
    if (secondsLeft <= 0) return 0;
    // With 1500 seconds left, 1500 / 600 + 1 gives 3 units of the price.
    return static_cast<int>(secondsLeft / pricedSeconds + 1) *
           CGameData::getInstance()->openTimingboxDiamondCoe;
}

std::string chestPicture(const std::string& quality, const char* suffix) {
    // Quality "b" gives picture number 3.
    if (quality.size() != 1 || quality[0] < 'a' || quality[0] > 'd') return "";
    return format("icon_tiantibaoxiang0%d%s.png", quality[0] - 'a' + 2, suffix);
}
