#include <functional>
#include <set>
#include <variant>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestKinds.h"
#include "Relay.h"
#include "RequestCases.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "SystemManager.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/net/Http.h"
#include "engine/ui/RichText.h"
#include "engine/ui/ScrollView.h"

namespace {

// A request of the game and what happens after its reply.
struct Exchange {
    const char* path;
    const char* text;  // what the server receives, with "U" in place of "uid" and "timestamp"
    std::function<void(RequestData*)> send;
    // What the reply causes: a message, the next screen or a callback.
    std::variant<const char*, enum_LyaerStage, Ear*> outcome;
    std::function<bool(CGameData*)> isTaken = [](CGameData*) { return true; };
};

CGameData* game() {
    return CGameData::getInstance();
}

CardSprite* card(const std::string& id) {
    for (CardSprite* own : game()->myMaster->cards) {
        if (own->id == id) return own;
    }
    return nullptr;
}

const CurentCityData& city(const std::string& id) {
    return *game()->getTargetIndexCurentCityData(id);
}

const std::vector<std::string> four{"1_card", "2_card", "", ""};

void prepareFight(int type, const char* cityId, const char* floor = "", const char* room = "") {
    game()->fightType = type;
    game()->currentCityId = cityId;
    game()->challengeFloor = floor;
    game()->challengeRoom = room;
    game()->myMaster->setArmy(owned(new Army));
    game()->myMaster->createArmy(four, game()->myMaster->army);
}

void prepareWar(int mode) {
    prepareFight(FightType::CityWar, "0");
    game()->cityWarInfo = std::make_unique<CityWarAttribute>();
    game()->cityWarInfo->warMode = mode;
}

size_t enemies(CGameData* state) {
    return state->enemyMaster->army->cards.size();
}

Ear boughtStamina;

#define TEAM "\"new_team\":[\"1_card\",\"2_card\",\"\",\"\"]"
#define FIGHT "\"team_index\":0,\"buff_city\":\"0\"," TEAM
using Requests = RequestData*;
using Game = CGameData*;

const std::vector<Exchange> exchanges = {
    // The player
    {"api/charactor/get_names", "{U}", [](Requests to) { to->send_getNameRam(); }, Stage::RoleCreation,
     [](Game now) { return now->randomNames.size() == 10; }},
    {"api/charactor/init_charactor", R"({"name":"Zoë","picture":1,U})",
     [](Requests to) { to->send_chooseRoleOk("Zoë", 1); }, Stage::Hub,
     [](Game now) { return now->myMaster->name == "Zoë" && now->myMaster->picture == 1; }},
    {"api/charactor/rename", R"({U,"new_name":"Pelmix"})", [](Requests to) { to->send_rename(); },
     "cmd_connecterrornotback"},
    {"api/charactor/allot_nature", R"({U,"nature_type":"3"})",
     [](Requests to) { to->send_OneElementPointUp("3"); }, "UPDATEUSERINFORMATION",
     [](Game now) { return now->myMaster->nature[3] == 1 && now->myMaster->natureRemain == 4; }},
    {"api/charactor/reallot_nature", R"({U,"natures":{"0":2,"1":0,"2":0,"3":0,"4":0,"5":1}})",
     [](Requests to) { to->send_UserElement({2, 0, 0, 0, 0, 1}); }, "UpDateElementMasteryLayer",
     [](Game now) { return now->myMaster->nature[0] == 2 && now->allItems.elementRefreshItem == 0; }},
    {"api/charactor/buy_stamina", "{U}",
     [](Requests to) { to->send_BuyStamina({&boughtStamina, &Ear::hear}); }, &boughtStamina,
     [](Game now) { return now->myMaster->stamina == 128; }},
    {"api/charactor/set_newbie_step", R"({"step":3,U})", [](Requests to) { to->send_NewBieStep(3); },
     "cmd_endfight"},
    {"api/charactor/turn_guide_flags", R"({"flag":"city",U})",
     [](Requests to) {
         game()->guideEndBlocked = true;
         game()->guideFlagName = "city";
         to->send_NewBieEndFlag("city");
     },
     "newbiesetmaincity", [](Game now) { return now->guideFlagName.empty(); }},

    // Cards
    {"api/card/summon", R"({U,"card_id":"5_card"})", [](Requests to) { to->send_callCard("5_card"); },
     "UpDateCardCallback", [](Game now) { return card("5_card")->num == 1 && now->myMaster->coin == 49200; }},
    {"api/card/upgrade", R"({U,"card_id":"1_card","lv_num":1})",
     [](Requests to) { to->send_carflevelup("1_card", 1); }, "UpDateCardCall",
     [](Game) { return card("1_card")->lv == 4 && card("1_card")->num == 3; }},
    {"api/card/dismiss", R"({U,"dismiss_type":"keep_one","card_id":"1_card"})",
     [](Requests to) { to->send_descompeCard("keep_one", "1_card"); }, "UpDateCardCall",
     [](Game) { return card("1_card")->num == 1; }},
    {"api/card/set_team", "{U," TEAM R"(,"team_index":1,"buff_city":""})",
     [](Requests to) { to->send_newArmflag(1, "", four); }, "UpdatanewArmFlag",
     [](Game now) {
         return now->myMaster->army == now->myMaster->teams[1] && now->myMaster->army->cards.size() == 2;
     }},
    {"api/card/off_new", R"({U,"card_id":"2_card"})", [](Requests to) { to->send_checkCardNew("2_card"); },
     "Updatecardnew", [](Game) { return !card("2_card")->is_new; }},
    {"api/gacha/gacha", R"({U,"gacha_type":"diamond"})", [](Requests to) { to->send_DrawCards("diamond"); },
     "UpdataDrawCards",
     [](Game now) { return now->gachaCards.size() == 3 && now->allItems.gachaDiamondItem == 1; }},
    {"api/gacha/buy_gacha_item", R"({U,"gacha_type":"coin"})",
     [](Requests to) { to->send_DrawCardsBag("coin"); }, "UpdataDrawCardsitems",
     [](Game now) { return now->allItems.gachaCoinItem == 3; }},

    // Battles against the computer
    {"api/dungeon/start", R"({U,"dungeon_type":"conquer","city_id":"1",)" FIGHT "}",
     [](Requests to) {
         prepareFight(FightType::Conquest, "1");
         to->send_fightStart(0, "0");
     },
     "cmd_startfight", [](Game now) { return enemies(now) == 3 && now->myMaster->stamina == 92; }},
    {"api/dungeon/start", R"({U,"dungeon_type":"replay","floor":"4","city_id":"0",)" FIGHT "}",
     [](Requests to) {
         prepareFight(FightType::Replay, "0", "4");
         to->send_fightStart(0, "0");
     },
     "cmd_startfight", [](Game now) { return enemies(now) == 2; }},
    {"api/dungeon/start", R"({U,"dungeon_type":"challenge","floor":"1","room":"1","city_id":"0",)" FIGHT "}",
     [](Requests to) {
         prepareFight(FightType::ChallengeRoom, "0", "1", "1");
         to->send_fightStart(0, "0");
     },
     "cmd_startfight", [](Game now) { return enemies(now) == 4; }},
    {"api/dungeon/end", R"({U,"dungeon_type":"conquer","win":true,"city_id":"1"})",
     [](Requests to) {
         prepareFight(FightType::Conquest, "1");
         game()->isFightWin = true;
         to->send_fightEnd(true, false);
     },
     "cmd_endfight", [](Game now) { return now->fightRewardItems.size() == 3 && city("1").curConquer == 2; }},
    {"api/dungeon/end", R"({U,"dungeon_type":"replay","win":false,"city_id":"0"})",
     [](Requests to) {
         prepareFight(FightType::Replay, "0");
         game()->isFightWin = false;
         to->send_fightEnd(false, true);
     },
     "cmd_endfight", [](Game now) { return now->fightRewardItems.empty() && now->myMaster->exp == 1674; }},
    {"api/dungeon/end", R"({U,"dungeon_type":"challenge","win":true,"get_ext_award":true,"city_id":"0"})",
     [](Requests to) {
         prepareFight(FightType::ChallengeRoom, "0");
         game()->isFightWin = true;
         GuankaManager::getInstance()->createGuanka("1_1_1");
         to->send_fightEnd(true, false);
     },
     "cmd_endfight", [](Game) { return city("0").challenges.at("1").rooms.at("1").score == 2; }},

    // Challenge floors
    {"api/dungeon/refresh_challenge_floor", R"({"city_id":"0",U})",
     [](Requests to) { to->send_RefreshCity("0"); }, Stage::Challenge,
     [](Game) { return city("0").challenges.at("1").status == 1; }},
    {"api/dungeon/unlock_challenge_floor", R"({U,"city_id":"0","floor":"2","consume_type":"coin"})",
     [](Requests to) { to->send_unlockCustom("0", "2", "coin"); }, "cmd_customunlock",
     [](Game) { return city("0").challenges.at("2").remainAwardCnt == 3; }},
    {"api/dungeon/show_challenge_floor_award", R"({U,"city_id":"0","floor":"1"})",
     [](Requests to) { to->send_showChallengeAward("0", "1"); }, "cmd_showchallengebox",
     [](Game now) { return now->challengeBoxAward.size() == 4 && now->challengeBoxExtAward.empty(); }},
    {"api/dungeon/refresh_challenge_room", R"({U,"city_id":"0","floor":"1","room":"3"})",
     [](Requests to) { to->send_refreshChallengeRoom("0", "1", "3"); }, "cmd_challenge_room",
     [](Game) { return city("0").challenges.at("1").rooms.at("3").status == 1; }},
    {"api/dungeon/get_challenge_floor_award", R"({U,"city_id":"0","floor":"1"})",
     [](Requests to) { to->send_openChallengeBox("0", "1"); }, "cmd_open_challenge_box",
     [](Game now) { return now->openedBoxItems.size() == 4 && now->myMaster->diamond == 5010; }},

    // Cities
    {"api/city/open_city", R"({U,"city_id":"2"})", [](Requests to) { to->send_WillConquerCityName("2"); },
     Stage::ConquestMap, [](Game) { return city("2").status == 1 && city("3").status == 0; }},
    {"api/city/set_capital", R"({"city_id":"0",U})", [](Requests to) { to->send_SetMainCity("0"); },
     "CitySetMainCity", [](Game now) { return now->capitalCity == "0" && now->capitalAwardPending; }},
    {"api/city/get_city_award", "{U}", [](Requests to) { to->send_getMainCityAward(); }, "cmd_miancityaward",
     [](Game now) { return now->loginAwards.size() == 1 && now->loginAwards[0].type == "city"; }},

    // Arena
    {"api/arena/check_arena", R"({U,"kind":"pve"})", [](Requests to) { to->send_checkArena("pve"); },
     Stage::ArenaDraft, [](Game now) { return now->arenaStep == 1 && now->arenaCardPool.size() == 4; }},
    {"api/arena/check_arena", R"({U,"kind":"pvp"})", [](Requests to) { to->send_checkArena("pvp"); },
     Stage::ArenaTicket, [](Game now) { return now->arenaStep == 0 && now->arenaCardPool.empty(); }},
    {"api/arena/new_arena", R"({U,"kind":"pvp"})",
     [](Requests to) {
         game()->arenaStep = 0;
         to->send_newArena("pvp");
     },
     Stage::ArenaDraft, [](Game now) { return now->arenaStep == 1 && now->arenaCardPool[3].size() == 3; }},
    {"api/arena/select_card", R"({U,"kind":"pve","step":1,"card_id":"5_card"})",
     [](Requests to) {
         game()->arenaStep = 1;
         to->send_selectCard(1, "5_card", "pve");
     },
     "cmd_pvparenarefushcard", [](Game now) { return now->arenaStep == 2; }},
    {"api/arena/cancel_arena", R"({U,"kind":"pve"})", [](Requests to) { to->send_cancleArena("pve"); },
     "cmd_pvparenagetaware", [](Game now) { return now->arenaStep == 6; }},
    {"api/arena/get_award", R"({U,"kind":"pve"})", [](Requests to) { to->send_ArenaAware("pve"); },
     "cmd_updateuserinfo",
     [](Game now) { return now->recommendCardPrice == 60 && now->loginAwards.at(0).award.size() == 4; }},
    {"api/arena/view_award", "{U}", [](Requests to) { to->send_viewArenaAware(); }, "cmd_updateuserinfo"},
    {"api/arena/start_fight", R"({U,"new_team":["2_card","1_card","5_card","3_card"],"team_index":"0"})",
     [](Requests to) { to->send_ArenaFightStart({"2_card", "1_card", "5_card", "3_card"}, "0"); },
     "cmd_startfight", [](Game now) { return enemies(now) == 2 && now->arenaFightReady; }},
    {"api/arena/end_fight", R"({U,"win":true})",
     [](Requests to) {
         game()->expBefore = 1672;
         to->send_ArenaFightEnd(true);
     },
     "cmd_endfight", [](Game now) { return now->expGained == 1682; }},
    {"api/arena/set_team",
     R"({U,"new_team":["3_card","1_card","5_card","2_card"],"kind":"pvp","team_index":"0"})",
     [](Requests to) { to->send_ArenaSetArm({"3_card", "1_card", "5_card", "2_card"}, "0", "pvp"); },
     "cmd_arenateamsaved"},
    {"api/arena/set_team",
     R"({U,"new_team":["3_card","1_card","5_card","2_card"],"kind":"pvp","team_index":"0"})",
     [](Requests to) { to->send_ArenaSetPvpArm({"3_card", "1_card", "5_card", "2_card"}, "0", "pvp"); },
     "cmd_arenapvpback", [](Game now) { return now->arenaFightReady; }},
    {"api/arena/buy_discount_cards", "{U}", [](Requests to) { to->send_ArenaGetDiscountCards(); },
     "oftergetdiscount", [](Game) { return card("8_card")->num == 1; }},

    // Ladder
    {"api/pvp/info", "{U}", [](Requests to) { to->send_checkPvp(); }, Stage::TeamFormation,
     [](Game now) { return now->ladderGrade == 15 && now->ladderShadeStar == 3; }},
    {"api/pvp/top", "{U}", [](Requests to) { to->send_checkPvpRank(); }, "cmd_rankshow",
     [](Game now) { return now->selfRank == 1; }},
    {"api/pvp/start_botladder", "{U}", [](Requests to) { to->send_GetPVPAIPlayer(); }, "cmd_pvpreadytofight",
     [](Game now) { return enemies(now) == 4 && !now->enemyMaster->name.empty(); }},
    {"api/pvp/end_ladder", R"({U,"get_city_jeton":9,"win":true,"is_bot":true})",
     [](Requests to) {
         game()->ladderFightWon = true;
         to->send_PvpEnd(9, true, true);
     },
     "cmd_fightWinLayer",
     [](Game now) {
         return now->ladderNewLightStar == 1 && now->ladderCityJeton == 4 && !now->ladderAwardName.empty();
     }},

    // City war
    {"api/invade/info", "{U}", [](Requests to) { to->send_CityWarInfo(); }, Stage::CityWar,
     [](Game now) { return now->cityWarInfo->cup == 100 && now->cityWarInfo->refreshCoin == 250; }},
    {"api/invade/find_opponent", "{U}",
     [](Requests to) {
         game()->cityWarSearchDone = true;
         to->send_SearchOppentInfo();
     },
     "citywarserachoppent", [](Game now) { return now->cityWarInfo->opponent.winJeton == 30; }},
    {"api/invade/history", "{U}",
     [](Requests to) {
         prepareWar(0);
         to->send_DefendLogInfo();
     },
     "cityWardefendhistorylog", [](Game now) { return now->cityWarInfo->defenceLog.at(0).name == "Cobb"; }},
    {"api/invade/set_watch_team", R"({U,"team_index":"0",)" TEAM "}",
     [](Requests to) { to->send_CityWarNewTeam(four, "0"); }, "citywarnewteamchange"},
    {"api/invade/start_invade", "{" FIGHT ",U}",
     [](Requests to) {
         prepareWar(0);
         to->send_CityWarFightStart(0, "0", -1);
     },
     "cmd_startfight", [](Game now) { return enemies(now) == 1; }},
    {"api/invade/start_defense", "{" FIGHT R"(,"history_index":0,U})",
     [](Requests to) {
         prepareWar(1);
         to->send_CityWarFightStart(0, "0", 0);
     },
     "cmd_startfight", [](Game now) { return enemies(now) == 1 && now->enemyMaster->teamIndexLv == 1; }},
    {"api/invade/end_invade", R"({"win":true,U})",
     [](Requests to) {
         prepareWar(0);
         game()->cityWarInfo->fightWon = true;
         to->send_CityWarFightEnd();
     },
     "cmd_endfight",
     [](Game now) { return now->cityWarInfo->invadeJeton == 530 && now->fightRewardItems.size() == 3; }},
    {"api/invade/end_defense", R"({"win":false,U})",
     [](Requests to) {
         prepareWar(1);
         to->send_CityWarFightEnd();
     },
     "cmd_endfight", [](Game now) { return now->myMaster->exp == 1676; }},

    // Tasks
    {"api/task/info", "{U}", [](Requests to) { to->send_taskInfo(); }, Stage::Tasks,
     [](Game now) { return !now->taskList.empty() && now->dailyTaskList.size() == 3; }},
    {"api/task/get_award", R"({U,"task_id":"Alv"})", [](Requests to) { to->send_getTaskReward("Alv"); },
     "cmd_taskgetrewardback", [](Game now) { return now->myMaster->heroSoul == 9060; }},
    {"api/task/refresh_daily_task", R"({U,"daily_task_index":1})",
     [](Requests to) { to->send_taskRefush(1); }, "cmd_taskrefushback",
     [](Game now) { return !now->dailyTaskList[1]->canRefresh; }},

    // Shops
    {"api/shop/show_shop", "{U}", [](Requests to) { to->send_getStoreConfig(); }, Stage::Store,
     [](Game now) { return now->rechargeGoods[0].firstChargeDiamond == 60 && !now->valuePackages.empty(); }},
    {"api/shop/shopping", R"({"shop_type":"item","index":"7","payway":"","orderid":"",U})",
     [](Requests to) { to->send_storeShopping("item", "7", "", ""); }, "cmd_ShopScessee",
     [](Game now) { return now->cardPackages[2].nowDailyLimitCnt == 4 && now->myMaster->diamond == 4940; }},
    {"api/shop/shopping", R"({"shop_type":"diamond","index":"1","payway":"test","orderid":"order 1",U})",
     [](Requests to) { to->send_storeShopping("diamond", "1", "test", "order 1"); }, "cmd_ShopScessee",
     [](Game now) { return !now->firstChargeAward && now->rechargeGoods[0].firstChargeDiamond == 0; }},
    {"api/shop/reputation_shopping", R"({"city_id":"0","index":"1",U})",
     [](Requests to) { to->send_reputation_shopping("0", "1"); }, "CityReputationShopBuySomething",
     [](Game) { return city("0").jeton == 380 && card("29_card")->num == 1; }},
    {"api/shop/invade_shopping", R"({"index":"3",U})", [](Requests to) { to->send_invade_shopping("3"); },
     "CityInvadeShoppingBuySomething", [](Game now) { return now->allItems.gachaCoinItem == 3; }},

    // Activities and chests
    {"api/activity/get_sign_award", "{U}", [](Requests to) { to->send_signDailyGetOne(); },
     "cmd_get_sign_daily", [](Game now) { return now->myMaster->coin == 50500; }},
    {"api/activity/get_launchgift", "{U}", [](Requests to) { to->send_getLaunchgift(); }, "cmd_lauchgift",
     [](Game now) { return now->newServerGift.hasGot && now->allItems.gachaCoinItem == 4; }},
    {"api/activity/get_gachaward", R"({"step":0,U})", [](Requests to) { to->send_getGachaReward(0); },
     "cmd_GetGachaReward",
     [](Game now) { return now->gachaRewards.at(0).hasGot && now->gachaRewardItems.at(0).count == 300; }},
    {"api/activity/open_timing_box", R"({U,"box_index":1})", [](Requests to) { to->send_openTimeBox(1); },
     "cmd_opentimebox",
     [](Game now) { return now->openedBoxItems.at(0).count == 200 && now->chestList[1].status == 1; }},
    {"api/activity/start_ladder_timing", R"({U,"box_index":2})",
     [](Requests to) { to->send_startTimeBox(2); }, "cmd_starttimebox",
     [](Game now) { return now->chestList.at(2).status == 3; }},
    {"api/activity/unlock_ladder_box", "{U}", [](Requests to) { to->send_unlockTimeBox(); },
     "cmd_unlocktimebox", [](Game now) { return now->chestList.at(3).status == 1; }},

    // Mail
    {"api/mail/info", "{U}", [](Requests to) { to->send_queryMailList(); }, "mail_list",
     [](Game now) { return now->mailList.size() == 2 && now->mailList[0].title == "New"; }},
    {"api/mail/read", R"({U,"mail_index":"0"})", [](Requests to) { to->send_readMail(0); },
     "cmd_updateuserinfo",
     // No screen waits for this reply, so it must not call back the sender of the previous request.
     [](Game) { return RequestData::getInstance()->getcurrentIF() == RequestKind::None; }},
    {"api/mail/get_mail_award", R"({U,"mail_index":0})", [](Requests to) { to->send_getMail(0); }, "mail_get",
     [](Game now) { return now->myMaster->diamond == 5050; }},
};

std::string without(std::string text, const std::string& part) {
    if (size_t at = text.find(part); at != text.npos) text.erase(at, part.size());
    return text;
}

// Returns the situation in which the server grants this request, or null if `requestCases` does not contain
// it.
const char* situationOf(const Exchange& exchange) {
    std::string members = without(without(without(exchange.text, "U,"), ",U"), "U");
    for (const RequestCase& known : requestCases) {
        if (known.path == std::string(exchange.path) && known.members == members) return known.situation;
    }
    return nullptr;
}

}  // namespace

