#include "rules/Account.h"

#include "rules/Activities.h"
#include "rules/Fame.h"
#include "rules/Guides.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"
#include "rules/View.h"

namespace {

void addTables(Turn& turn) {
    Json configs = turn.tables.configs(turn.request["last_update_time"].whole());
    const Seconds newest = turn.tables.newest();
    turn.data.set("last_update_time", newest);
    if (configs.empty()) return;
    turn.data.set("update_configs", std::move(configs.set("last_update_time", newest)));
}

}  // namespace

void logIn(Turn& turn) {
    returnStamina(turn);
    extendRewardMails(turn);
    sendLastCityMail(turn);
    addTables(turn);
    // This is sent even if it is 0. Otherwise the client would keep waiting for a battle that is over.
    turn.data.set("battle", battleAtStake(turn.player));
    turn.data.set("activity", activities(turn.player, turn.tables, turn.now));
    Json info = fullForm(viewOf(turn.player, turn.tables, turn.now), turn.player);
    if (const Json guide = nextGuide(turn); !guide.empty()) info.set("guide_flags", guide);
    turn.data.set("user_info", std::move(info));
}
