// The login screen. On platforms with accounts, the player first signs in to the platform or chooses to play
// as a guest. The start button then logs them in to the game.
#include "UI/Hub/LoginLayer.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/PlatformTools.h"
#include "Tools/AudioManager.h"
#include "Tools/GuestKey.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/ParseEncryption.h"
#include "Tools/SaveLoadData.h"
#include "UI/ActivityUI/NoticeUI.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/Hub/StartLoading.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "Updater/FileTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/KeyValueStore.h"
#include "engine/ui/Widget.h"

namespace {

constexpr const char* platformWithAccounts = "facebook";
constexpr const char* signedInKey = "IsFaceBookLogin";
constexpr const char *signInButton = "btn_FC", *guestButton = "btn_DL";
constexpr Vec2 signInPlace{297, 145};
constexpr int signInZ = 90, noticeZ = 100, loadingZ = 1000, warningZ = 1000;

// Returns a text from the small table that is part of the app. `textOf` reads all other texts.
std::string packagedText(const char* key) {
    return LocalMultiLanguage::getInstance()->ConvertByLanguage(key);
}

bool hasAccounts() {
    return PlatformTools::getInstance()->platform == platformWithAccounts;
}

// Returns true if nobody has logged in on this device yet. A login would have stored the tables and, for a
// guest, their key.
bool isFirstLogin() {
    auto* store = SaveLoadData::getInstance();
    return store->GetUIDData().empty() && store->loadConfigVersion() == 0;
}

}  // namespace

LoginLayer* LoginLayer::create() {
    return make<LoginLayer>();
}

bool LoginLayer::init() {
    if (!Layer::init()) return false;
    FileTools::shareInstance()->readChannelXMl();  // sets the platform, which the next steps need
    MultiLanguageTools::getInstance()->readFromFile();
    PlatformTools::getInstance()->initSDK();
    initCsb();
    MaskLayer::getInstance()->reset();
    auto* game = CGameData::getInstance();
    if (!game->loginShown) MainLayerShowNotice(nullptr);
    game->loginShown = true;
    if (isFirstLogin()) AudioManager::getInstance()->switchAllSettingsOn();
    AudioManager::getInstance()->PlayBackgroundMusic("bgm_login.mp3");
    NotificationCenter::getInstance()->addObserver(this, &LoginLayer::sdkLoginSuccess, "LoginSuccess");
    return true;
}

void LoginLayer::onExit() {
    UIBaseLayer::onExit();
    ParseEncryption::getInstance()->removeAllOrUnusePic(/*all=*/true);
    ParseEncryption::getInstance()->Add_MianLayer_Plist();  // the hub's pictures; no loading screen follows
}

void LoginLayer::initCsb() {
    Node* ground = addLayout(this, "denglu.csb");
    setText(ground, "Text_5", textOf("key593"));    // "Account:"
    setText(ground, "Text_5_0", textOf("key594"));  // "Log out"
    accountPanel = find(ground, "Panel_4");
    if (accountPanel) accountPanel->setVisible(false);
    bindQuietClick(ground, "Button_6", [this](Ref* sender) { fbLogoutClickBack(sender); });

    Node* start = addLayout(this, "SJCS_en.csb");
    setText(start, "Text_1", textOf("key595"));  // "Tap to start"
    hide(start, "LoadingBar_1");
    hide(start, "Image_JD");
    startButton = bindClick(start, "btn_DL", {this, &LoginLayer::loginInClickBack});
    bindQuietClick(start, "btn_GG", [this](Ref* sender) { MainLayerShowNotice(sender); });
    if (hasAccounts()) addSignInPanel();
}

void LoginLayer::addSignInPanel() {
    signInPanel = addLayout(this, "SJCS0.csb", signInZ);
    signInPanel->setPosition(signInPlace);
    setText(signInPanel, "Text_1", packagedText("key_L16"));  // "Log in with Facebook"
    hide(signInPanel, "btn_FC_0");
    for (const char* button : {signInButton, guestButton}) {
        bindQuietClick(signInPanel, button, [this](Ref* sender) { fbLoginInClickBack(sender); });
    }
    openStep(Step::SignIn);
    if (KeyValueStore::getInstance()->getBool(signedInKey, false)) PlatformTools::getInstance()->loginSDK();
}

