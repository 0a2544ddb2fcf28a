// Reads awards from replies and tables, and finds their names, pictures and effects.
#include <algorithm>

#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/base/Format.h"

namespace {

bool contains(const std::string& text, const char* part) {
    return text.find(part) != std::string::npos;
}

// How an award is shown. A row applies to all awards whose name equals or contains `word`, depending on
// `match`. For example, the word "reputation" applies to "3_city_reputation". If several rows match, the
// first one counts.
struct Look {
    enum Match { IsWord, ContainsWord };
    const char* word;
    Match match;
    const char* picture;  // a "*" is replaced with the award's name
    const char* textKey = "";
    const char* effect = "";

    bool matches(const std::string& name) const {
        return match == IsWord ? name == word : contains(name, word);
    }
};
using enum Look::Match;

const Look looks[] = {
    {"diamond", IsWord, "icon_zuanshi_big.png", "key33", "interface_settlement08"},   // "Diamonds"
    {"heroSoul", IsWord, "icon_yinghun_big.png", "key34", "interface_settlement06"},  // "Hero souls"
    {"coin", IsWord, "icon_jinbi_big.png", "key35", "interface_settlement03"},        // "Gold"
    // "War tokens"
    {"invade_jeton", IsWord, "icon_chengzhandaibi_big.png", "key42", "interface_settlement03"},
    {"exp", IsWord, "icon_zuanshi_big.png", "key36"},   // "Experience"; has no picture of its own
    {"stamina", IsWord, "icon_tili.png", "key37"},      // "Stamina"
    {"defense", IsWord, "icon_fang.png", "key38"},      // "Armour"
    {"hp", IsWord, "icon_xue.png", "key39"},            // "Life"
    {"attack", IsWord, "icon_gongji_01.png", "key40"},  // "Attack"
    {"maxmp", IsWord, "icon_lan.png", "key41"},         // "Magic"
    {"cup", IsWord, "icon_jiangbei01.png", "key43"},    // "Trophies"
    {"city_jeton", ContainsWord, "icon_chengshidaibi1_big.png", "key5090"},  // "City tokens"
    {"reputation", ContainsWord, "icon_shengwang_big.png", "key44"},         // "%s reputation"
    {"item", ContainsWord, "*.png"},
    {"card", ContainsWord, "*_head.png"},
};

const Look& lookOf(const std::string& name) {
    static const Look unknown{"", IsWord, ""};
    const auto* found = std::ranges::find_if(looks, [&](const Look& look) { return look.matches(name); });
    return found == std::end(looks) ? unknown : *found;
}

}  // namespace

// Also keeps the result in `awardItems`, for apps that use the game as a library.
std::vector<itemMap> CGameData::GetAwardJsonToItemMap(Json award) {
    std::vector<itemMap> items;
    auto addAmount = [&](const char* word, const char* kind) {
        int count;
        if (award.get(word, count)) items.push_back({word, count, kind});
    };
    auto addPairs = [&](const char* kind) {
        for (Json pair : award[kind].items()) {
            if (pair.isArray()) items.push_back({pair[0].text(), pair[1].number(), kind});
        }
    };
    addAmount("exp", "exp");
    addAmount("coin", "coin");
    addAmount("heroSoul", "heroSoul");
    addAmount("invade_jeton", "heroSoulMap");  // a leftover; no screen reads this `kind`
    addAmount("diamond", "diamond");
    addAmount("stamina", "stamina");
    addPairs("card");
    addPairs("item");
    addAmount("reputation", "reputation");
    addAmount("city_jeton", "city_jeton");
    awardItems = items;
    return items;
}

// Returns the item with the file name of its picture as `name`.
itemMap CGameData::getImageFromName(const itemMap& item) {
    std::string picture = lookOf(item.name).picture;
    if (!picture.empty() && picture[0] == '*') picture = item.name + picture.substr(1);
    return {picture, item.count, ""};
}

std::string CGameData::getNameFromItemMap(const itemMap& item) {
    const std::string itemName = getItemFromConfig(item.name, /*desc=*/false);
    if (!itemName.empty()) return itemName;
    if (CardBase* card = getCardBaseById(item.name)) return card->name;

    const std::string key = lookOf(item.name).textKey;
    if (key.empty()) return "";
    const std::string text = textOf(key);
    if (!contains(item.name, "reputation")) return text;
    // "3_city_reputation" is the reputation in city 3, and the text has a placeholder for the city's name.
    // Plain "reputation" belongs to no city, so the name is empty.
    const std::string cityId = item.name.substr(0, item.name.find('_'));
    return format(text, getTargetNameCurentCityData(cityId));
}

std::string CGameData::getEffectFromItemMap(const itemMap& item) {
    return lookOf(item.name).effect;
}

// Returns the item with its effect on the result screen as `name`. City war tokens have no effect there.
itemMap CGameData::getItemEffectNameFromName(const itemMap& item) {
    return {item.name == "invade_jeton" ? "" : getEffectFromItemMap(item), item.count, ""};
}
