// The folders in which the game searches its files. If several folders contain a file, the first one counts,
// so do not sort them.
#include <string>
#include <vector>

#include "GameApplication.h"
#include "Tools/PathTools.h"
#include "engine/io/Files.h"

namespace {

// Below the writable path: unpacked and downloaded files.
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

// In the app.
const std::vector<std::string> packagedFolders{
    "UISpine",           "effect",       "debuff",         "w640",
    "fightRES",          "Spine",        "fonts",          "UI",
    "JsonData",          "StudioRes",    "otherIMG",       "StudioRes/UI/CSD/XinShouYinDao",
    "StudioRes/Default", "StudioRes/UI", "StudioRes/test", "StudioRes/UI/images",
};

// Below "StudioRes/UI/images/".
const std::vector<std::string> pictureFolders{
    "cha",         "scene",    "corefight",  "demo",        "denglu",       "kapai",
    "qipan",       "tujian",   "zhujiemian", "zhujue",      "General",      "chengshi",
    "tiantimoshi", "youxinei", "chouka",     "city",        "icon",         "shangcheng",
    "chengzhan",   "install",  "renwu",      "jingjichang", "zhengfumoshi", "liaotian/images",
};

// Below "StudioRes/UI/CSD/".
const std::vector<std::string> layoutFolders{
    "ChengZhan", "Store", "ChengShi", "DengLu",       "LiaoTian", "ChouKa",     "JunQi",      "Jingji",
    "tanchuang", "kapai", "TuJian",   "zhupan",       "GuanKa",   "ZhuJue",     "ZhuJieMian", "GongGao",
    "Tianti",    "RenWu", "Jiesuan",  "XiTongSheZhi", "ShuoMing", "KaiFuLiBao",
};

}  // namespace

void GameApplication::loadResources() {
    // The unpacked and downloaded files come first, because they may be newer than those in the app.
    std::vector<std::string> paths{engine::Files::getWritablePath()};
    for (const auto& folder : writableFolders) paths.push_back(PathTools::getInstance()->getRealPath(folder));
    paths.insert(paths.end(), packagedFolders.begin(), packagedFolders.end());
    for (const auto& folder : pictureFolders) paths.push_back("StudioRes/UI/images/" + folder);
    paths.push_back("StudioRes/UI/CSD");
    for (const auto& folder : layoutFolders) paths.push_back("StudioRes/UI/CSD/" + folder);
    engine::Files::setSearchPaths(paths);
}
