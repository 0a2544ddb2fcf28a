#include "UI/LevelExp.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Format.h"

LevelExp expOfLevel() {
    auto* game = CGameData::getInstance();
    const Master* player = game->myMaster;
    const int lv = std::max(player->lv, 0);
    const int start = std::max(game->getCurrentUserMaxExp(lv - 1), 0);
    // At the highest level it goes on being counted, and leads nowhere any more.
    const int end = lv < game->maxUserLv ? game->getCurrentUserMaxExp(lv) : start;
    const int whole = std::max(end, start) - start;
    return {std::clamp(player->exp, start, start + whole) - start, whole};
}

std::string LevelExp::words() const {
    return whole > 0 ? format("%d/%d", gained, whole) : "";
}

float LevelExp::percent() const {
    return whole > 0 ? static_cast<float>(gained * 100.0 / whole) : 100;
}
