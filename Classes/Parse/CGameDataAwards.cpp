// Reads awards and tasks from replies and tables, and finds the names and pictures of awards.
#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/base/Format.h"

namespace {

bool contains(const std::string& text, const char* part) {
    return text.find(part) != std::string::npos;
}

// Assigns a picture, text or effect to the awards whose name is equal to a word, or only contains it. If
// several rules match, the last one counts.
struct Rule {
    const char* word;
    bool isWholeName;
    const char* result;

    bool matches(const std::string& name) const { return isWholeName ? name == word : contains(name, word); }
};

// A "*" is replaced with the award's name.
const Rule pictures[] = {
    {"diamond", true, "icon_zuanshi_big.png"},
    {"exp", true, "icon_zuanshi_big.png"},  // experience has no picture of its own
    {"heroSoul", true, "icon_yinghun_big.png"},
    {"coin", true, "icon_jinbi_big.png"},
    {"stamina", true, "icon_tili.png"},
    {"invade_jeton", true, "icon_chengzhandaibi_big.png"},
    {"card", false, "*_head.png"},
    {"item", false, "*.png"},
    {"reputation", false, "icon_shengwang_big.png"},
    {"defense", true, "icon_fang.png"},
    {"hp", true, "icon_xue.png"},
    {"attack", true, "icon_gongji_01.png"},
    {"maxmp", true, "icon_lan.png"},
    {"city_jeton", false, "icon_chengshidaibi1_big.png"},
    {"cup", true, "icon_jiangbei01.png"},
};

const Rule textKeys[] = {
    {"diamond", true, "key33"},
    {"heroSoul", true, "key34"},
    {"coin", true, "key35"},
    {"exp", true, "key36"},
    {"stamina", true, "key37"},
    {"defense", true, "key38"},
    {"hp", true, "key39"},
    {"attack", true, "key40"},
    {"maxmp", true, "key41"},
    {"invade_jeton", true, "key42"},
    {"cup", true, "key43"},
    {"reputation", false, "key44"},
    {"city_jeton", false, "key5090"},
};

const Rule effects[] = {
    {"diamond", true, "interface_settlement08"},
    {"heroSoul", true, "interface_settlement06"},
    {"coin", true, "interface_settlement03"},
    {"invade_jeton", true, "interface_settlement03"},
};

template <size_t N>
std::string lookUp(const Rule (&rules)[N], const std::string& name) {
    std::string result;
    for (const Rule& rule : rules) {
        if (rule.matches(name)) result = rule.result;
    }
    return result;
}

void readTaskAward(Json json, std::vector<itemMap>& award) {
    for (const char* word : {"diamond", "coin", "heroSoul", "invade_jeton"}) {
        int count;
        if (json.get(word, count)) award.push_back({word, count, ""});
    }
}

}  // namespace

// --- Awards

// Also keeps the result in `awardItems`, for apps that use the game as a library.
std::vector<itemMap> CGameData::GetAwardJsonToItemMap(Json award) {
    awardItems.clear();
    auto addAmount = [&](const char* word, const char* kind) {
        int count;
        if (award.get(word, count)) awardItems.push_back({word, count, kind});
    };
    auto addPairs = [&](const char* kind) {
        for (Json pair : award[kind].items()) {
            if (pair.isArray()) awardItems.push_back({pair[0].text(), pair[1].number(), kind});
        }
    };
    addAmount("exp", "exp");
    addAmount("coin", "coin");
    addAmount("heroSoul", "heroSoul");
    addAmount("invade_jeton", "heroSoulMap");  // an old word; no screen reads the kind of a currency
    addAmount("diamond", "diamond");
    addAmount("stamina", "stamina");
    addPairs("card");
    addPairs("item");
    addAmount("reputation", "reputation");
    addAmount("city_jeton", "city_jeton");
    return awardItems;
}

itemMap CGameData::getImageFromName(const itemMap& item) {
    std::string picture = lookUp(pictures, item.name);
    if (!picture.empty() && picture[0] == '*') picture = item.name + picture.substr(1);
    return {picture, item.count, ""};
}

std::string CGameData::getNameFromItemMap(const itemMap& item) {
    std::string name = getItemFromConfig(item.name, false);
    if (!name.empty()) return name;

    if (CardBase* card = getCardBaseById(item.name)) return card->name;
    const std::string key = lookUp(textKeys, item.name);
    if (key.empty()) return "";
    const std::string text = textOf(key);
    if (!contains(item.name, "reputation")) return text;
    // "3_city_reputation" is the reputation in city 3, and the text has a placeholder for the city's name.
    return format(text, getTargetNameCurentCityData(item.name.substr(0, item.name.find('_'))));
}

std::string CGameData::getEffectFromItemMap(const itemMap& item) {
    return lookUp(effects, item.name);
}

// The result screen shows no effect for tokens of the city war.
itemMap CGameData::getItemEffectNameFromName(const itemMap& item) {
    return {item.name == "invade_jeton" ? "" : getEffectFromItemMap(item), item.count, ""};
}

// --- Tasks

void CGameData::readTasks(Json array, RefVector<TaskInfo>& list) {
    for (Json json : array.items()) {
        if (!json.isObject()) continue;
        const RefPtr<TaskInfo> task = owned(new TaskInfo);
        json.get("icon", task->icon);
        json.get("can_refresh", task->canRefresh);
        json.get("completed", task->completed);
        json.get("show_type", task->showType);
        json.get("task_id", task->taskId);
        json.get("current", task->current);
        json.get("total", task->total);
        json.get("title", task->title);
        json.get("desc", task->desc);
        readTaskAward(json["award"], task->award);
        list.pushBack(task);
    }
}

void CGameData::getAllTasksData(Json array) {
    taskList.clear();
    readTasks(array, taskList);
}

// Clears both lists, because the reminders only come with progress that makes the daily tasks out of date.
// The task screen requests them again when it opens.
void CGameData::getAllDailyTasksData(Json array, bool daily) {
    dailyTaskList.clear();
    remindTaskList.clear();
    readTasks(array, daily ? dailyTaskList : remindTaskList);
}
