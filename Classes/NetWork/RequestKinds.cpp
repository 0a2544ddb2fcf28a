// The table of all requests to the game server: their paths, and the functions that read the replies.
//
// The kinds `CityWarInfo`, `CityWarFightStart` and `FightEnd` have further paths, which are in
// `CityWarRequests.cpp`.
#include "NetWork/RequestKinds.h"

#include <algorithm>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"

namespace {

using Reader = std::function<void(RequestData*, Json)>;

// For replies that only change the player's data. The changes have already been applied, so this only
// notifies the screen.
Reader posts(const char* message) {
    return [message](RequestData*, Json) { post(message); };
}

Reader opens(enum_LyaerStage stage) {
    return [stage](RequestData*, Json) { SceneManager::getInctanse()->RunScece(stage); };
}

// Passes the opponent's record to the function, which fills it from the reply.
Reader readsEnemy(void (RequestData::*parser)(Master*, Json)) {
    return [parser](RequestData* requests, Json data) {
        (requests->*parser)(CGameData::getInstance()->enemyMaster, data);
    };
}

// --- What a reply must contain

bool hasPlayer(Json data) {
    return data["user_info"].isObject();
}

bool hasKnownCard(Json cardIds) {
    for (Json id : cardIds.items()) {
        if (CGameData::getInstance()->getTargetIndexCardBase(id.text())) return true;
    }
    return false;
}

// A battle needs at least one enemy that is in the card table. Depending on the request, the reply contains
// the ids of the enemies, or a whole opponent.
bool hasEnemies(Json data) {
    return hasKnownCard(data["enemy_team"]);
}
bool hasOpponent(Json data) {
    return hasKnownCard(data["enemy"]["team"]);
}

}  // namespace

