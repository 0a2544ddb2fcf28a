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
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/LoadingBar.h"
#include "engine/ui/Text.h"

namespace {

constexpr float secondsBeforeLogin = 0.2f;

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
    int picture = static_cast<int>(Random::arc4random() % 5) + 1;
    if (auto* image = find<ImageView>(find(layout, "Panel_tujian"), "Image_BG")) {
        image->setPicture(format("%d_card_load.jpg", picture));
    }
    m_tipText = find<Text>(layout, "Text_2");
    show("");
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

void UpgradeNew::show(const std::string& text) {
    if (m_tipText) m_tipText->setString(text);
}

void UpgradeNew::say(const char* key) {
    show(LocalMultiLanguage::getInstance()->ConvertByLanguage(key));
}

void UpgradeNew::fillBar(float part, float whole) {
    if (m_loadingBar && whole > 0) m_loadingBar->setPercent(part / whole * 100);
}

void UpgradeNew::update(float) {
    switch (m_step) {
        case Start: unpackOnce(); break;
        case Unpacking:
            say("key_L14");
            fillBar(static_cast<float>(m_done), static_cast<float>(m_count));
            break;
        case AskServer:
            MultiLanguageTools::getInstance()->readFromFile();  // needed to report a failed request
            say("key_L6");
            m_step = WaitForNotice;
            RequestData::getInstance()->send_GetNotice();
            break;
        case StartPackages:
            say("key_L7");
            fillBar(0, 1);
            m_done = 0;
            m_count = static_cast<int>(CGameData::getInstance()->updateFiles.size());
            m_step = Packages;
            fetchPackage();
            break;
        case LanguageCheck: checkLanguagePack(); break;
        default: break;
    }
}

// Unpacks the archive if the app is new or has been updated. "unpackpending" stays true until all files are
// complete, so the game unpacks them again if it is closed too early.
void UpgradeNew::unpackOnce() {
    auto* store = KeyValueStore::getInstance();
    FileTools::removeRemains();
    const std::string words = Files::getWritablePath() + "languages.xml";
    const bool hasWords = Files::exists(words), isWordless = !hasWords || Files::read(words).empty();
    // An updated app has an archive with newer texts and pictures.
    const bool isOutdated = hasWords && store->getString("edition") != FileTools::shareInstance()->m_edition;
    const bool isPending = store->getBool("unpackpending", false);
    if (!store->getBool("isfirst", true) && !isPending && !isWordless && !isOutdated) {
        m_step = AskServer;
        return;
    }
    store->setBool("unpackpending", true);
    store->setBool("isfirst", false);
    removeUpdates();
    m_step = Unpacking;
    FileTools::shareInstance()->UnZipAsync(this);
}

// Deletes the downloaded updates, because the archive may be newer. If they are newer, they are downloaded
// again.
void UpgradeNew::removeUpdates() {
    FileTools::removeFetched();
    KeyValueStore::getInstance()->remove("versionres");
    wantLanguagePack();
}

// The archive and the updates contain English texts. They have replaced those of the player's language, so
// these must be downloaded again.
void UpgradeNew::wantLanguagePack() {
    auto* store = KeyValueStore::getInstance();
    if (!store->getString("language").empty()) store->setBool("isdown", false);
}

void UpgradeNew::fetchPackage() {
    const auto* game = CGameData::getInstance();
    downZip(game->downloadUrlHead + game->updateFiles.at(static_cast<size_t>(m_done)));
}

void UpgradeNew::checkLanguagePack() {
    auto* store = KeyValueStore::getInstance();
    say("key_L8");
    m_step = LanguagePack;
    m_language = store->getString("language", "cn");
    m_isDown = store->getBool("isdown", true);
    if (m_isDown) return leaveSoon();
    downZip(CGameData::getInstance()->downloadUrlHead + "language_" + m_language + ".zip");
}

void UpgradeNew::leaveSoon() {
    runAction(sequence(wait(secondsBeforeLogin),
                       call([] { SceneManager::getInctanse()->RunScece(Stage::Login); })));
}

void UpgradeNew::MainLayerShowNotice(Ref*) {
    if (auto* overlay = SystemManager::getInstance()->waitOverlay.get()) overlay->hideWaitting(nullptr);
    const auto* game = CGameData::getInstance();
    if (!game->newVersionPath.empty()) {
        auto* notice = NovatioNecessariaLayer::create({this, &UpgradeNew::callback});
        notice->setAnchorPoint({0, 0});
        notice->setPosition(0, 0);
        getParent()->addChild(notice, 10000000);
    } else if (!game->updateFiles.empty()) {
        showUpdateTip();
    } else {
        m_step = LanguageCheck;
    }
}

void UpgradeNew::showUpdateTip() {
    auto* box =
        TIPLayer::create(LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L2"), TIPLayer::Update);
    box->setTextInfo(CGameData::getInstance()->updateSize);
    box->ADDUITarget({this, &UpgradeNew::clickCallback});
    box->ADDUIQuitTarget({this, &UpgradeNew::canelCallback});
    Director::getInstance()->getRunningScene()->addChild(box, 2000000);
}

void UpgradeNew::clickCallback(Ref*) {
    m_step = StartPackages;
}
void UpgradeNew::canelCallback(Ref*) {
    Director::getInstance()->end();
}

void UpgradeNew::callback(Ref*) {
    const auto* game = CGameData::getInstance();
    if (game->openInBrowser) {
        PlatformTools::getInstance()->jumpBrowser(game->newVersionPath);
    } else {
        PlatformTools::getInstance()->jumpAppStore(game->newVersionPath);
    }
}

void UpgradeNew::downZip(const std::string& url) {
    auto* node = DownLoadNode::create();
    addChild(node);
    m_download = node;
    m_url = url;
    m_hasFailed = false;
    node->rebuild(url, this, Files::getWritablePath(), false);
}

void UpgradeNew::updateProgress(int current, int total, std::string) {
    m_done = current;
    m_count = total;
}

void UpgradeNew::success() {
    const WriteTrouble trouble = FileTools::shareInstance()->getTrouble();
    if (trouble == WriteTrouble::None) return askServer(nullptr);
    m_step = ErrorShown;
    tell(wordsFor(trouble), TIPLayer::Ok, &UpgradeNew::askServer, &UpgradeNew::askServer);
}

void UpgradeNew::askServer(Ref*) {
    m_step = AskServer;
}

void UpgradeNew::tell(const std::string& text, int boxType, Answer ok, Answer cancel) {
    auto* box = TIPLayer::create(text, boxType);
    box->ADDUITarget({this, ok});
    box->ADDUIQuitTarget({this, cancel});
    Director::getInstance()->getRunningScene()->addChild(box, 2000000);
}

// The game needs its updates. But if the server has no texts in the player's language, the game starts
// without them.
void UpgradeNew::onError(std::string) {
    if (m_hasFailed) return;
    m_hasFailed = true;
    if (m_step == LanguagePack && m_download && m_download->isAbsent()) return leaveSoon();
    const WriteTrouble trouble = m_download ? m_download->getTrouble() : WriteTrouble::None;
    FileTools::removeRemains();  // frees some space if the disk is full
    tell(trouble == WriteTrouble::None ? LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L22")
                                       : wordsFor(trouble),
         TIPLayer::CancelAndOk, &UpgradeNew::fetchAgain, &UpgradeNew::canelCallback);
}

void UpgradeNew::fetchAgain(Ref*) {
    if (m_download) m_download->removeFromParent();
    downZip(std::string(m_url));
}

void UpgradeNew::onProgress(float, double downloaded, double total) {
    const float mb = megabytes(downloaded), totalMb = megabytes(total);
    fillBar(mb, totalMb);
    if ((m_step != Packages && m_step != LanguagePack) || total <= 0) return;
    constexpr float smallest = 0.05f;  // a smaller size would be shown as 0.0
    if (totalMb >= smallest) show(format("%.1f of %.1f MB", mb, totalMb));
    if (m_step == Packages && mb / totalMb >= 0.9f) say("key_L12");
    if (m_step == LanguagePack && downloaded == total) say("key_L13");
}

void UpgradeNew::onSuccess(DownLoadNode*) {
    fillBar(1, 1);
    if (m_step == Packages && ++m_done < m_count) {
        fetchPackage();
        say("key_L10");
    } else if (m_step == Packages) {
        say("key_L9");
        m_step = LanguageCheck;
        wantLanguagePack();
        KeyValueStore::getInstance()->setString("versionres",
                                                CGameData::getInstance()->latestResourceVersion);
    } else if (m_step == LanguagePack) {
        say("key_L11");
        KeyValueStore::getInstance()->setBool("isdown", true);
        leaveSoon();
    }
}

void UpgradeNew::unZipProgress(std::string name, float index, float count) {
    if (index == 0 || count == 0) return;
    fillBar(index, count);
    show(name);
}
