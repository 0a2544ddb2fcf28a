// The login. `step` runs every 0.1 seconds and does the next part of the work:
// 1. Send the login request.
// 2. Read the reply into the game state, one part per step.
// 3. Send the stored requests of the last session again, one after the other.
// 4. Open the next screen.
#include "UI/Hub/StartLoading.h"

#include "NetWork/KeptRequests.h"
#include "NetWork/RequestData.h"
#include "NetWork/WaittingLayer.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "UI/Team/FightAgain.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/ui/Text.h"

namespace {

constexpr int pictureCount = 11;
constexpr float secondsPerStep = 0.1f;
constexpr int maxRefusals = 3;  // after this many errors, stored requests wait for the next login

// Returns the experience and the items that the last battle has brought.
LoginAward awardForVictory() {
    const auto* game = CGameData::getInstance();
    LoginAward victory;
    victory.title = translated("Your last victory counts!");
    const int gain = game->expGained - game->expBefore;  // despite its name, `expGained` is the new total
    if (gain > 0) victory.award = {{.name = "exp", .count = gain, .kind = "exp"}};
    for (const itemMap& item : game->fightRewardItems) victory.award.push_back(item);
    return victory;
}

}  // namespace

StartLoading* StartLoading::create() {
    return make<StartLoading>();
}

bool StartLoading::init() {
    if (!Layer::init()) return false;
    openPage(format("%d_card_img.jpg", Random::arc4random() % pictureCount + 1),
             textOf("key597"));  // "News from the Lantern Coast..."
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &StartLoading::refused, "cmd_connecterrornotback");
    // The reply to a stored request sends exactly one of these messages.
    for (const char* message : {"cmd_endfight", "cmd_fightWinLayer", "cmd_fightLoseLayer"})
        center->addObserver(this, &StartLoading::battleCounted, message);
    for (const char* message : {"cmd_startfight", "cmd_pvpreadytofight"})
        center->addObserver(this, &StartLoading::battleBegins, message);
    return true;
}

void StartLoading::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    schedule(&StartLoading::step, secondsPerStep);
}

// The flags of `RequestData` say how far the login is:
// - `isSendLogin`: the login request must be sent. The login screen and `logInAgain` set this flag.
// - `isLoginReply`: the reply has arrived and is being read.
// - `isLoaded`: the whole reply has been read.
// If none of them is set, the reply has not arrived yet.
void StartLoading::step(float) {
    auto* requests = RequestData::getInstance();
    if (requests->isSendLogin) {
        requests->isSendLogin = false;
        requests->send_getConfig();
        return;
    }
    if (requests->isLoginReply) requests->loadingDisplyLogic();  // reads the next part of the reply
    showProgress(static_cast<float>(requests->loadingProgress));
    if (words && !requests->loadingText.empty()) words->setString(requests->loadingText);
    if (requests->isLoaded && phase == Phase::SendsRequests) sendNextOrLeave();
}

// Sends the next stored request, or opens the next screen if none is left. `step` calls this again and again,
// because each stored request must be answered before the next one is sent.
void StartLoading::sendNextOrLeave() {
    const bool isWaitingForReply = WaittingLayer::isNeeded();
    if (isWaitingForReply) return;
    if (storedRequest && SceneManager::getInctanse()->m_isNewBie) return logInAgain();
    storedRequest = nextStoredRequest();
    if (!storedRequest) return openNextScreen();
    if (isBattleStart(storedRequest->kind)) return announceBattle();
    sendStoredRequest();
}

// Returns null if no request is stored, or if the server has refused too many of them.
RefPtr<SentRequest> StartLoading::nextStoredRequest() const {
    if (refusals >= maxRefusals) return nullptr;
    const auto* game = CGameData::getInstance();
    const bool isBattleOpen = game->battleNumber > 0;  // otherwise a stored battle start is useless
    return KeptRequests::leftOver(game->myMaster->uid, isBattleOpen);
}

void StartLoading::openNextScreen() {
    phase = Phase::OpensNextScreen;
    auto* game = CGameData::getInstance();
    game->isNewPlayer = game->myMaster->name.empty();
    if (game->isNewPlayer) {
        RequestData::getInstance()->send_getNameRam();
    } else {
        RequestData::getInstance()->gotoMianOrNewBie();
    }
}

// Repeats the login of a player who is still in the tutorial, because only the reply to a login contains the
// tutorial's next step.
void StartLoading::logInAgain() {
    storedRequest = nullptr;  // so that `refused` treats an error as a failed login
    auto* requests = RequestData::getInstance();
    requests->isLoaded = false;
    requests->isSendLogin = true;
}

// Tells the player about the stored battle before its request is sent. If they quit the game at this message,
// the request stays stored for the next login.
void StartLoading::announceBattle() {
    phase = Phase::AnnouncesBattle;
    CreateTIPLayer(translated("Your last battle is still waiting. It begins now."),
                   {this, &StartLoading::startAnnouncedBattle}, TIPLayer::Ok, nullptr);
}

void StartLoading::startAnnouncedBattle(Ref*) {
    phase = Phase::SendsRequests;
    chooseFightAgain(*storedRequest);  // restores the values that the screens before the battle had set
    sendStoredRequest();
}

void StartLoading::sendStoredRequest() {
    // Store the experience before the reply, because `battleCounted` and the result screens show the gain.
    RequestData::getInstance()->keepForResult();
    NetworkManager::getInstance()->send(storedRequest);
}

// The server has accepted the stored result of a battle. The next screen shows the rewards of a victory.
void StartLoading::battleCounted(Ref*) {
    auto* game = CGameData::getInstance();
    game->battleNumber = 0;  // at most one battle can be open, and this one has ended
    const JsonDocument report("report", storedRequest ? storedRequest->text : "{}");
    const bool hasWon = report["win"].flag();
    if (hasWon) game->loginAwards.push_back(awardForVictory());
}

void StartLoading::battleBegins(Ref*) {
    if (!storedRequest) return;
    phase = Phase::OpensNextScreen;  // `step` can run once more, and must not open the hub
    goOnToBattle();
}

// If the server has refused a stored request, the next step tries again. If it has refused any other request,
// the player returns to the login screen.
void StartLoading::refused(Ref*) {
    if (storedRequest) {
        ++refusals;
        return;
    }
    RequestData::getInstance()->isLoaded = false;
    removeFromParent();  // the login screen is beneath this one
}
