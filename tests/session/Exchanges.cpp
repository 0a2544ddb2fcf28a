// All requests of the game: what each one sends, and what its reply changes.
//
// Each request is sent by a new player with the belongings of `grownPlayer`. In `sends`, three words stand
// for longer texts: SENDER for the uid and the time, TEAM for the cards of `team`, and FIGHT for this team
// and its flag.
#include "Exchanges.h"

#include <stdexcept>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"

namespace {

// The belongings of `grownPlayer` before the request
struct Start {
    static constexpr int experience = 1672, stamina = 98, gold = 50000, diamonds = 5000, souls = 9000;
    static constexpr int packs = 2;  // of each kind
    static constexpr int cityTokens = 400, warTokens = 500;
};

// --- What the game knows

CGameData* game() {
    return CGameData::getInstance();
}

const CardSprite& card(const std::string& id) {
    for (const CardSprite* own : game()->myMaster->cards) {
        if (own->id == id) return *own;
    }
    throw std::out_of_range("The player's list of cards does not contain " + id);
}

const CurentCityData& city(const std::string& id) {
    return *game()->getTargetIndexCurentCityData(id);
}

size_t enemies() {
    return game()->enemyMaster->army->cards.size();
}

// --- What the screens prepare before they send a request

const std::vector<std::string> team{"1_card", "2_card", "", ""};

void prepareFight(int type, const char* cityId, const char* floor = "", const char* room = "") {
    game()->fightType = type;
    game()->currentCityId = cityId;
    game()->challengeFloor = floor;
    game()->challengeRoom = room;
    game()->myMaster->setArmy(owned(new Army));
    game()->myMaster->createArmy(team, game()->myMaster->army);
}

void prepareWar(WarMode::Value mode) {
    prepareFight(FightType::CityWar, "0");
    game()->cityWarInfo = std::make_unique<CityWarAttribute>();
    game()->cityWarInfo->warMode = mode;
}

Ear boughtStamina;

// --- The requests by subject

const std::vector<Exchange> playerExchanges = {
    {.path = "api/charactor/get_names",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_getNameRam(); },
     .opens = Stage::RoleCreation,
     .isApplied = [] { return game()->randomNames.size() == 10; }},
    {.path = "api/charactor/init_charactor",
     .sends = R"({"name":"Zoë","picture":1,SENDER})",
     .send = [](RequestData* to) { to->send_chooseRoleOk("Zoë", 1); },
     .opens = Stage::Hub,
     .isApplied = [] { return game()->myMaster->name == "Zoë" && game()->myMaster->picture == 1; }},
    // No screen offers this request, and the server refuses it.
    {.path = "api/charactor/rename",
     .sends = R"({SENDER,"new_name":"Pelmix"})",
     .send = [](RequestData* to) { to->send_rename(); },
     .posts = "cmd_connecterrornotback"},
    {.path = "api/charactor/allot_nature",
     .sends = R"({SENDER,"nature_type":"3"})",
     .send = [](RequestData* to) { to->send_OneElementPointUp("3"); },
     .posts = "UPDATEUSERINFORMATION",
     .isApplied = [] { return game()->myMaster->nature[3] == 1 && game()->myMaster->natureRemain == 4; }},
    {.path = "api/charactor/reallot_nature",
     .sends = R"({SENDER,"natures":{"0":2,"1":0,"2":0,"3":0,"4":0,"5":1}})",
     .send = [](RequestData* to) { to->send_UserElement({2, 0, 0, 0, 0, 1}); },
     .posts = "UpDateElementMasteryLayer",
     .isApplied =
         [] { return game()->myMaster->nature[0] == 2 && game()->allItems.elementRefreshItem == 0; }},
    {.path = "api/charactor/buy_stamina",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_BuyStamina({&boughtStamina, &Ear::hear}); },
     .calls = &boughtStamina,
     .isApplied = [] { return game()->myMaster->stamina == Start::stamina + 30; }},
    {.path = "api/charactor/set_newbie_step",
     .sends = R"({"step":3,SENDER})",
     .send = [](RequestData* to) { to->send_NewBieStep(3); },
     .posts = "cmd_endfight"},  // This request also reports the end of a tutorial battle.
    {.path = "api/charactor/turn_guide_flags",
     .sends = R"({"flag":"city",SENDER})",
     .send =
         [](RequestData* to) {
             game()->guideEndBlocked = true;
             game()->guideFlagName = "city";
             to->send_NewBieEndFlag("city");
         },
     .posts = "newbiesetmaincity",
     .isApplied = [] { return game()->guideFlagName.empty(); }},
};

