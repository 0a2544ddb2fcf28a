#include "host/players/Rival.h"

#include <algorithm>
#include <cmath>

#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "engine/base/Random.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "host/Finger.h"
#include "host/NodeTree.h"
#include "host/players/Monkey.h"

namespace {

constexpr int onTheWay[] = {Stage::Hub,     Stage::TeamFormation, Stage::ArenaDraft,
                            Stage::CityWar, Stage::ArenaTicket,   Stage::ArenaEntrance};
// What leads on, from the last step back to the first.
const std::vector<const char*> answers{"OK", "btn_ZF", "btn_QD"},
    steps{"btn_KSZD1", "btn_KSZD", "btn_LQJL", "btn_ZDZB", "btn_SS", "btn_GM", "Choose"};

constexpr double shortestRest = 2, busy = 50, idle = 10;  // seconds
constexpr long sameWay = 120;
constexpr int untilComputer = 50;  // or nobody meets anybody on the ladder

int stageNow() {
    return SceneManager::getInctanse()->m_curStage;
}

}  // namespace

bool Rival::press(const std::vector<const char*>& names) {
    for (const char* name : names) {
        const Node* button = findShown(Director::getInstance()->getRunningScene(), name);
        if (!button) continue;
        Input::cancelTouches();  // a card that he holds keeps the buttons from him
        Finger::flick({middleOf(button), middleOf(button)});
        return true;
    }
    return false;
}

bool Rival::act(float seconds) {
    time += seconds;
    const bool isIdle = std::fmod(time, busy + idle) > busy;
    if (isIdle || std::ranges::count(onTheWay, stageNow()) == 0 || Monkey::isAsked()) return false;
    if (CGameData::getInstance()->pvpWaiting || time < next || Http::waiting() > 0) return true;
    if (!press(answers)) {
        if (!isFree(SceneManager::getInctanse()->m_curLayer.get())) return false;
        if (!press(steps) && stageNow() == Stage::Hub) setOut();
    }
    next = time + shortestRest * (1 + Random::arc4random() % 3);
    return true;
}

void Rival::setOut() {
    auto* game = CGameData::getInstance();
    auto* requests = RequestData::getInstance();
    game->pvpBotWaitSeconds = untilComputer;
    const long way = game->getTimeStampStr() / sameWay % 3;
    game->arenaSubMode = way == 2 ? ArenaOpponent::Player : 0;
    if (way == 0) return requests->send_CityWarInfo();
    way == 1 ? requests->send_checkPvp() : requests->send_checkArena("pvp");
}
