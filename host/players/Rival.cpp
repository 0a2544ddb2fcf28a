#include "host/players/Rival.h"

#include <algorithm>
#include <cmath>

#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "engine/base/Random.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/Finger.h"
#include "host/NodeTree.h"
#include "host/players/Monkey.h"

namespace {

constexpr int onTheWay[] = {Stage::Hub,     Stage::TeamFormation, Stage::ArenaDraft,
                            Stage::CityWar, Stage::ArenaTicket,   Stage::ArenaEntrance};
// What leads on, from the last step back to the first.
constexpr const char* buttons[] = {"OK",       "btn_ZF",   "btn_QD", "btn_KSZD1", "btn_KSZD",
                                   "btn_LQJL", "btn_ZDZB", "btn_SS", "btn_GM",    "Choose"};

constexpr double shortestRest = 2, busy = 50, idle = 10;  // seconds
constexpr long sameWay = 120;
constexpr int untilComputer = 50;  // or nobody meets anybody on the ladder

int stageNow() {
    return SceneManager::getInctanse()->m_curStage;
}

}  // namespace

bool Rival::act(float seconds) {
    time += seconds;
    const bool isIdle = std::fmod(time, busy + idle) > busy;
    if (isIdle || std::ranges::count(onTheWay, stageNow()) == 0 || Monkey::isAsked()) return false;
    if (time >= next && Http::waiting() == 0) goOn();
    return true;
}

void Rival::goOn() {
    next = time + shortestRest * (1 + Random::arc4random() % 3);
    for (const char* name : buttons) {
        const Node* button = findShown(Director::getInstance()->getRunningScene(), name);
        if (button) return Finger::flick({middleOf(button), middleOf(button)});
    }
    if (stageNow() != Stage::Hub) return;
    auto* game = CGameData::getInstance();
    auto* requests = RequestData::getInstance();
    game->pvpBotWaitSeconds = untilComputer;
    const long way = game->getTimeStampStr() / sameWay % 3;
    game->arenaSubMode = way == 2 ? ArenaOpponent::Player : 0;
    if (way == 0) return requests->send_CityWarInfo();
    way == 1 ? requests->send_checkPvp() : requests->send_checkArena("pvp");
}