const std::vector<Exchange> cardExchanges = {
    {.path = "api/card/summon",
     .sends = R"({SENDER,"card_id":"5_card"})",
     .send = [](RequestData* to) { to->send_callCard("5_card"); },
     .posts = "UpDateCardCallback",
     .isApplied = [] { return card("5_card").num == 1 && game()->myMaster->coin == Start::gold - 800; }},
    {.path = "api/card/upgrade",
     .sends = R"({SENDER,"card_id":"1_card","lv_num":1})",
     .send = [](RequestData* to) { to->send_carflevelup("1_card", 1); },
     .posts = "UpDateCardCall",
     .isApplied = [] { return card("1_card").lv == 4 && card("1_card").num == 3; }},
    {.path = "api/card/dismiss",
     .sends = R"({SENDER,"dismiss_type":"keep_one","card_id":"1_card"})",
     .send = [](RequestData* to) { to->send_descompeCard("keep_one", "1_card"); },
     .posts = "UpDateCardCall",
     .isApplied = [] { return card("1_card").num == 1; }},
    {.path = "api/card/set_team",
     .sends = R"({SENDER,TEAM,"team_index":1,"buff_city":""})",
     .send = [](RequestData* to) { to->send_newArmflag(1, "", team); },
     .posts = "UpdatanewArmFlag",
     .isApplied =
         [] {
             return game()->myMaster->army == game()->myMaster->teams[1] &&
                    game()->myMaster->army->cards.size() == 2;
         }},
    {.path = "api/card/off_new",
     .sends = R"({SENDER,"card_id":"2_card"})",
     .send = [](RequestData* to) { to->send_checkCardNew("2_card"); },
     .posts = "Updatecardnew",
     .isApplied = [] { return !card("2_card").is_new; }},
    {.path = "api/gacha/gacha",
     .sends = R"({SENDER,"gacha_type":"diamond"})",
     .send = [](RequestData* to) { to->send_DrawCards("diamond"); },
     .posts = "UpdataDrawCards",
     .isApplied =
         [] {
             return game()->gachaCards.size() == 3 && game()->allItems.gachaDiamondItem == Start::packs - 1;
         }},
    {.path = "api/gacha/buy_gacha_item",
     .sends = R"({SENDER,"gacha_type":"coin"})",
     .send = [](RequestData* to) { to->send_DrawCardsBag("coin"); },
     .posts = "UpdataDrawCardsitems",
     .isApplied = [] { return game()->allItems.gachaCoinItem == Start::packs + 1; }},
};