// Each row has a kind, a path and the function that reads the reply. Some rows also have a function that
// checks whether the reply is complete.
const std::vector<RequestRow>& requestRows() {
    using Kind = RequestKind;
    using Requests = RequestData;
    static const std::vector<RequestRow> table{
        // Login
        {Kind::Login, "api/login/login", &Requests::takeLoginReply, hasPlayer},

        // The player and the tutorials
        {Kind::Rename, "api/charactor/rename", &Requests::pare_rename},
        {Kind::AllotNature, "api/charactor/allot_nature", posts("UPDATEUSERINFORMATION")},
        {Kind::ReallotNature, "api/charactor/reallot_nature", posts("UpDateElementMasteryLayer")},
        {Kind::NewBieStep, "api/charactor/set_newbie_step",
         [](RequestData* requests, Json) { requests->gotoNextNewBiestep(); }},
        {Kind::GuideFlagEnd, "api/charactor/turn_guide_flags", &Requests::pare_NewBieEndFlagBack},
        {Kind::GetNames, "api/charactor/get_names", &Requests::pare_getNameRamBack},
        {Kind::InitCharactor, "api/charactor/init_charactor", &Requests::pare_chooseRoleOkBack},
        // Runs the callback that was passed to `send_BuyStamina`.
        {Kind::BuyStamina, "api/charactor/buy_stamina",
         [](RequestData* requests, Json) { requests->SomeThingCallBack(nullptr); }},

        // Cards and teams
        {Kind::SummonCard, "api/card/summon", posts("UpDateCardCallback")},
        {Kind::UpgradeCard, "api/card/upgrade", posts("UpDateCardCall")},
        {Kind::DismissCard, "api/card/dismiss", posts("UpDateCardCall")},
        {Kind::SetTeam, "api/card/set_team", posts("UpdatanewArmFlag")},
        {Kind::CardOffNew, "api/card/off_new", &Requests::pare_checkCardNewBack},

        // Card packs
        {Kind::Gacha, "api/gacha/gacha", &Requests::pare_GetGacha},
        {Kind::BuyGachaItem, "api/gacha/buy_gacha_item", &Requests::takeGachaItem},

        // Stages, replays and challenge rooms
        {Kind::FightStart, "api/dungeon/start", readsEnemy(&Requests::pare_enemyinfo), hasEnemies},
        {Kind::FightEnd, "api/dungeon/end", &Requests::takeFightEnd},
        {Kind::RefreshChallengeFloor, "api/dungeon/refresh_challenge_floor", opens(Stage::Challenge)},
        {Kind::UnlockFloor, "api/dungeon/unlock_challenge_floor", posts("cmd_customunlock")},
        {Kind::ShowFloorAward, "api/dungeon/show_challenge_floor_award", &Requests::parse_showChallengeBox},
        {Kind::RefreshRoom, "api/dungeon/refresh_challenge_room", posts("cmd_challenge_room")},
        {Kind::GetFloorAward, "api/dungeon/get_challenge_floor_award", &Requests::takeFloorAward},

        // Arena
        {Kind::CheckArena, "api/arena/check_arena", &Requests::pare_checkArenaBack},
        {Kind::NewArena, "api/arena/new_arena", &Requests::pare_newArenaBack},
        {Kind::SelectCard, "api/arena/select_card", &Requests::pare_selectCardBack},
        {Kind::CancelArena, "api/arena/cancel_arena", &Requests::pare_cancleArenaBack},
        {Kind::ArenaAward, "api/arena/get_award", &Requests::pare_ArenaAwareBack},
        {Kind::ViewArenaAward, "api/arena/view_award", &Requests::pare_viewArenaAwareBack},
        {Kind::ArenaFightStart, "api/arena/start_fight", readsEnemy(&Requests::pare_ArenaFightStartBack),
         hasOpponent},
        {Kind::ArenaFightEnd, "api/arena/end_fight", &Requests::pare_ArenaFightEndBack},
        // Both save the team. The reply to `ArenaSetPvpTeam` starts the search for an opponent.
        {Kind::ArenaSetTeam, "api/arena/set_team", &Requests::pare_ArenaSetArmBack},
        {Kind::ArenaSetPvpTeam, "api/arena/set_team", &Requests::pare_ArenaSetPvpArmBack},
        {Kind::ArenaDiscountCards, "api/arena/buy_discount_cards", &Requests::pare_ArenaGetDiscountCardsBack},

        // Ladder
        {Kind::PvpInfo, "api/pvp/info", &Requests::pare_checkPvpBack},
        {Kind::PvpEnd, "api/pvp/end_ladder", &Requests::pare_PvpEndBack},
        {Kind::PvpTop, "api/pvp/top", &Requests::pare_checkPvpRankBack},
        {Kind::StartBotLadder, "api/pvp/start_botladder", &Requests::pare_GetPVPAIPlayerBack, hasOpponent},

        // Cities
        {Kind::OpenCity, "api/city/open_city", opens(Stage::ConquestMap)},
        {Kind::SetCapital, "api/city/set_capital", posts("CitySetMainCity")},
        {Kind::CityAward, "api/city/get_city_award", &Requests::pare_getMainCityAwardBack},

        // City war
        {Kind::CityWarInfo, "api/invade/info", &Requests::pare_CityWarInfo},
        {Kind::CityWarHistory, "api/invade/history", &Requests::pare_DefendLogInfo},
        {Kind::CityWarSetTeam, "api/invade/set_watch_team", posts("citywarnewteamchange")},
        {Kind::CityWarFightStart, "api/invade/start_invade", readsEnemy(&Requests::pare_CityFightStartBack),
         hasOpponent},

        // Shops
        {Kind::ReputationShopping, "api/shop/reputation_shopping", &Requests::para_reputation_shoppingBack},
        {Kind::InvadeShopping, "api/shop/invade_shopping", &Requests::pare_invade_shoppingBack},
        {Kind::ShowShop, "api/shop/show_shop", &Requests::pare_storeConfig},
        {Kind::Shopping, "api/shop/shopping", &Requests::pare_storeShoppingCallBack},

        // Chests and gifts
        {Kind::LaunchGift, "api/activity/get_launchgift", &Requests::pare_getLaunchgiftBack},
        {Kind::OpenTimeBox, "api/activity/open_timing_box", &Requests::parse_OpenTimeBoxResult},
        {Kind::UnlockLadderBox, "api/activity/unlock_ladder_box", &Requests::parse_UnLockTimeBoxResult},
        {Kind::StartLadderTiming, "api/activity/start_ladder_timing", &Requests::parse_StartTimeBox},
        {Kind::SignAward, "api/activity/get_sign_award", posts("cmd_get_sign_daily")},
        {Kind::GachaReward, "api/activity/get_gachaward", &Requests::parse_getGachaReward},

        // Tasks
        {Kind::TaskList, "api/task/info", &Requests::pare_taskInfoBack},
        {Kind::TaskAward, "api/task/get_award", &Requests::pare_getTaskRewardBack},
        {Kind::TaskRefresh, "api/task/refresh_daily_task", &Requests::pare_taskRefushBack},

        // Mail
        {Kind::MailList, "api/mail/info", &Requests::parse_MailList},
        {Kind::MailAward, "api/mail/get_mail_award", &Requests::parse_getMail},
    };
    return table;
}

const RequestRow* requestRow(int kind) {
    const auto& rows = requestRows();
    auto found = std::ranges::find(rows, kind, &RequestRow::kind);
    return found == rows.end() ? nullptr : &*found;
}
