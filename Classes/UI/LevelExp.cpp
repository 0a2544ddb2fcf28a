/*
 * Converts the player's total experience into progress between two thresholds, which `words` and
 * `percent` turn into empty text and 100 when `needed` is 0.
 */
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
    // Players still gain experience at the highest level, but there is no next level.
    const int end = lv < game->maxUserLv ? game->getCurrentUserMaxExp(lv) : start;
    // Never negative, so `std::clamp` gets ordered bounds. With thresholds 100 and 250, 180
    // experience gives 80 of 150.
    const int needed = std::max(end, start) - start;
    return {std::clamp(player->exp, start, start + needed) - start, needed};
}

std::string LevelExp::words() const {
    return needed > 0 ? format("%d/%d", gained, needed) : "";
}

float LevelExp::percent() const {
    return needed > 0 ? static_cast<float>(gained * 100.0 / needed) : 100;
}