TEST_F(SessionTest, TheLoginLoadsNoticesAndTables) {
    EXPECT_EQ(SystemManager::getInstance()->notices.size(), 2u);
    control("seen", "{}");
    requests->send_GetNotice();
    settle();
    EXPECT_EQ(
        control("seen", "{}"),
        R"([{"on":"notice","content":{"platform":"android","version":"1.0.11","channel":"","resource_version":"13","arena":"iOS_Asia"}}])");

    logIn();
    EXPECT_EQ(
        lastSeen(),
        R"({U,"last_update_time":0,"openid":"","token":"","platform":"lantern","client_version":"1.0.11","arena":"iOS_Asia"})");
    EXPECT_EQ(requests->loadingProgress, 100);
    EXPECT_EQ(game->allCityData.size(), 5u);
    EXPECT_FALSE(game->myMaster->uid.empty());
    EXPECT_EQ(ownedHere(), ownedThere());
}

// The server chooses one of the pack's layouts for the notice and sends its text.
TEST_F(SessionTest, TheNoticeScreenShowsTheServersText) {
    SceneManager::getInctanse()->RunScece(Stage::Notices);
    play(0.5f);
    for (const char* words : {"Welcome", "Today on the coast", "somebody has to light the lamps.", okButton})
        EXPECT_TRUE(isShown(words)) << words;

    EXPECT_TRUE(isShown(unreadNoticeSign)) << "The second notice is unread.";
    tap("What is in the packs");
    SceneManager::getInctanse()->RunScece(Stage::Notices);
    play(0.5f);
    EXPECT_FALSE(isShown(unreadNoticeSign));
}

