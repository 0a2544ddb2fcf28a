#include "UI/Hub/StartLoading.h"

#include <utility>

#include "NetWork/KeptRequests.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "UI/Team/FightAgain.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/ui/Text.h"

namespace {

constexpr int pictures = 11;
constexpr float tick = 0.1f;
constexpr int mostRefusals = 3;

}  // namespace

StartLoading* StartLoading::create() {
    return make<StartLoading>();
}

bool StartLoading::init() {
    if (!Layer::init()) return false;
    openPage(format("%d_card_img.jpg", Random::arc4random() % pictures + 1), textOf("key597"));
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &StartLoading::refused, "cmd_connecterrornotback");
    for (const char* counted : {"cmd_endfight", "cmd_fightWinLayer", "cmd_fightLoseLayer"})
        center->addObserver(this, &StartLoading::battleCounted, counted);
    for (const char* begins : {"cmd_startfight", "cmd_pvpreadytofight"})
        center->addObserver(this, &StartLoading::battleBegins, begins);
    return true;
}

void StartLoading::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    schedule(&StartLoading::step, tick);
}

void StartLoading::step(float) {
    auto* requests = RequestData::getInstance();
    if (requests->isSendLogin) {
        requests->isSendLogin = false;
        requests->send_getConfig();
        return;
    }
    if (requests->isLoginReply) requests->loadingDisplyLogic();
    showProgress(static_cast<float>(requests->loadingProgress));
    if (words && !requests->loadingText.empty()) words->setString(requests->loadingText);
    if (requests->isLoaded && !isDecided) leadOn();
}

void StartLoading::leadOn() {
    // An answer is to come, or the player reads something.
    if (SystemManager::getInstance()->waitOverlay || isTelling) return;
    auto* game = CGameData::getInstance();
    if (std::exchange(leftOver, nullptr) && SceneManager::getInctanse()->m_isNewBie) return logInAnew();
    if (refusals < mostRefusals)
        leftOver = KeptRequests::leftOver(game->myMaster->uid, game->battleNumber > 0);
    if (leftOver) return isBattleStart(leftOver->kind) ? tellOfBattle() : sendLeftOver();
    isDecided = true;
    game->isNewPlayer = game->myMaster->name.empty();
    if (game->isNewPlayer) {
        RequestData::getInstance()->send_getNameRam();
    } else {
        RequestData::getInstance()->gotoMianOrNewBie();
    }
}

// A login alone tells which lesson comes next.
void StartLoading::logInAnew() {
    auto* requests = RequestData::getInstance();
    requests->isLoaded = false;
    requests->isSendLogin = true;
}

// Nothing has been sent yet: whoever closes the game here finds his battle again.
void StartLoading::tellOfBattle() {
    isTelling = true;
    CreateTIPLayer(translated("Your last battle is still waiting. It begins now."),
                   {this, &StartLoading::battleTold}, TIPLayer::Ok, nullptr);
}

void StartLoading::battleTold(Ref*) {
    isTelling = false;
    chooseFightAgain(*leftOver);
    sendLeftOver();
}

void StartLoading::sendLeftOver() {
    RequestData::getInstance()->keepForResult();
    NetworkManager::getInstance()->sendAgain(leftOver);
}

// He reads on the next screen what it has brought.
void StartLoading::battleCounted(Ref*) {
    auto* game = CGameData::getInstance();
    game->battleNumber = 0;  // no other one is open
    const JsonDocument report("report", leftOver ? leftOver->text : "{}");
    if (!report["win"].flag()) return;
    LoginAward& award = game->loginAwards.emplace_back();
    award.title = translated("Your last victory counts!");
    if (game->expGained > game->expBefore) award.award = {{"exp", game->expGained - game->expBefore, "exp"}};
    for (const itemMap& item : game->fightRewardItems) award.award.push_back(item);
}

void StartLoading::battleBegins(Ref*) {
    if (leftOver) goOnToBattle();
}

// What is left over is tried again, but holds nobody up.
void StartLoading::refused(Ref*) {
    ++refusals;
    if (leftOver) return;
    RequestData::getInstance()->isLoaded = false;  // the next try logs in anew
    removeFromParent();
}
