// Changes the gems of the current battle, so that a script can prepare a certain board.
#include "host/drive/Gems.h"

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/PlayLayer.h"
#include "SceneManager.h"

namespace {

PlayLayer* currentBattle() {
    return dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
}

// False while gems are moving, a skill is shown or the opponent has the turn.
bool isWaitingForMove(const PlayLayer& battle) {
    return battle.isBoardSettled && PlayLayer::m_isTouchEnable && !battle.isInputLocked;
}

// Returns "" if the rows are valid.
std::string problemWith(const std::vector<std::string>& rows) {
    if (rows.empty() || rows.size() > board::side) return "expected one to eight rows";
    for (const std::string& row : rows) {
        if (row.size() > board::side || row.find_first_not_of("0123456.") != std::string::npos)
            return "a row can have up to eight characters: the digits 0 to 6 and \".\"";
    }
    return "";
}

}  // namespace

bool isBattleBusy() {
    const PlayLayer* battle = currentBattle();
    return battle && !isWaitingForMove(*battle);
}

std::string setGems(const std::vector<std::string>& rows) {
    PlayLayer* battle = currentBattle();
    if (!battle || !isWaitingForMove(*battle)) return "no battle is waiting for a move";
    const std::string problem = problemWith(rows);
    if (!problem.empty()) return problem;
    int row = static_cast<int>(rows.size());
    for (const std::string& colours : rows) {
        --row;  // the board counts its rows from the bottom
        for (size_t column = 0; column < colours.size(); ++column) {
            const char colour = colours[column];
            SushiSprite* gem = battle->sushiMatrix[board::cellAt(row, static_cast<int>(column))];
            if (!gem || colour == '.') continue;
            gem->setImgIndex(colour - '0');
            gem->updateIMG();
        }
    }
    return "";
}