TEST_F(SessionTest, ANoticeScrollsToTheEndOfItsText) {
    for (int lines : {1, 40}) {
        std::string notice = R"({"data":[)";
        for (int i = 0; i < lines; ++i) notice += R"({"content":"The lamps are lit.#"},)";
        notice.back() = ']';
        SystemManager::getInstance()->notices.front().content = notice + "}";
        SceneManager::getInctanse()->RunScece(Stage::Notices);
        play(0.5f);
        auto* view = dynamic_cast<ScrollView*>(shown("ScrollView_1"));
        ASSERT_TRUE(view);
        auto* text = dynamic_cast<RichText*>(view->getContainer()->getChildren().back());
        ASSERT_TRUE(text);
        for (int i = 0; i < 8; ++i) {
            drag({800, 250}, {800, 700});
            play(1);
        }
        const float top = text->getPositionY() + view->getContentOffset().y;
        const float bottom = top - text->getTextSize().height;
        const bool isShort = lines == 1;
        EXPECT_NEAR(isShort ? top - view->getViewSize().height : bottom, 0, 1);
    }
}

TEST_F(SessionTest, EveryRequestIsGrantedAndItsReplyRead) {
    std::set<int> sent{RequestKind::Login};
    for (const Exchange& exchange : exchanges) {
        SCOPED_TRACE(std::string(exchange.path) + " " + exchange.text);
        const char* situation = situationOf(exchange);
        ASSERT_TRUE(situation);
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.1f);
        logInAs({grownPlayer, situation});
        auto* message = std::get_if<const char*>(&exchange.outcome);
        Ear screen(message ? *message : "");
        control("seen", "{}");

        exchange.send(requests);
        sent.insert(requests->getcurrentIF());
        settle();
        EXPECT_EQ(lastSeen(), exchange.text);
        if (message) {
            EXPECT_EQ(screen.heard, 1);
        } else if (auto* stage = std::get_if<enum_LyaerStage>(&exchange.outcome)) {
            EXPECT_EQ(SceneManager::getInctanse()->m_curStage, *stage);
        } else {
            EXPECT_EQ(std::get<Ear*>(exchange.outcome)->heard, 1);
        }
        EXPECT_TRUE(exchange.isTaken(game));
        EXPECT_EQ(ownedHere(), ownedThere());
    }
    for (const RequestRow& row : requestRows())
        EXPECT_TRUE(sent.contains(row.kind)) << row.path << " is missing in `exchanges`";
}

