// Starts the game, and pauses it while it is in the background.
#include "GameApplication.h"

#include <string>
#include <vector>

#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "Tools/ParseEncryption.h"
#include "Tools/PathTools.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/Files.h"
#include "engine/scene/Director.h"
#include "engine/scene/View.h"

namespace {

// The folders in which files are searched. If several contain a file, the first one counts, so do not sort
// them.

const std::vector<std::string> writableFolders{
    "card",
    "cha",
    "CardBigIcon",
    "CardSmallIcon",
    "CardHeadIcon",
    "SkillSpine",
    "NewSpine",
    "SpineAnime",
    "Music",
    "ItemIcon",
    "Spine",
    "CityBackground",
    "Music/AudioMusic",
    "Music/AudioSound",
    "Music/SkillVoice",
    "CsbUpdate",
    "localImage",
};

const std::vector<std::string> packagedFolders{
    "UISpine",           "effect",       "debuff",         "w640",
    "fightRES",          "Spine",        "fonts",          "UI",
    "JsonData",          "StudioRes",    "otherIMG",       "StudioRes/UI/CSD/XinShouYinDao",
    "StudioRes/Default", "StudioRes/UI", "StudioRes/test", "StudioRes/UI/images",
};

const std::vector<std::string> pictureFolders{
    "cha",         "scene",    "corefight",  "demo",        "denglu",       "kapai",
    "qipan",       "tujian",   "zhujiemian", "zhujue",      "General",      "chengshi",
    "tiantimoshi", "youxinei", "chouka",     "city",        "icon",         "shangcheng",
    "chengzhan",   "install",  "renwu",      "jingjichang", "zhengfumoshi", "liaotian/images",
};

const std::vector<std::string> layoutFolders{
    "ChengZhan", "Store", "ChengShi", "DengLu",       "LiaoTian", "ChouKa",     "JunQi",      "Jingji",
    "tanchuang", "kapai", "TuJian",   "zhupan",       "GuanKa",   "ZhuJue",     "ZhuJieMian", "GongGao",
    "Tianti",    "RenWu", "Jiesuan",  "XiTongSheZhi", "ShuoMing", "KaiFuLiBao",
};

}  // namespace

GameApplication::~GameApplication() {
    ParseEncryption::getInstance()->Remove_Common_Plist();  // frees all pictures
}

void GameApplication::initGLContextAttrs() {
    engine::View::setGLContextAttrs({8, 8, 8, 8, 24, 8});
}

bool GameApplication::applicationDidFinishLaunching() {
    auto* director = engine::Director::getInstance();
    if (!engine::View::exists()) {
        engine::View::create("Pelmix");
        engine::View::setFrameSize({480, 270});
    }
    engine::log("start_________________________1");  // the numbers show where the game hangs during its start
    director->setDisplayStats(false);
    engine::View::setDesignResolutionShowAll({1334, 750});
    director->setFrameInterval(1.f / 60);
    NetworkManager::getInstance()->retain();  // no scene owns it, and it is needed until the process ends
    forgetLastLaunch();
    engine::log("start_________________________2");
    loadResources();
    engine::log("start_________________________3");
    SceneManager::getInctanse()->RunScece(Stage::Start);
    engine::log("start_________________________4");
    return true;
}

// Resets what the login does not reset, because a phone may start the game again in the same process.
void GameApplication::forgetLastLaunch() {
    RequestData::getInstance()->isLoaded = RequestData::getInstance()->isLoginReply = false;
    NetworkManager::getInstance()->beginLaunch();
    AudioManager::getInstance()->beginLaunch();
}

void GameApplication::applicationDidEnterBackground() {
    engine::post("cmd_sleep");
    engine::Director::getInstance()->stopAnimation();
    AudioManager::getInstance()->PauseAllAudio();
}

void GameApplication::applicationWillEnterForeground() {
    engine::Director::getInstance()->startAnimation();
    AudioManager::getInstance()->ResumeAllAudio();
}

void GameApplication::loadResources() {
    // The downloaded and unpacked files come first, because they may be newer than those in the app.
    std::vector<std::string> paths{engine::Files::getWritablePath()};
    for (const auto& folder : writableFolders) paths.push_back(PathTools::getInstance()->getRealPath(folder));
    paths.insert(paths.end(), packagedFolders.begin(), packagedFolders.end());
    for (const auto& folder : pictureFolders) paths.push_back("StudioRes/UI/images/" + folder);
    paths.push_back("StudioRes/UI/CSD");
    for (const auto& folder : layoutFolders) paths.push_back("StudioRes/UI/CSD/" + folder);
    engine::Files::setSearchPaths(paths);
}