const std::vector<Exchange> battleExchanges = {
    {.path = "api/dungeon/start",
     .sends = R"({SENDER,"dungeon_type":"conquer","city_id":"1",FIGHT})",
     .send =
         [](RequestData* to) {
             prepareFight(FightType::Conquest, "1");
             to->send_fightStart(0, "0");
         },
     .posts = "cmd_startfight",
     .isApplied = [] { return enemies() == 3 && game()->myMaster->stamina == Start::stamina - 6; }},
    {.path = "api/dungeon/start",
     .sends = R"({SENDER,"dungeon_type":"replay","floor":"4","city_id":"0",FIGHT})",
     .send =
         [](RequestData* to) {
             prepareFight(FightType::Replay, "0", "4");
             to->send_fightStart(0, "0");
         },
     .posts = "cmd_startfight",
     .isApplied = [] { return enemies() == 2; }},
    {.path = "api/dungeon/start",
     .sends = R"({SENDER,"dungeon_type":"challenge","floor":"1","room":"1","city_id":"0",FIGHT})",
     .send =
         [](RequestData* to) {
             prepareFight(FightType::ChallengeRoom, "0", "1", "1");
             to->send_fightStart(0, "0");
         },
     .posts = "cmd_startfight",
     .isApplied = [] { return enemies() == 4; }},
    {.path = "api/dungeon/end",
     .sends = R"({SENDER,"dungeon_type":"conquer","win":true,"city_id":"1"})",
     .send =
         [](RequestData* to) {
             prepareFight(FightType::Conquest, "1");
             constexpr bool isWon = true, hasGivenUp = false;
             game()->isFightWin = isWon;
             to->send_fightEnd(isWon, hasGivenUp);
         },
     .posts = "cmd_endfight",
     .isApplied = [] { return game()->fightRewardItems.size() == 3 && city("1").curConquer == 2; }},
    {.path = "api/dungeon/end",
     .sends = R"({SENDER,"dungeon_type":"replay","win":false,"city_id":"0"})",
     .send =
         [](RequestData* to) {
             prepareFight(FightType::Replay, "0");
             constexpr bool isWon = false, hasGivenUp = true;
             game()->isFightWin = isWon;
             to->send_fightEnd(isWon, hasGivenUp);
         },
     .posts = "cmd_endfight",
     .isApplied =
         [] { return game()->fightRewardItems.empty() && game()->myMaster->exp == Start::experience + 2; }},
    {.path = "api/dungeon/end",
     .sends = R"({SENDER,"dungeon_type":"challenge","win":true,"get_ext_award":true,"city_id":"0"})",
     .send =
         [](RequestData* to) {
             prepareFight(FightType::ChallengeRoom, "0");
             constexpr bool isWon = true, hasGivenUp = false;
             game()->isFightWin = isWon;
             GuankaManager::getInstance()->createGuanka("1_1_1");  // its bonus condition is met at the start
             to->send_fightEnd(isWon, hasGivenUp);
         },
     .posts = "cmd_endfight",
     .isApplied = [] { return city("0").challenges.at("1").rooms.at("1").score == 2; }},
};

const std::vector<Exchange> challengeExchanges = {
    {.path = "api/dungeon/refresh_challenge_floor",
     .sends = R"({"city_id":"0",SENDER})",
     .send = [](RequestData* to) { to->send_RefreshCity("0"); },
     .opens = Stage::Challenge,
     .isApplied = [] { return city("0").challenges.at("1").status == ChallengeStatus::Open; }},
    {.path = "api/dungeon/unlock_challenge_floor",
     .sends = R"({SENDER,"city_id":"0","floor":"2","consume_type":"coin"})",
     .send = [](RequestData* to) { to->send_unlockCustom("0", "2", "coin"); },
     .posts = "cmd_customunlock",
     .isApplied = [] { return city("0").challenges.at("2").remainAwardCnt == 3; }},
    {.path = "api/dungeon/show_challenge_floor_award",
     .sends = R"({SENDER,"city_id":"0","floor":"1"})",
     .send = [](RequestData* to) { to->send_showChallengeAward("0", "1"); },
     .posts = "cmd_showchallengebox",
     .isApplied =
         [] { return game()->challengeBoxAward.size() == 4 && game()->challengeBoxExtAward.empty(); }},
    {.path = "api/dungeon/refresh_challenge_room",
     .sends = R"({SENDER,"city_id":"0","floor":"1","room":"3"})",
     .send = [](RequestData* to) { to->send_refreshChallengeRoom("0", "1", "3"); },
     .posts = "cmd_challenge_room",
     .isApplied = [] { return city("0").challenges.at("1").rooms.at("3").status == ChallengeStatus::Open; }},
    {.path = "api/dungeon/get_challenge_floor_award",
     .sends = R"({SENDER,"city_id":"0","floor":"1"})",
     .send = [](RequestData* to) { to->send_openChallengeBox("0", "1"); },
     .posts = "cmd_open_challenge_box",
     .isApplied =
         [] {
             return game()->openedBoxItems.size() == 4 && game()->myMaster->diamond == Start::diamonds + 10;
         }},
};

