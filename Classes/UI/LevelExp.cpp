#include "UI/LevelExp.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "Parse/Master.h"

LevelExp expOfLevel() {
    auto* game = CGameData::getInstance();
    const Master* player = game->myMaster;
    const int start = game->getCurrentUserMaxExp(player->lv - 1);
    return {std::max(player->exp - start, 0), game->getCurrentUserMaxExp(player->lv) - start};
}