void LoginLayer::showAccount() {
    openStep(Step::Start);
    setText(accountPanel, "Text_4", nameOfAccount());
}

void LoginLayer::openStep(Step step) {
    if (signInPanel) signInPanel->setVisible(step == Step::SignIn);
    if (startButton) startButton->setVisible(step == Step::Start);
    if (accountPanel) accountPanel->setVisible(step == Step::Start);
}

// --- The account

void LoginLayer::fbLoginInClickBack(Ref* button) {
    const std::string& name = static_cast<Node*>(button)->getName();
    if (name == signInButton) PlatformTools::getInstance()->loginSDK();
    if (name == guestButton) playAsGuest();
}

// Clears `platform` until the guest logs out, so that the game behaves as on a platform without accounts.
void LoginLayer::playAsGuest() {
    auto* platform = PlatformTools::getInstance();
    platformBeforeGuest = platform->platform;
    platform->platform.clear();
    platform->openid.clear();
    platform->token.clear();
    showAccount();
}

// Runs when the platform has signed the player in.
void LoginLayer::sdkLoginSuccess(Ref*) {
    showAccount();
    if (!hasAccounts()) return;
    KeyValueStore::getInstance()->setBool(signedInKey, true);
    KeyValueStore::getInstance()->setString("appFaceBookid", nameOfAccount());
}

std::string LoginLayer::nameOfAccount() {
    const auto* platform = PlatformTools::getInstance();
    // This app never sets `faceBookAppId`. Apps that use the game as a library can show it as the player's
    // name.
    if (hasAccounts()) return platform->faceBookAppId.empty() ? platform->openid : platform->faceBookAppId;
    const std::string guest = SaveLoadData::getInstance()->GetUIDData();
    return guest.empty() ? packagedText("key_L18") : GuestKey::alias(guest);  // "New Lamplighter"
}

void LoginLayer::fbLogoutClickBack(Ref*) {
    auto* platform = PlatformTools::getInstance();
    if (!platformBeforeGuest.empty()) platform->platform = platformBeforeGuest;
    platformBeforeGuest.clear();
    openStep(Step::SignIn);
    auto* store = KeyValueStore::getInstance();
    const bool isSignedIn = store->getBool(signedInKey, false);
    if (!isSignedIn) return;
    store->setBool(signedInKey, false);
    platform->logOutSDK();
}

// --- The login to the game

// Logs in. Warns a guest first if the device cannot store their key, because they need it to return to their
// account.
void LoginLayer::loginInClickBack(Ref*) {
    const bool isGuest = PlatformTools::getInstance()->openid.empty();
    if (!isGuest || SaveLoadData::getInstance()->reserveUID()) return logIn(nullptr);
    const std::string warning = wordsFor(whyNotWritten());  // for example "The disk is full"
    auto* box = TIPLayer::create(warning, TIPLayer::Ok);
    box->ADDUITarget({this, &LoginLayer::logIn});
    addChild(box, warningZ);
}

void LoginLayer::logIn(Ref*) {
    if (loading) return;  // `StartLoading` removes itself if the login fails, and the player can try again
    CGameData::getInstance()->myMaster->uid = SaveLoadData::getInstance()->GetUIDData();
    loading = StartLoading::create();
    addChild(loading, loadingZ);
    RequestData::getInstance()->isSendLogin = true;  // `StartLoading` then sends the login
}

// --- The news

void LoginLayer::MainLayerShowNotice(Ref*) {
    if (notices) return;
    auto* board = NoticeUI::create();
    board->ADDUITarget({this, &LoginLayer::DleteNoticeUI});
    notices = board;
    addChild(board, noticeZ);
}

// Runs when the player has closed the news.
void LoginLayer::DleteNoticeUI(Ref*) {
    if (notices) notices->removeFromParent();
    notices = nullptr;
}