const std::vector<Exchange> cityExchanges = {
    {.path = "api/city/open_city",
     .sends = R"({SENDER,"city_id":"2"})",
     .send = [](RequestData* to) { to->send_WillConquerCityName("2"); },
     .opens = Stage::ConquestMap,
     .isApplied =
         [] {
             return city("2").status == CityStatus::BeingConquered && city("3").status == CityStatus::Closed;
         }},
    {.path = "api/city/set_capital",
     .sends = R"({"city_id":"0",SENDER})",
     .send = [](RequestData* to) { to->send_SetMainCity("0"); },
     .posts = "CitySetMainCity",
     .isApplied = [] { return game()->capitalCity == "0" && game()->capitalAwardPending; }},
    {.path = "api/city/get_city_award",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_getMainCityAward(); },
     .posts = "cmd_miancityaward",
     .isApplied = [] { return game()->loginAwards.size() == 1 && game()->loginAwards[0].type == "city"; }},
};

const std::vector<Exchange> arenaExchanges = {
    {.path = "api/arena/check_arena",
     .sends = R"({SENDER,"kind":"pve"})",
     .send = [](RequestData* to) { to->send_checkArena("pve"); },
     .opens = Stage::ArenaDraft,
     .isApplied = [] { return game()->arenaStep == 1 && game()->arenaCardPool.size() == 4; }},
    {.path = "api/arena/check_arena",
     .sends = R"({SENDER,"kind":"pvp"})",
     .send = [](RequestData* to) { to->send_checkArena("pvp"); },
     .opens = Stage::ArenaTicket,
     .isApplied = [] { return game()->arenaStep == 0 && game()->arenaCardPool.empty(); }},
    {.path = "api/arena/new_arena",
     .sends = R"({SENDER,"kind":"pvp"})",
     .send =
         [](RequestData* to) {
             game()->arenaStep = 0;
             to->send_newArena("pvp");
         },
     .opens = Stage::ArenaDraft,
     .isApplied = [] { return game()->arenaStep == 1 && game()->arenaCardPool[3].size() == 3; }},
    {.path = "api/arena/select_card",
     .sends = R"({SENDER,"kind":"pve","step":1,"card_id":"5_card"})",
     .send =
         [](RequestData* to) {
             game()->arenaStep = 1;
             to->send_selectCard(1, "5_card", "pve");
         },
     .posts = "cmd_pvparenarefushcard",
     .isApplied = [] { return game()->arenaStep == 2; }},
    {.path = "api/arena/cancel_arena",
     .sends = R"({SENDER,"kind":"pve"})",
     .send = [](RequestData* to) { to->send_cancleArena("pve"); },
     .posts = "cmd_pvparenagetaware",
     .isApplied = [] { return game()->arenaStep == 6; }},
    {.path = "api/arena/get_award",
     .sends = R"({SENDER,"kind":"pve"})",
     .send = [](RequestData* to) { to->send_ArenaAware("pve"); },
     .posts = "cmd_updateuserinfo",
     .isApplied =
         [] { return game()->recommendCardPrice == 60 && game()->loginAwards.at(0).award.size() == 4; }},
    {.path = "api/arena/view_award",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_viewArenaAware(); },
     .posts = "cmd_updateuserinfo"},
    {.path = "api/arena/start_fight",
     .sends = R"({SENDER,"new_team":["2_card","1_card","5_card","3_card"],"team_index":"0"})",
     .send = [](RequestData* to) { to->send_ArenaFightStart({"2_card", "1_card", "5_card", "3_card"}, "0"); },
     .posts = "cmd_startfight",
     .isApplied = [] { return enemies() == 2 && game()->arenaFightReady; }},
    {.path = "api/arena/end_fight",
     .sends = R"({SENDER,"win":true})",
     .send =
         [](RequestData* to) {
             game()->expBefore = Start::experience;
             constexpr bool isWon = true;
             to->send_ArenaFightEnd(isWon);
         },
     .posts = "cmd_endfight",
     // Despite its name, `expGained` is the new total.
     .isApplied = [] { return game()->expGained == Start::experience + 10; }},
    {.path = "api/arena/set_team",
     .sends = R"({SENDER,"new_team":["3_card","1_card","5_card","2_card"],"kind":"pvp","team_index":"0"})",
     .send =
         [](RequestData* to) { to->send_ArenaSetArm({"3_card", "1_card", "5_card", "2_card"}, "0", "pvp"); },
     .posts = "cmd_arenateamsaved"},
    {.path = "api/arena/set_team",
     .sends = R"({SENDER,"new_team":["3_card","1_card","5_card","2_card"],"kind":"pvp","team_index":"0"})",
     .send =
         [](RequestData* to) {
             to->send_ArenaSetPvpArm({"3_card", "1_card", "5_card", "2_card"}, "0", "pvp");
         },
     .posts = "cmd_arenapvpback",
     .isApplied = [] { return game()->arenaFightReady; }},
    {.path = "api/arena/buy_discount_cards",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_ArenaGetDiscountCards(); },
     .posts = "oftergetdiscount",
     .isApplied = [] { return card("8_card").num == 1; }},
};

