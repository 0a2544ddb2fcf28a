// The first screen of the game. These functions lead to the login screen:
//
// 1. `unpackIfNeeded` unpacks the archive of a new or updated app.
// 2. `askServer` requests the list of updates, and `MainLayerShowNotice` receives it.
// 3. `fetchUpdate` downloads the updates, one after the other.
// 4. `checkLanguagePack` downloads the texts in the player's language if they are missing.
//
// If there is a new version of the app, the second step is the last one, because the old version cannot
// continue. All callbacks run on the main thread.
#include "Updater/UpgradeNew.h"

#include "NetWork/RequestData.h"
#include "NetWork/WaittingLayer.h"
#include "Parse/CGameData.h"
#include "Platform/PlatformTools.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/HelpUILayer/NovatioNecessariaLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "Updater/DownloadedFiles.h"
#include "Updater/InstalledResources.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/io/Files.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/LoadingBar.h"
#include "engine/ui/Text.h"

namespace {

constexpr float secondsBeforeLogin = 0.2f;
constexpr int boxZ = 2000000, noticeZ = 10000000;

// The keys of texts that are available before the game has been unpacked.
namespace tip {
constexpr const char* offer = "key_L2";
constexpr const char* askingServer = "key_L6";
constexpr const char* startingDownload = "key_L7";
constexpr const char* checkingLanguage = "key_L8";
constexpr const char* isUpToDate = "key_L9";
constexpr const char* nextPackage = "key_L10";
constexpr const char* hasLanguage = "key_L11";
constexpr const char* unpackingPackage = "key_L12";
constexpr const char* unpackingLanguage = "key_L13";
constexpr const char* unpacking = "key_L14";
constexpr const char* noConnection = "key_L22";
}  // namespace tip

std::string packedText(const char* key) {
    return LocalMultiLanguage::getInstance()->ConvertByLanguage(key);
}

float megabytes(double bytes) {
    return static_cast<float>(bytes / 1048576);
}

}  // namespace

UpgradeNew* UpgradeNew::create() {
    return make<UpgradeNew>();
}

bool UpgradeNew::init() {
    if (!Layer::init()) return false;
    LocalMultiLanguage::getInstance()->readFromFile();
    Node* layout = Layouts::load("Loading.csb");
    addChild(layout);
    constexpr unsigned pictures = 5;
    const int picture = static_cast<int>(Random::arc4random() % pictures) + 1;
    if (auto* image = find<ImageView>(find(layout, "Panel_tujian"), "Image_BG")) {
        image->setPicture(format("%d_card_load.jpg", picture));
    }
    m_tipText = find<Text>(layout, "Text_2");
    showText("");
    m_loadingBar = find<LoadingBar>(layout, "LoadingBar_1");
    if (m_loadingBar) m_loadingBar->setPercent(0);
    log("%s", Files::getWritablePath().c_str());
    return true;
}

void UpgradeNew::onEnterTransitionDidFinish() {
    Layer::onEnterTransitionDidFinish();
    scheduleUpdate();
    NotificationCenter::getInstance()->addObserver(this, &UpgradeNew::MainLayerShowNotice, "CMD_Notice_Show");
}

void UpgradeNew::onExit() {
    unscheduleUpdate();
    NotificationCenter::getInstance()->removeAllObservers(this);
    Layer::onExit();
}

void UpgradeNew::showText(const std::string& text) {
    if (m_tipText) m_tipText->setString(text);
}

void UpgradeNew::showTip(const char* key) {
    showText(packedText(key));
}

void UpgradeNew::fillBar(float part, float whole) {
    if (m_loadingBar && whole > 0) m_loadingBar->setPercent(part / whole * 100);
}

TIPLayer* UpgradeNew::openBox(const std::string& text, int boxType, Answer ok, Answer cancel) {
    auto* box = TIPLayer::create(text, boxType);
    box->ADDUITarget({this, ok});
    box->ADDUIQuitTarget({this, cancel});
    Director::getInstance()->getRunningScene()->addChild(box, boxZ);
    return box;
}

// --- Unpacking the archive

// Starts the work in the first frame.
void UpgradeNew::update(float) {
    unscheduleUpdate();
    unpackIfNeeded();
}

void UpgradeNew::unpackIfNeeded() {
    DownloadedFiles::removeUnfinished();
    auto* archive = FileTools::shareInstance();
    if (!InstalledResources::mustUnpack(archive->m_edition)) return askServer(nullptr);
    InstalledResources::beginUnpacking();
    showTip(tip::unpacking);
    archive->UnZipAsync(this);  // calls `updateProgress`, and `success` at the end
}

void UpgradeNew::updateProgress(int current, int total, std::string) {
    fillBar(static_cast<float>(current), static_cast<float>(total));
}

// Called after unpacking, even if it has failed, because the game can start without some of the files.
void UpgradeNew::success() {
    const WriteTrouble trouble = FileTools::shareInstance()->getTrouble();
    if (trouble == WriteTrouble::None) return askServer(nullptr);
    openBox(wordsFor(trouble), TIPLayer::Ok, &UpgradeNew::askServer, &UpgradeNew::askServer);
}

// --- Asking the server for updates

void UpgradeNew::askServer(Ref*) {
    MultiLanguageTools::getInstance()->readFromFile();  // needed to report a failed request
    showTip(tip::askingServer);
    RequestData::getInstance()->send_GetNotice();
}

