/*
 * Ties the names of configuration tables to the objects that hold their text, and copies the texts
 * of a reply into them by walking that one list.
 */
#include "Parse/ConfigTables.h"

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SystemManager.h"

std::array<NamedTable, 17> configTables() {
    CGameData& data = *CGameData::getInstance();
    // The array size must match the number of entries: with fewer, the rest would hold null
    // pointers, which the loop in `readConfigTables` would use.
    return {{
        {"card_config", "cardJson", &data.cardConfig},
        {"skill_config", "skillJson", &data.skillConfig},
        {"city_config", "cityJson", &data.cityConfig},
        {"common_config", "commonJson", &data.commonConfig},
        {"conversation_config", "conversationJson", &data.conversationConfig},
        {"conquer_config", "conquerJson", &data.conquerConfig},
        {"userlv_config", "userlvJson", &data.userlvConfig},
        {"challenge_config", "challengeJson", &data.challengeConfig},
        {"language_config", "languageJson", &data.languageConfig},
        {"cardup_config", "cardUpJson", &data.cardupConfig},
        {"reputationshop_config", "reputationshopJson", &data.reputationshopConfig},
        {"item_config", "itemJson", &data.itemConfig},
        {"invadeshop_config", "invadeshopJson", &data.invadeshopConfig},
        {"other_config", "OtherJson", &SystemManager::getInstance()->otherConfig},
        {"ani_config", "aniJson", &data.aniConfig},
        {"sign_config", "signJson", &data.signConfig},
        {"challation_config", "challationconfig", &data.challationConfig},
    }};
}

void readConfigTables(Json data) {
    Json configs = data["update_configs"];
    for (const NamedTable& one : configTables()) {
        std::string text;
        if (configs.get(one.replyName, text)) *one.table = std::move(text);
    }
    // The version inside "update_configs" wins; otherwise the one beside it counts, and if neither
    // can be read, the old version stays.
    if (!configs.get("last_update_time", CGameData::last_update_time)) {
        data.get("last_update_time", CGameData::last_update_time);
    }
}
