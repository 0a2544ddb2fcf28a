#include "UI/LevelExp.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "Parse/Master.h"

LevelExp expOfLevel() {
    auto* game = CGameData::getInstance();
    const Master* player = game->myMaster;
    const int lv = std::max(player->lv, 0);
    const int start = std::max(game->getCurrentUserMaxExp(lv - 1), 0);
    return {std::max(player->exp, start) - start, std::max(game->getCurrentUserMaxExp(lv), 0) - start};
}
