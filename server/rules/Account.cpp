// The reply to a login, which contains everything that the client needs to start.
#include "rules/Account.h"

#include "rules/Activities.h"
#include "rules/Fame.h"
#include "rules/Guides.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"
#include "rules/View.h"

namespace {

// Adds the tables that have changed since the client's last login. The client expects the time of the newest
// table in two places.
void addTables(Turn& turn) {
    Json configs = turn.tables.configs(turn.request["last_update_time"].int64());
    const Seconds newest = turn.tables.newest();
    turn.data.set("last_update_time", newest);
    if (configs.empty()) return;
    turn.data.set("update_configs", std::move(configs.set("last_update_time", newest)));
}

}  // namespace

void logIn(Turn& turn) {
    refundOpenBattle(turn);
    updateMailExpiry(turn);
    sendMailForAllCities(turn);
    addTables(turn);
    // This is sent even if it is 0. Otherwise the client would keep waiting for a battle that is over.
    turn.data.set("battle", numberOfBattleAtStake(turn.player));
    turn.data.set("activity", activities(turn.player, turn.tables, turn.now));
    Json info = userInfo(viewOf(turn.player, turn.tables, turn.now), turn.player);
    if (const Json guide = nextGuides(turn); !guide.empty()) info.set("guide_flags", guide);
    turn.data.set("user_info", std::move(info));
}