// Each request is lost, cut, delayed and sent twice. The player taps "OK" until the reply arrives. Then game
// and server agree again: nothing was paid twice or lost, and no new login is needed.
TEST_F(SessionTest, ABadConnectionCostsThePlayerNothing) {
    Relay relay(ownServer.httpPort());
    int exchangeNumber = 0;
    for (const Exchange& exchange : exchanges) {
        if (std::string_view(exchange.path) == "api/charactor/turn_guide_flags")
            continue;  // no screen waits for its reply
        SCOPED_TRACE(std::string(exchange.path) + " " + exchange.text);
        NetworkManager::getInstance()->setUrlFirst();
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.1f);
        logInAs({grownPlayer, situationOf(exchange)});
        auto* message = std::get_if<const char*>(&exchange.outcome);
        Ear screen(message ? *message : "");

        NetworkManager::getInstance()->setServerAddress(format("http://127.0.0.1:%d/", relay.port()));
        std::vector<Relay::Fault> faults{Relay::LosesRequest, Relay::LosesReply, Relay::CutsReply};
        const bool isSlow = ++exchangeNumber % 8 == 0;  // a delay takes a second, so only some are delayed
        if (isSlow) faults.push_back(Relay::DelaysReply);
        faults.push_back(Relay::RepeatsRequest);
        const size_t failures = faults.size() - 1;
        relay.spoil(std::move(faults));
        if (isSlow) Http::setTimeoutForRead(1);
        exchange.send(requests);
        settle();
        size_t taps = 0;  // more than there are faults if the server itself takes more than a second
        for (; isShown(connectionLost) && taps < 20; ++taps) {
            tap(okButton);
            play(1);
        }
        Http::setTimeoutForRead(20);
        EXPECT_GE(taps, failures);
        EXPECT_TRUE(!message || screen.heard == 1);
        EXPECT_TRUE(requests->isLoaded);
        EXPECT_TRUE(exchange.isTaken(game));
        EXPECT_EQ(ownedHere(), ownedThere());
    }
}
