// Reads awards from replies and tables, and finds their names, pictures and effects.
#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/base/Format.h"

namespace {

bool contains(const std::string& text, const char* part) {
    return text.find(part) != std::string::npos;
}

// Assigns a picture, text or effect to the awards whose name is equal to a word, or contains it. For example,
// the word "reputation" applies to "3_city_reputation". If several rules match, the first one counts.
struct Rule {
    enum Match { IsWord, ContainsWord };
    const char* word;
    Match match;
    const char* result;

    bool matches(const std::string& name) const {
        return match == IsWord ? name == word : contains(name, word);
    }
};
using enum Rule::Match;

// A "*" is replaced with the award's name.
const Rule pictures[] = {
    {"diamond", IsWord, "icon_zuanshi_big.png"},
    {"exp", IsWord, "icon_zuanshi_big.png"},  // experience has no picture, so it gets the one of diamonds
    {"heroSoul", IsWord, "icon_yinghun_big.png"},
    {"coin", IsWord, "icon_jinbi_big.png"},
    {"stamina", IsWord, "icon_tili.png"},
    {"invade_jeton", IsWord, "icon_chengzhandaibi_big.png"},
    {"defense", IsWord, "icon_fang.png"},
    {"hp", IsWord, "icon_xue.png"},
    {"attack", IsWord, "icon_gongji_01.png"},
    {"maxmp", IsWord, "icon_lan.png"},
    {"cup", IsWord, "icon_jiangbei01.png"},
    {"city_jeton", ContainsWord, "icon_chengshidaibi1_big.png"},
    {"reputation", ContainsWord, "icon_shengwang_big.png"},
    {"item", ContainsWord, "*.png"},
    {"card", ContainsWord, "*_head.png"},
};

const Rule textKeys[] = {
    {"diamond", IsWord, "key33"},             // "Diamonds"
    {"heroSoul", IsWord, "key34"},            // "Hero souls"
    {"coin", IsWord, "key35"},                // "Gold"
    {"exp", IsWord, "key36"},                 // "Experience"
    {"stamina", IsWord, "key37"},             // "Stamina"
    {"defense", IsWord, "key38"},             // "Armour"
    {"hp", IsWord, "key39"},                  // "Life"
    {"attack", IsWord, "key40"},              // "Attack"
    {"maxmp", IsWord, "key41"},               // "Magic"
    {"invade_jeton", IsWord, "key42"},        // "War tokens"
    {"cup", IsWord, "key43"},                 // "Trophies"
    {"city_jeton", ContainsWord, "key5090"},  // "City tokens"
    {"reputation", ContainsWord, "key44"},    // "%s reputation"
};

const Rule effects[] = {
    {"diamond", IsWord, "interface_settlement08"},
    {"heroSoul", IsWord, "interface_settlement06"},
    {"coin", IsWord, "interface_settlement03"},
    {"invade_jeton", IsWord, "interface_settlement03"},
};

template <size_t N>
std::string lookUp(const Rule (&rules)[N], const std::string& name) {
    for (const Rule& rule : rules) {
        if (rule.matches(name)) return rule.result;
    }
    return "";
}

}  // namespace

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
    addAmount("invade_jeton", "heroSoulMap");  // a leftover; no screen reads the `kind` of a currency
    addAmount("diamond", "diamond");
    addAmount("stamina", "stamina");
    addPairs("card");
    addPairs("item");
    addAmount("reputation", "reputation");
    addAmount("city_jeton", "city_jeton");
    return awardItems;
}

// Returns the picture in place of the name.
itemMap CGameData::getImageFromName(const itemMap& item) {
    std::string picture = lookUp(pictures, item.name);
    if (!picture.empty() && picture[0] == '*') picture = item.name + picture.substr(1);
    return {picture, item.count, ""};
}

std::string CGameData::getNameFromItemMap(const itemMap& item) {
    const std::string itemName = getItemFromConfig(item.name, /*desc=*/false);
    if (!itemName.empty()) return itemName;
    if (CardBase* card = getCardBaseById(item.name)) return card->name;

    const std::string key = lookUp(textKeys, item.name);
    if (key.empty()) return "";
    const std::string text = textOf(key);
    if (!contains(item.name, "reputation")) return text;
    // "3_city_reputation" is the reputation in city 3, and the text has a placeholder for the city's name.
    // For plain "reputation", no city is found, and its name stays empty.
    const std::string cityId = item.name.substr(0, item.name.find('_'));
    return format(text, getTargetNameCurentCityData(cityId));
}

std::string CGameData::getEffectFromItemMap(const itemMap& item) {
    return lookUp(effects, item.name);
}

// Returns the effect on the result screen in place of the name. That screen shows none for tokens of the city
// war.
itemMap CGameData::getItemEffectNameFromName(const itemMap& item) {
    return {item.name == "invade_jeton" ? "" : getEffectFromItemMap(item), item.count, ""};
}
