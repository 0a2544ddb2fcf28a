// All requests of the client, with their members and rules, except for "notice", which comes before the
// login.
#include "rules/Requests.h"

#include <algorithm>

#include "rules/Account.h"
#include "rules/Activities.h"
#include "rules/Arena.h"
#include "rules/Battles.h"
#include "rules/Calendars.h"
#include "rules/Cards.h"
#include "rules/Challenges.h"
#include "rules/Chests.h"
#include "rules/Cities.h"
#include "rules/CityWar.h"
#include "rules/Elements.h"
#include "rules/Guides.h"
#include "rules/Ladder.h"
#include "rules/LadderDuels.h"
#include "rules/Mails.h"
#include "rules/Names.h"
#include "rules/PackRewards.h"
#include "rules/Packs.h"
#include "rules/Shop.h"
#include "rules/Stamina.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"
#include "rules/WarHistory.h"

namespace {

using M = Member;
constexpr bool isOptional = true;

// Members that several kinds of requests share.
const M card{"card_id", M::text};
const M newTeam{"new_team", M::team};
const M savedTeam{"team_index", M::integer};  // the index of a saved team
const M savedTeamFlag{"buff_city", M::text};  // the id of the city whose flag the team carries
// In requests about unsaved teams, "team_index" is the id of the city whose flag the team carries.
const M teamFlag{"team_index", M::text};
const M city{"city_id", M::text};
const M floorId{"floor", M::text};
const M room{"room", M::text};
const M battle{"battle", M::integer, isOptional};  // its number, if the client knows it
const M won{"win", M::boolean};
const M arenaKind{"kind", M::text};   // "pve" for the normal arena, "pvp" for the elite arena
const M pack{"gacha_type", M::text};  // "coin" or "diamond"
const M goods{"index", M::text};
const M chest{"box_index", M::integer};

}  // namespace