// Called when the server has replied with a new version of the app, with updates for this one, or with
// neither.
void UpgradeNew::MainLayerShowNotice(Ref*) {
    if (auto* overlay = SystemManager::getInstance()->waitOverlay.get()) overlay->hideWaitting(nullptr);
    const auto* game = CGameData::getInstance();
    if (!game->newVersionPath.empty()) {
        auto* notice = NovatioNecessariaLayer::create({this, &UpgradeNew::callback});
        notice->setAnchorPoint({0, 0});
        notice->setPosition(0, 0);
        getParent()->addChild(notice, noticeZ);
    } else if (!game->updateFiles.empty()) {
        showUpdateTip();
    } else {
        checkLanguagePack();
    }
}

void UpgradeNew::showUpdateTip() {
    TIPLayer* box = openBox(packedText(tip::offer), TIPLayer::Update, &UpgradeNew::clickCallback,
                            &UpgradeNew::canelCallback);
    box->setTextInfo(CGameData::getInstance()->updateSize);
}

// The player accepts the updates.
void UpgradeNew::clickCallback(Ref*) {
    showTip(tip::startingDownload);
    fillBar(0, 1);
    m_update = 0;
    fetchUpdate();
}

// Ends the game, because the player has refused the updates or a retry after a failed download.
void UpgradeNew::canelCallback(Ref*) {
    Director::getInstance()->end();
}

// Opens the page or the app store where the player gets the new version of the app.
void UpgradeNew::callback(Ref*) {
    const auto* game = CGameData::getInstance();
    if (game->openInBrowser) {
        PlatformTools::getInstance()->jumpBrowser(game->newVersionPath);
    } else {
        PlatformTools::getInstance()->jumpAppStore(game->newVersionPath);
    }
}

// --- The updates and the language pack

void UpgradeNew::fetchUpdate() {
    const auto* game = CGameData::getInstance();
    downZip(game->downloadUrlHead + game->updateFiles.at(m_update));
}

void UpgradeNew::finishUpdates() {
    InstalledResources::endUpdate(CGameData::getInstance()->latestResourceVersion);
    showTip(tip::isUpToDate);
    runAction(call([this] { checkLanguagePack(); }));  // in the next frame, after the tip has been drawn
}

void UpgradeNew::checkLanguagePack() {
    showTip(tip::checkingLanguage);
    const auto language = InstalledResources::missingLanguage();
    if (!language) return leaveSoon();
    m_isLanguagePack = true;
    downZip(CGameData::getInstance()->downloadUrlHead + "language_" + *language + ".zip");
}

void UpgradeNew::leaveSoon() {
    callAfter(secondsBeforeLogin, [] { SceneManager::getInctanse()->RunScece(Stage::Login); });
}

// --- Downloads

void UpgradeNew::downZip(const std::string& url) {
    auto* node = DownLoadNode::create();
    addChild(node);
    m_download = node;
    m_url = url;
    m_hasFailed = false;
    node->rebuild(url, this, Files::getWritablePath(), /*keepRoot=*/false);
}

void UpgradeNew::onProgress(float, double downloaded, double total) {
    if (total <= 0) return;
    const float mb = megabytes(downloaded), totalMb = megabytes(total);
    fillBar(mb, totalMb);
    constexpr float smallest = 0.05f;  // a smaller size would be shown as 0.0
    if (totalMb >= smallest) showText(format("%.1f of %.1f MB", mb, totalMb));
    // The game draws no frames while it unpacks a package, so the tip has to appear before that.
    const bool isAlmostDone = m_isLanguagePack ? downloaded == total : mb / totalMb >= 0.9f;
    if (isAlmostDone) showTip(m_isLanguagePack ? tip::unpackingLanguage : tip::unpackingPackage);
}

void UpgradeNew::unZipProgress(std::string name, float index, float count) {
    if (index == 0 || count == 0) return;
    fillBar(index, count);
    showText(name);
}

void UpgradeNew::onSuccess(DownLoadNode*) {
    fillBar(1, 1);
    if (m_isLanguagePack) {
        showTip(tip::hasLanguage);
        InstalledResources::endLanguagePack();
        return leaveSoon();
    }
    const size_t updates = CGameData::getInstance()->updateFiles.size();
    if (m_update >= updates) return;  // another download, started by an app that uses the game as a library
    ++m_update;
    if (m_update == updates) return finishUpdates();
    fetchUpdate();
    showTip(tip::nextPackage);
}

// The game does not start without its updates. Only the language pack is optional, because the server may not
// have one.
//
// After a failed download, `DownLoadNode` also reports that unpacking has failed. This second error is
// ignored.
void UpgradeNew::onError(std::string) {
    if (m_hasFailed) return;
    m_hasFailed = true;
    if (m_isLanguagePack && m_download && m_download->isAbsent()) return leaveSoon();
    const WriteTrouble trouble = m_download ? m_download->getTrouble() : WriteTrouble::None;
    DownloadedFiles::removeUnfinished();  // frees some space if the disk is full
    openBox(trouble == WriteTrouble::None ? packedText(tip::noConnection) : wordsFor(trouble),
            TIPLayer::CancelAndOk, &UpgradeNew::fetchAgain, &UpgradeNew::canelCallback);
}

void UpgradeNew::fetchAgain(Ref*) {
    if (m_download) m_download->removeFromParent();
    downZip(m_url);
}
