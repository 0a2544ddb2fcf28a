// The folders in which the game looks for its files. The first match wins, so do not sort these lists.
#include <string>
#include <vector>

#include "GameApplication.h"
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

// In the app, relative to its root.
const std::vector<std::string> packagedFolders{
    "UISpine",           "effect",       "debuff",         "w640",
    "fightRES",          "Spine",        "fonts",          "UI",
    "JsonData",          "StudioRes",    "otherIMG",       "StudioRes/UI/CSD/XinShouYinDao",
    "StudioRes/Default", "StudioRes/UI", "StudioRes/test",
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

void append(std::vector<std::string>& paths, const std::string& root,
            const std::vector<std::string>& folders) {
    for (const std::string& folder : folders) paths.push_back(root + folder);
}

}  // namespace

void GameApplication::loadResources() {
    // The unpacked and downloaded files come first, because they may be newer than those in the app.
    const std::string writablePath = engine::Files::getWritablePath();
    std::vector<std::string> paths{writablePath};
    append(paths, writablePath, writableFolders);
    append(paths, "", packagedFolders);
    paths.push_back("StudioRes/UI/images");
    append(paths, "StudioRes/UI/images/", pictureFolders);
    paths.push_back("StudioRes/UI/CSD");
    append(paths, "StudioRes/UI/CSD/", layoutFolders);
    engine::Files::setSearchPaths(paths);
}
