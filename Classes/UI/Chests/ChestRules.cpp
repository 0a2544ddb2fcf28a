#include "UI/Chests/ChestRules.h"

#include "Parse/CGameData.h"
#include "engine/base/Format.h"

int priceOfOpening(long seconds) {
    constexpr long step = 10 * 60;  // each begun one costs
    if (seconds <= 0) return 0;
    return static_cast<int>(seconds / step + 1) * CGameData::getInstance()->openTimingboxDiamondCoe;
}

bool isAnotherCounting(int place) {
    const auto& chests = CGameData::getInstance()->chestList;
    for (int i = 0; i < static_cast<int>(chests.size()); ++i) {
        const ChestData& chest = chests[static_cast<size_t>(i)];
        if (i != place && chest.isTimed == 1 && chest.status == ChestStatus::Counting) return true;
    }
    return false;
}

std::string chestPicture(const std::string& quality, const char* state) {
    if (quality.size() != 1 || quality[0] < 'a' || quality[0] > 'd') return "";
    return format("icon_tiantibaoxiang0%d%s.png", quality[0] - 'a' + 2, state);
}