const std::vector<Exchange> ladderExchanges = {
    {.path = "api/pvp/info",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_checkPvp(); },
     .opens = Stage::TeamFormation,
     .isApplied = [] { return game()->ladderGrade == 15 && game()->ladderShadeStar == 3; }},
    {.path = "api/pvp/top",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_checkPvpRank(); },
     .posts = "cmd_rankshow",
     .isApplied = [] { return game()->selfRank == 1; }},
    {.path = "api/pvp/start_botladder",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_GetPVPAIPlayer(); },
     .posts = "cmd_pvpreadytofight",
     .isApplied = [] { return enemies() == 4 && !game()->enemyMaster->name.empty(); }},
    {.path = "api/pvp/end_ladder",
     .sends = R"({SENDER,"get_city_jeton":9,"win":true,"is_bot":true})",
     .send =
         [](RequestData* to) {
             constexpr int tokens = 9;
             constexpr bool isAgainstComputer = true, isWon = true;
             game()->ladderFightWon = isWon;
             to->send_PvpEnd(tokens, isAgainstComputer, isWon);
         },
     .posts = "cmd_fightWinLayer",
     .isApplied =
         [] {
             return game()->ladderNewLightStar == 1 && game()->ladderCityJeton == 4 &&
                    !game()->ladderAwardName.empty();
         }},
};