// Each row contains the path, the members, the rule and the options of `Handling`. If the client repeats a
// request, because it has not received the reply, the server normally sends the stored reply again.
const std::vector<RequestKind>& allRequests() {
    static const std::vector<RequestKind> all = {
        // Replies to logins are not stored: two new guests may send the same text, by which stored replies
        // are found.
        {"api/login/login",
         {{"last_update_time", M::integer},
          {"openid", M::text},
          {"token", M::text},
          {"platform", M::text},
          {"client_version", M::text},
          {"arena", M::text}},
         logIn,
         {.isLogin = true, .storesReply = false, .sendsPurses = false}},

        {"api/charactor/get_names", {}, getNames},
        {"api/charactor/init_charactor", {{"name", M::text}, {"picture", M::integer}}, initCharacter},
        {"api/charactor/rename", {{"new_name", M::text}}, rename},
        {"api/charactor/allot_nature", {{"nature_type", M::text}}, allotNature},
        {"api/charactor/reallot_nature", {{"natures", M::object}}, reallotNature},
        {"api/charactor/buy_stamina", {}, buyStamina},
        {"api/charactor/set_newbie_step", {{"step", M::integer}}, setNewbieStep},
        // The reply is not stored, because repeating this request changes nothing. It contains no money,
        // items or stamina, because the client does not wait for it, and a late reply would overwrite newer
        // values.
        {"api/charactor/turn_guide_flags",
         {{"flag", M::text}},
         turnGuideFlags,
         {.storesReply = false, .sendsPurses = false}},

        {"api/card/summon", {card}, summonCard},
        {"api/card/upgrade", {card, {"lv_num", M::integer}}, upgradeCard},
        {"api/card/dismiss", {{"dismiss_type", M::text}, card}, dismissCard},
        {"api/card/set_team", {newTeam, savedTeam, savedTeamFlag}, setTeam},
        {"api/card/off_new", {card}, turnOffNew},
        {"api/gacha/gacha", {pack}, openPack},
        {"api/gacha/buy_gacha_item", {pack}, buyPack},

        {"api/dungeon/start",
         {{"room", M::text, isOptional},
          {"dungeon_type", M::text},
          {"floor", M::text, isOptional},
          city,
          savedTeam,
          savedTeamFlag,
          newTeam},
         startBattle},
        {"api/dungeon/end",
         {{"dungeon_type", M::text}, won, {"get_ext_award", M::boolean, isOptional}, city, battle},
         endBattle},
        {"api/dungeon/refresh_challenge_floor", {city}, refreshFloor},
        {"api/dungeon/unlock_challenge_floor", {city, floorId, {"consume_type", M::text}}, unlockFloor},
        {"api/dungeon/show_challenge_floor_award", {city, floorId}, showFloorAward},
        {"api/dungeon/refresh_challenge_room", {city, floorId, room}, refreshRoom},
        {"api/dungeon/get_challenge_floor_award", {city, floorId}, getFloorAward},

        {"api/city/open_city", {city}, openCity},
        {"api/city/set_capital", {city}, setCapital},
        {"api/city/get_city_award", {}, getCityAward},

        {"api/arena/check_arena", {arenaKind}, checkArena},
        {"api/arena/new_arena", {arenaKind}, newArena},
        {"api/arena/select_card", {arenaKind, {"step", M::integer}, card}, selectCard},
        {"api/arena/cancel_arena", {arenaKind}, cancelArena},
        {"api/arena/get_award", {arenaKind}, getArenaAward},
        {"api/arena/view_award", {}, viewArenaAward},
        {"api/arena/start_fight", {newTeam, teamFlag}, startArenaFight},
        {"api/arena/end_fight", {won, battle}, endArenaFight},
        {"api/arena/set_team", {newTeam, arenaKind, teamFlag}, setArenaTeam},
        {"api/arena/buy_discount_cards", {}, buyDiscountCards},

        {"api/pvp/info", {}, showLadder},
        {"api/pvp/top", {}, showLadderTops},
        {"api/pvp/start_botladder", {}, startBotDuel},
        {"api/pvp/end_ladder",
         {{"get_city_jeton", M::integer}, won, {"is_bot", M::boolean}, battle},
         reportDuel,
         {.endsDuel = true}},

        {"api/invade/info", {}, showWar},
        {"api/invade/find_opponent", {}, findOpponent},
        {"api/invade/history", {}, showWarHistory},
        {"api/invade/set_watch_team", {teamFlag, newTeam}, setWatchTeam},
        {"api/invade/start_invade", {savedTeam, savedTeamFlag, newTeam}, startInvasion},
        {"api/invade/start_defense",
         {savedTeam, savedTeamFlag, newTeam, {"history_index", M::integer}},
         startRevenge},
        {"api/invade/end_invade", {won, battle}, endInvasion},
        {"api/invade/end_defense", {won, battle}, endRevenge},

        {"api/task/info", {}, showTasks},
        {"api/task/get_award", {{"task_id", M::text}}, getTaskAward},
        {"api/task/refresh_daily_task", {{"daily_task_index", M::integer}}, refreshDailyTask},

        {"api/shop/show_shop", {}, showShop},
        {"api/shop/shopping",
         {{"shop_type", M::text}, goods, {"payway", M::text}, {"orderid", M::text}},
         buyFromShop},
        {"api/shop/reputation_shopping", {city, goods}, buyFromCity},
        {"api/shop/invade_shopping", {goods}, buyFromWar},

        {"api/activity/get_sign_award", {}, getSignAward},
        {"api/activity/get_launchgift", {}, getLaunchGift},
        {"api/activity/get_gachaward", {{"step", M::integer}}, getPackReward},
        {"api/activity/open_timing_box", {chest}, openChest},
        {"api/activity/start_ladder_timing", {chest}, startChest},
        {"api/activity/unlock_ladder_box", {}, unlockChestSlot},

        {"api/mail/info", {}, showMails},
        // The client sends the same index as a text in one request and as a number in the other.
        {"api/mail/read", {{"mail_index", M::text}}, readMail},
        {"api/mail/get_mail_award", {{"mail_index", M::integer}}, getMailAward},
    };
    return all;
}

bool Member::fits(const Json& value) const {
    switch (type) {
        case text: return value.isText();
        case integer: return value.isInt();
        case boolean: return value.isBool();
        case object: return value.isObject();
        case team:
            return value.isList() && value.size() == Slots().size() &&
                   std::ranges::all_of(value.items(), &Json::isText);
    }
    return false;
}

const RequestKind* findRequest(std::string_view path) {
    const auto& all = allRequests();
    const auto found =
        std::ranges::find(all, path, [](const RequestKind& kind) { return std::string_view(kind.path); });
    return found == all.end() ? nullptr : &*found;
}

void checkMembers(const RequestKind& kind, const Json& request) {
    static const Member everyRequest[] = {{"uid", M::text}, {"timestamp", M::integer}};
    const auto check = [&](const Member& member) {
        const Json& value = request[member.name];
        const bool isLeftOut = member.isOptional && value.isNull();
        if (!isLeftOut && !member.fits(value))
            throw ImpossibleRequest("This request has no valid \"" + std::string(member.name) + "\".");
    };
    std::ranges::for_each(everyRequest, check);
    std::ranges::for_each(kind.members, check);
}
