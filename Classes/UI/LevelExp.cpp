#include "UI/LevelExp.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "Parse/Master.h"

LevelExp expOfLevel() {
    auto* game = CGameData::getInstance();
    const Master* player = game->myMaster;
    const int lv = std::max(player->lv, 0);
    const int start = std::max(game->getCurrentUserMaxExp(lv - 1), 0);
    const int whole = std::max(game->getCurrentUserMaxExp(lv), start) - start;
    // At the highest level it goes on being counted, and leads nowhere any more.
    return {std::clamp(player->exp - start, 0, whole), whole};
}