const std::vector<Exchange> warExchanges = {
    {.path = "api/invade/info",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_CityWarInfo(); },
     .opens = Stage::CityWar,
     .isApplied = [] { return game()->cityWarInfo->cup == 100 && game()->cityWarInfo->refreshCoin == 250; }},
    {.path = "api/invade/find_opponent",
     .sends = "{SENDER}",
     .send =
         [](RequestData* to) {
             game()->cityWarSearchDone = true;
             to->send_SearchOppentInfo();
         },
     .posts = "citywarserachoppent",
     .isApplied = [] { return game()->cityWarInfo->opponent.winJeton == 30; }},
    {.path = "api/invade/history",
     .sends = "{SENDER}",
     .send =
         [](RequestData* to) {
             prepareWar(WarMode::Attack);
             to->send_DefendLogInfo();
         },
     .posts = "cityWardefendhistorylog",
     .isApplied = [] { return game()->cityWarInfo->defenceLog.at(0).name == "Cobb"; }},
    {.path = "api/invade/set_watch_team",
     .sends = R"({SENDER,"team_index":"0",TEAM})",
     .send = [](RequestData* to) { to->send_CityWarNewTeam(team, "0"); },
     .posts = "citywarnewteamchange"},
    {.path = "api/invade/start_invade",
     .sends = "{FIGHT,SENDER}",
     .send =
         [](RequestData* to) {
             prepareWar(WarMode::Attack);
             to->send_CityWarFightStart(0, "0", -1);
         },
     .posts = "cmd_startfight",
     .isApplied = [] { return enemies() == 1; }},
    {.path = "api/invade/start_defense",
     .sends = R"({FIGHT,"history_index":0,SENDER})",
     .send =
         [](RequestData* to) {
             prepareWar(WarMode::FightBack);
             to->send_CityWarFightStart(0, "0", 0);
         },
     .posts = "cmd_startfight",
     .isApplied = [] { return enemies() == 1 && game()->enemyMaster->teamIndexLv == 1; }},
    {.path = "api/invade/end_invade",
     .sends = R"({"win":true,SENDER})",
     .send =
         [](RequestData* to) {
             prepareWar(WarMode::Attack);
             game()->cityWarInfo->fightWon = true;
             to->send_CityWarFightEnd();
         },
     .posts = "cmd_endfight",
     .isApplied =
         [] {
             return game()->cityWarInfo->invadeJeton == Start::warTokens + 30 &&
                    game()->fightRewardItems.size() == 3;
         }},
    {.path = "api/invade/end_defense",
     .sends = R"({"win":false,SENDER})",
     .send =
         [](RequestData* to) {
             prepareWar(WarMode::FightBack);
             to->send_CityWarFightEnd();
         },
     .posts = "cmd_endfight",
     .isApplied = [] { return game()->myMaster->exp == Start::experience + 4; }},
};

const std::vector<Exchange> taskExchanges = {
    {.path = "api/task/info",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_taskInfo(); },
     .opens = Stage::Tasks,
     .isApplied = [] { return !game()->taskList.empty() && game()->dailyTaskList.size() == 3; }},
    {.path = "api/task/get_award",
     .sends = R"({SENDER,"task_id":"Alv"})",
     .send = [](RequestData* to) { to->send_getTaskReward("Alv"); },
     .posts = "cmd_taskgetrewardback",
     .isApplied = [] { return game()->myMaster->heroSoul == Start::souls + 60; }},
    {.path = "api/task/refresh_daily_task",
     .sends = R"({SENDER,"daily_task_index":1})",
     .send = [](RequestData* to) { to->send_taskRefush(1); },
     .posts = "cmd_taskrefushback",
     .isApplied = [] { return !game()->dailyTaskList[1]->canRefresh; }},
};

const std::vector<Exchange> shopExchanges = {
    {.path = "api/shop/show_shop",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_getStoreConfig(); },
     .opens = Stage::Store,
     .isApplied =
         [] { return game()->rechargeGoods[0].firstChargeDiamond == 60 && !game()->valuePackages.empty(); }},
    {.path = "api/shop/shopping",
     .sends = R"({"shop_type":"item","index":"7","payway":"","orderid":"",SENDER})",
     .send = [](RequestData* to) { to->send_storeShopping("item", "7", "", ""); },
     .posts = "cmd_ShopScessee",
     .isApplied =
         [] {
             return game()->cardPackages[2].nowDailyLimitCnt == 4 &&
                    game()->myMaster->diamond == Start::diamonds - 60;
         }},
    {.path = "api/shop/shopping",
     .sends = R"({"shop_type":"diamond","index":"1","payway":"test","orderid":"order 1",SENDER})",
     .send = [](RequestData* to) { to->send_storeShopping("diamond", "1", "test", "order 1"); },
     .posts = "cmd_ShopScessee",
     .isApplied =
         [] { return !game()->firstChargeAward && game()->rechargeGoods[0].firstChargeDiamond == 0; }},
    {.path = "api/shop/reputation_shopping",
     .sends = R"({"city_id":"0","index":"1",SENDER})",
     .send = [](RequestData* to) { to->send_reputation_shopping("0", "1"); },
     .posts = "CityReputationShopBuySomething",
     .isApplied = [] { return city("0").jeton == Start::cityTokens - 20 && card("29_card").num == 1; }},
    {.path = "api/shop/invade_shopping",
     .sends = R"({"index":"3",SENDER})",
     .send = [](RequestData* to) { to->send_invade_shopping("3"); },
     .posts = "CityInvadeShoppingBuySomething",
     .isApplied = [] { return game()->allItems.gachaCoinItem == Start::packs + 1; }},
};

