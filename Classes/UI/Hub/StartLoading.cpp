#include "UI/Hub/StartLoading.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/ui/Text.h"

namespace {

constexpr int pictures = 11;
constexpr float tick = 0.1f;

}  // namespace

StartLoading* StartLoading::create() {
    return make<StartLoading>();
}

bool StartLoading::init() {
    if (!Layer::init()) return false;
    openPage(format("%d_card_img.jpg", Random::arc4random() % pictures + 1), textOf("key597"));
    NotificationCenter::getInstance()->addObserver(this, &StartLoading::refused, "cmd_connecterrornotback");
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
    if (requests->loadingProgress > 99 && !isDecided) leadOn();
}

void StartLoading::leadOn() {
    isDecided = true;
    auto* game = CGameData::getInstance();
    game->isNewPlayer = game->myMaster->name.empty();
    if (game->isNewPlayer) {
        RequestData::getInstance()->send_getNameRam();
    } else {
        RequestData::getInstance()->gotoMianOrNewBie();
    }
}

void StartLoading::refused(Ref*) {
    RequestData::getInstance()->isLoaded = false;  // the next try logs in anew
    removeFromParent();
}