const std::vector<Exchange> eventExchanges = {
    {.path = "api/activity/get_sign_award",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_signDailyGetOne(); },
     .posts = "cmd_get_sign_daily",
     .isApplied = [] { return game()->myMaster->coin == Start::gold + 500; }},
    {.path = "api/activity/get_launchgift",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_getLaunchgift(); },
     .posts = "cmd_lauchgift",
     .isApplied =
         [] { return game()->newServerGift.hasGot && game()->allItems.gachaCoinItem == Start::packs + 2; }},
    {.path = "api/activity/get_gachaward",
     .sends = R"({"step":0,SENDER})",
     .send = [](RequestData* to) { to->send_getGachaReward(0); },
     .posts = "cmd_GetGachaReward",
     .isApplied =
         [] { return game()->gachaRewards.at(0).hasGot && game()->gachaRewardItems.at(0).count == 300; }},
    {.path = "api/activity/open_timing_box",
     .sends = R"({SENDER,"box_index":1})",
     .send = [](RequestData* to) { to->send_openTimeBox(1); },
     .posts = "cmd_opentimebox",
     .isApplied =
         [] {
             return game()->openedBoxItems.at(0).count == 200 &&
                    game()->chestList[1].status == ChestStatus::Empty;
         }},
    {.path = "api/activity/start_ladder_timing",
     .sends = R"({SENDER,"box_index":2})",
     .send = [](RequestData* to) { to->send_startTimeBox(2); },
     .posts = "cmd_starttimebox",
     .isApplied = [] { return game()->chestList.at(2).status == ChestStatus::Counting; }},
    {.path = "api/activity/unlock_ladder_box",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_unlockTimeBox(); },
     .posts = "cmd_unlocktimebox",
     .isApplied = [] { return game()->chestList.at(3).status == ChestStatus::Empty; }},
};

const std::vector<Exchange> mailExchanges = {
    {.path = "api/mail/info",
     .sends = "{SENDER}",
     .send = [](RequestData* to) { to->send_queryMailList(); },
     .posts = "mail_list",
     .isApplied = [] { return game()->mailList.size() == 2 && game()->mailList[0].title == "New"; }},
    {.path = "api/mail/read",
     .sends = R"({SENDER,"mail_index":"0"})",
     .send = [](RequestData* to) { to->send_readMail(0); },
     .posts = "cmd_updateuserinfo",
     // No screen waits for this reply, so it must not call back the sender of the previous request.
     .isApplied = [] { return RequestData::getInstance()->getcurrentIF() == RequestKind::None; }},
    {.path = "api/mail/get_mail_award",
     .sends = R"({SENDER,"mail_index":0})",
     .send = [](RequestData* to) { to->send_getMail(0); },
     .posts = "mail_get",
     .isApplied = [] { return game()->myMaster->diamond == Start::diamonds + 50; }},
};

}  // namespace

std::vector<Exchange> allExchanges() {
    std::vector<Exchange> all;
    for (const auto& subject :
         {playerExchanges, cardExchanges, battleExchanges, challengeExchanges, cityExchanges, arenaExchanges,
          ladderExchanges, warExchanges, taskExchanges, shopExchanges, eventExchanges, mailExchanges})
        all.insert(all.end(), subject.begin(), subject.end());
    return all;
}
