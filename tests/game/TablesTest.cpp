/*
 * Feeds tables and server replies to the parsers, mostly as short JSON texts with gaps and wrong
 * types, and checks the values that the game gets from them. Many getters read a table's text from
 * `data`, so a test sets the text first and then asks; cards must also be created with
 * `createAllCardData`. Further tests store tables, keys and skill slots and load them again. The
 * last test spoils the real tables at random and calls the readers on them.
 */
#include <sqlite3.h>

#include <fstream>
#include <sstream>

#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/RequestData.h"
#include "Parse/ConfigTables.h"
#include "ProjectFile.h"
#include "Spoiler.h"
#include "StateFixture.h"
#include "SystemManager.h"
#include "Tools/ParseData.h"
#include "Tools/SaveLoadData.h"
#include "engine/base/Log.h"

// The tables that the server sends: cards, skills, cities, texts and others.

namespace {

// Stages -7 to 0 are the tutorial's scripted battles, which do not count. The name of stage 10 has the wrong
// type.
TEST_F(StateTest, ConquestStagesHaveDefaultsForMissingValues) {
    data->conquerConfig = R"({"0":{"-7":{},"-6":{},"-5":{},"-4":{},"-3":{},"-2":{},"-1":{},"0":{},
        "1":{"name":"The gate","stamina":5,"ai_level":1,"box_award":{"coin":9}},"10":{"name":7,"box_award":{}}}})";
    EXPECT_EQ(data->getCurrentConquerName("0", 1), "The gate");
    EXPECT_EQ(data->getCurrentConquerAILevel("0", 1), 1);
    EXPECT_EQ(data->getCurrentConquerStamina("0", 1), 5);
    // The number 7 is not converted to a text; a name of the wrong type counts as missing.
    EXPECT_EQ(data->getCurrentConquerName("0", 10), "");
    // Stage 2 is not in the table, so it gets the default level 3.
    EXPECT_EQ(data->getCurrentConquerAILevel("0", 2), 3);
    EXPECT_EQ(data->getCurrentConquerStamina("9", 1), 0);
    // The city has ten stages, but only 1 and 10 are above 0, so the count is 2.
    EXPECT_EQ(data->getCurrentCityConquerNUm("0"), 2);
    EXPECT_EQ(data->getCurrentCityConquerNUm("9"), 0);
    // Stage 10 is listed although its box is empty: having a `box_award` is enough.
    EXPECT_EQ(data->getCurrentConquerBoxAward("0"), (std::vector<int>{1, 10}));
    EXPECT_EQ(data->getCurrentConquerBoxAwardList("0", 1), (std::vector<itemMap>{{"coin", 9, "coin"}}));
    EXPECT_TRUE(data->getCurrentConquerBoxAwardList("0", 2).empty());
}

TEST_F(StateTest, TextsCanBeSingleListedOrNamedLists) {
    data->languageConfig = R"({"one":"text","list":["a","b"],"many":{"sub":["c","d"]},"none":[]})";
    struct Case {
        const char *key, *sub;
        int index;
        const char* text;
    };
    // A single text ignores the index, so index 2 still gives "text". In a list of two, the
    // indexes 2 and -1 are out of range and give an empty text. Named lists need a valid name:
    // "many" without one gives nothing.
    const Case cases[] = {{"one", "", 2, "text"},     {"list", "", 1, "b"},     {"list", "", 2, ""},
                          {"list", "", -1, ""},       {"many", "", 0, ""},      {"many", "sub", 1, "d"},
                          {"many", "unknown", 1, ""}, {"unknown", "sub", 0, ""}};
    for (const Case& c : cases) {
        EXPECT_EQ(data->getLanguageFromConfig(c.key, c.index, c.sub), c.text)
            << c.key << " " << c.sub << " " << c.index;
    }
    // An empty list has no element to pick, so the random choice must not be made.
    EXPECT_EQ(data->getLanguageFromConfigRandom("none"), "");
    // The choice is random, but both "a" and "b" have one character.
    EXPECT_EQ(data->getLanguageFromConfigRandom("list").size(), 1u);
}

TEST_F(StateTest, ADialogueSkipsInvalidLines) {
    // The second line is a text instead of a list and is dropped. The third has no words but is
    // kept, so it moves up to index 1.
    data->conversationConfig = R"({"1":{"2":{"before":[["0","1_card","Hello."],"?",["1","2_card"]]}}})";
    RefVector<TalkDialogue> talk = data->getTalkStringFromData("1", 2, true);
    ASSERT_EQ(talk.size(), 2u);
    EXPECT_EQ(talk[0]->text, "Hello.");
    EXPECT_EQ(talk[1]->cardId, "2_card");
    // The table has only a "before" dialogue, so asking for the other one gives an empty list.
    EXPECT_TRUE(data->getTalkStringFromData("1", 2, false).empty());
}

TEST_F(StateTest, ShopGoodsAreSortedByNumber) {
    // Sorted as texts, the keys would be 1, 2, 20, 3. The goods with number 20 have a plain 5 as
    // their value and still get an entry.
    data->reputationshopConfig =
        R"({"1":{"3":{"cost_city_jeton":30},"1":{"award":{"exp":1}},"20":5,"2":{}}})";
    std::string keys;
    for (const ReputationShopConfig& goods : data->GetReputationShopItemMap("1")) keys += goods.key + " ";
    EXPECT_EQ(keys, "1 2 3 20 ");
}

TEST_F(StateTest, ConqueredCitiesAreSortedByNumber) {
    constexpr int alsoConquered = 3, unknownStatus = 4;  // the first comes from old servers
    // The cities are added in the order 10, 2, 1, 5. A comparison of texts would leave "10" before
    // "2", so the expected "2 10" shows that ids are compared as numbers.
    const std::pair<const char*, int> statuses[] = {{"10", CityStatus::Conquered},
                                                    {"2", alsoConquered},
                                                    {"1", CityStatus::BeingConquered},
                                                    {"5", unknownStatus}};
    for (const auto& [id, status] : statuses) {
        auto* city = new CurentCityData;
        city->cityId = id;
        city->status = status;
        data->allCityData.pushBack(city);
        // The list holds its own reference. Giving up the one from `new` leaves the list as the
        // owner.
        city->release();
    }
    std::string order;
    for (CurentCityData* city : data->getTargetHasConquered()) order += city->cityId + " ";
    EXPECT_EQ(order, "2 10 ");
    EXPECT_TRUE(data->IsCityConquered("5")) << "Every later status counts, although the city is not listed.";
    EXPECT_FALSE(data->IsCityConquered("1"));
    // An empty id matches no city and must not count as conquered.
    EXPECT_FALSE(data->IsCityConquered(""));
}

// The list of prices can be shorter than the number of cities.
TEST_F(StateTest, ThePriceOfACityDependsOnTheNumberOfOpenCities) {
    // There are no cities and no prices yet, so the price is 0.
    EXPECT_EQ(data->OpenCityCostCoin(nullptr), 0);
    for (int openCities = 0; openCities < 4; ++openCities) {
        auto* city = new CurentCityData;
        city->status = CityStatus::Conquered;
        data->allCityData.pushBack(city);
        city->release();
    }
    data->openCityCostCoin = {1, 2, 3, 4, 5, 6};
    // Four cities are open, so the next one is the fifth and costs the fifth price, 5.
    EXPECT_EQ(data->OpenCityCostCoin(nullptr), 5);
    data->openCityCostCoin = {1, 2};
    // The list ends before the fifth price, so its last one, 2, applies.
    EXPECT_EQ(data->OpenCityCostCoin(nullptr), 2);
}

// Even levels raise a value of the cards by 1. Odd levels from 3 on and level 10 raise the nature of some
// colours by 10. Invalid colours have no effect.
TEST_F(StateTest, ACityGivesMoreBonusesWithEachLevel) {
    constexpr int invalid = 9;
    auto* city = new CurentCityData;
    city->cityId = "3";
    city->status = CityStatus::Conquered;
    city->types = {GemColour::Red, invalid};
    for (size_t i = 0; i < 5; ++i) {
        // Each index stands for one bonus level: the fight values for levels 2, 4, 6, 8 and 10,
        // the nature values for 3, 5, 7, 9 and 10. Index 1 is the only one that raises hp, so hp
        // changes at level 4 and nowhere else.
        city->fightValues[i] = {1, i == 1 ? "hp" : "attack"};
        city->natureValues[i] = {10, {GemColour::Green, invalid, -1}};
    }
    data->allCityData.pushBack(city);
    city->release();
    struct Case {
        int level, attack, hp, greenNature;
    };
    // The bonuses add up. At level 9 the fight values of levels 2, 4, 6 and 8 apply, which gives
    // attack 3 and hp 1, and the nature values of 3, 5, 7 and 9 give 40. Level 10 adds one of each
    // kind, so attack is 4 and nature 50. Level 99 gives no more than level 10.
    for (auto [level, attack, hp, greenNature] : {Case{0, 0, 0, 0},
                                                  {1, 0, 0, 0},
                                                  {2, 1, 0, 0},
                                                  {3, 1, 0, 10},
                                                  {4, 1, 1, 10},
                                                  {9, 3, 1, 40},
                                                  {10, 4, 1, 50},
                                                  {99, 4, 1, 50}}) {
        // The caller owns the returned object, so the smart pointer deletes it in each round.
        std::unique_ptr<CityBuff> buff(data->getCityBuff("3", level));
        EXPECT_EQ(buff->attack, attack) << level;
        EXPECT_EQ(buff->hp, hp) << level;
        EXPECT_EQ(buff->natureValue[GemColour::Green], greenNature) << level;
        // The flags come from `types` and do not depend on the level: red is set even at level 0,
        // and the invalid 9 sets nothing.
        EXPECT_EQ(buff->natureFlag, (std::array<int, 6>{0, 1, 0, 0, 0, 0}));
    }
    // There is no city "4", which gives null instead of an empty bonus.
    EXPECT_EQ(data->getCityBuff("4", 1), nullptr);
}

TEST_F(StateTest, AwardsHaveAFixedOrder) {
    struct Case {
        const char* json;
        std::vector<itemMap> items;
    };
    // In the first case "exp" comes out before "diamond" although the JSON has them the other way
    // round, and cards follow last. Of the two malformed cards after "104_card", one item without
    // a name remains. In the second case "many" is not a number, so the coins are left out.
    const Case cases[] = {
        {R"({"diamond":5,"exp":10,"card":[["104_card",2],[],7]})",
         {{"exp", 10, "exp"}, {"diamond", 5, "diamond"}, {"104_card", 2, "card"}, {"", 0, "card"}}},
        {R"({"invade_jeton":3,"coin":"many"})",
         {{"invade_jeton", 3, "heroSoulMap"}}},  // an old word for tokens
        {R"({"item":[]})", {}},
        {"[]", {}},
    };
    for (const Case& c : cases) {
        JsonDocument json("award", c.json);
        EXPECT_EQ(data->GetAwardJsonToItemMap(json.root()), c.items) << c.json;
        // The result is also kept in `data`. Each call replaces the items of the one before,
        // otherwise the second case would still contain the first.
        EXPECT_EQ(data->awardItems, c.items);
    }
}

TEST_F(StateTest, AwardsHavePicturesAndNames) {
    // The amount 7 is kept, while the kind "x" is emptied.
    EXPECT_EQ(data->getImageFromName({"5_city_jeton", 7, "x"}),
              (itemMap{"icon_chengshidaibi1_big.png", 7, ""}));
    // The picture of a card is derived from its id; an unknown item gets an empty name.
    EXPECT_EQ(data->getImageFromName({"3_card", 1, "card"}).name, "3_card_head.png");
    EXPECT_EQ(data->getImageFromName({"unknown", 1, ""}).name, "");
    // The shown name comes from the item table, which has been empty until here.
    data->itemConfig = R"({"diamond":{"name":"Blue stone"}})";
    EXPECT_EQ(data->getNameFromItemMap({"diamond", 1, ""}), "Blue stone");
}

TEST_F(StateTest, TasksAreStoredInTheListOfTheirKind) {
    // The 4 is not a task and is skipped, so the third element becomes index 1 in the lists.
    JsonDocument json(
        "tasks",
        R"([{"task_id":"7","award":{"coin":100,"diamond":5},"current":"x"},4,{"can_refresh":true}])");
    data->getAllTasksData(json.root());
    ASSERT_EQ(data->taskList.size(), 2u);
    // The awards have the fixed order again, diamonds before coins, but here their kind stays
    // empty.
    EXPECT_EQ(data->taskList[0]->award, (std::vector<itemMap>{{"diamond", 5, ""}, {"coin", 100, ""}}));
    constexpr bool daily = true, reminders = false;
    data->getAllDailyTasksData(json.root(), daily);
    data->getAllDailyTasksData(json.root(), reminders);  // replaces both lists
    EXPECT_TRUE(data->dailyTaskList.empty());
    EXPECT_TRUE(data->remindTaskList[1]->canRefresh);
}

// A row consists of 10 numbers that select the targets, the type, whether the player picks a card, the logic,
// its 4 codes, 2 amounts, and whether other rows share the targets. The first row has one value too many.
TEST_F(StateTest, SkillRowsOfTheWrongLengthCanBeRead) {
    // In the first row the ten numbers are followed by type 0, pick 1, logic 28, the codes 1, 0,
    // 0, 0, the amounts "50" and "0", and 1 for shared targets; the surplus 99 is ignored. The
    // second row ends after type 2 and pick 1, so its codes stay empty.
    data->skillConfig = R"({"1_skill":{"parms":[[1,2,3,4,5,6,7,8,9,10, 0,1,28, 1,0,0,0, "50","0", 1, 99],
                                                [1,2,3,4,5,6,7,8,9,10, 2,1]]}})";
    const RefPtr<SkillData> skill = ParseData::getInstance()->getSkillData("1_skill");
    skill->release();  // `getSkillData` returns an additional reference
    ASSERT_EQ(skill->rows.size(), 2u);
    const SkillCoreData& row = *skill->rows[0];
    EXPECT_EQ(row.selectParameter, (std::vector<int>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    EXPECT_EQ(row.logicStage, 28);
    EXPECT_EQ(row.LogicP, (std::vector<int>{1, 0, 0, 0}));
    EXPECT_EQ(row.NumP1, (std::vector<std::string>{"50", "0"}));
    EXPECT_TRUE(row.isShareTarget);
    EXPECT_EQ(skill->rows[1]->type, 2);
    EXPECT_TRUE(skill->rows[1]->LogicP.empty());
    // Unknown and empty ids give null, so callers must check the result before they release it.
    EXPECT_EQ(ParseData::getInstance()->getSkillData("2_skill"), nullptr);
    EXPECT_EQ(ParseData::getInstance()->getSkillData(""), nullptr);
}

TEST_F(StateTest, CardsHaveDefaultsForInvalidValues) {
    // The effect must be in the map before the cards are created, because that is when they look
    // up their effects by name.
    SkillEffectData* effect = data->skillEffectMap["a"] = new SkillEffectData;
    data->cardConfig = R"([{"id":"1_card","new_skill_ani":[["a","b"],[0.5,1.5,2.5],3],"smpicture_vector":[],
                            "attack":[1,"x",3],"hp":5},
                           8,{"id":"2_card","lvup_consume_id":"4","smpicture_vector":[3,-4]}])";
    data->createAllCardData();
    ASSERT_EQ(data->allCardBase.size(), 2u);
    const CardBase& card = *data->getCardBaseById("1_card");
    // The unknown effect "b" keeps its place as null, so effects and times still match by index.
    EXPECT_EQ(card.skillEffectArray, (std::vector<SkillEffectData*>{effect, nullptr}));
    // There are two effects, so the third time, 2.5, is cut off.
    EXPECT_EQ(card.skillEffectTimes, (std::vector<float>{0.5f, 1.5f}));
    EXPECT_EQ(card.skillAniTime, 3);
    // The cards hold plain pointers to the effects, so a new table must change the existing
    // objects. If it replaced them, the pointers in the cards would dangle.
    RequestData::getInstance()->parse_aniData(R"({"a":{"name":"fire"}})");
    EXPECT_EQ(card.skillEffectArray[0]->name, "fire") << "A new table of effects also changes the cards.";
    // The invalid "x" becomes 0 and is not removed, since that would move the 3 to another index.
    EXPECT_EQ(card.attack, (std::vector<int>{1, 0, 3}));
    EXPECT_EQ(data->getCardBaseById("2_card")->smpicture_vector, Vec2(3, -4));

    // This text is not valid JSON. The old cards must stay, because others may hold pointers to
    // them.
    data->cardConfig = "[{";
    data->createAllCardData();
    EXPECT_EQ(data->allCardBase.size(), 2u) << "A corrupt table does not remove the cards.";
    // Two cards have the indexes 0 and 1, so 2 is the first index past the end.
    EXPECT_EQ(data->getCardBaseByIndex(2), nullptr);
    EXPECT_EQ(data->getCardBaseByIndex(-1), nullptr);
}

TEST_F(StateTest, AMissingLaunchGiftDoesNotMoveTheOthers) {
    JsonDocument activity(
        "activity", R"({"launchgift":{"awards":{"1":{"award":{"coin":1}},"2":0,"3":{"award":{"coin":3}}}}})");
    RequestData::getInstance()->pare_activityInfo(activity.root());
    const std::vector<ServerAward>& days = data->newServerGift.days;
    // Day 2 has a 0 instead of an object. It still takes up an empty entry, so day 3 stays at
    // index 2.
    ASSERT_EQ(days.size(), 3u);
    EXPECT_TRUE(days[1].award.empty());
    EXPECT_EQ(days[2].award, (std::vector<itemMap>{{"coin", 3, "coin"}}));
}

// The server recognises a repeated request by its text, so two requests never have the same time. This
// includes the requests of the last game in this process, so the clock is set far past them first.
TEST_F(StateTest, EveryRequestHasItsOwnTime) {
    auto* parse = ParseData::getInstance();
    // The quotation mark in the uid must be escaped, or the request would not be valid JSON.
    data->myMaster->uid = "u\"1";
    // This request only serves to read the latest time that was used.
    parse->createJson("city_id", "12");
    clock.now = JsonDocument("request", parse->requestText)["timestamp"].number() + 100;
    // The clock stands still in both rounds. The first request gets the clock's time, and the
    // second must move on by one second to differ.
    for (const int64_t time : {clock.now, clock.now + 1}) {
        parse->createJson("city_id", "12");
        EXPECT_EQ(parse->requestText,
                  R"({"uid":"u\"1","timestamp":)" + std::to_string(time) + R"(,"city_id":"12"})");
    }
}

// The uid is a player's only key.
TEST_F(StateTest, TheUidIsNeverLogged) {
    auto* parse = ParseData::getInstance();
    std::string logged;
    // The sink refers to a local variable, so it must be removed before the test ends.
    engine::setLogSink([&](const std::string& line) { logged += line; });
    data->myMaster->uid = "secret";
    rapidjson::Document frame;
    parse->changeJsonSTR(frame.Parse(R"({"uid":"secret","words":"hello"})"));
    engine::setLogSink(nullptr);
    // This proves that the frame was logged at all; otherwise the next check would also pass on an
    // empty log.
    EXPECT_NE(logged.find("hello"), std::string::npos) << logged;
    EXPECT_EQ(logged.find("secret"), std::string::npos) << logged;
}

// The first login gets all tables, later ones only those that have changed. The game stores them.
TEST_F(StateTest, UnchangedTablesAreReadFromTheStore) {
    SaveLoadData* store = SaveLoadData::getInstance();
    // An empty store has version 0 and no uid.
    EXPECT_EQ(store->loadConfigVersion(), 0);
    EXPECT_EQ(store->GetUIDData(), "");
    // Every table arrives as a text inside the JSON. Each entry ends with a comma, so the unknown
    // entry below closes the list and also shows that unknown names are ignored.
    std::string allTables = R"({"last_update_time":5,"update_configs":{)";
    for (const NamedTable& one : configTables()) {
        allTables += "\"" + std::string(one.replyName) + "\":\"[1]\",";
    }
    JsonDocument first("login", allTables + R"("unknown":1}})");
    readConfigTables(first.root());
    store->UpdateConfigJson();

    // This table lives outside `CGameData`, so `forget` does not clear it.
    SystemManager::getInstance()->otherConfig.clear();  // the game starts again
    CGameData::forget();
    // The old object is gone after `forget`, so the fixture's pointer must be fetched again.
    data = CGameData::getInstance();
    EXPECT_EQ(CGameData::last_update_time, 5);
    // The version is inside `update_configs` this time and was beside it in the first reply; both
    // places are read. The 3 for the items is not a text, so the stored "[1]" must stay.
    JsonDocument second("login",
                        R"({"update_configs":{"last_update_time":6,"city_config":"[2]","item_config":3}})");
    readConfigTables(second.root());
    store->UpdateConfigJson();
    for (const NamedTable& one : configTables()) {
        // Only the cities were replaced. All other tables must come from the store.
        EXPECT_EQ(one.table->str(), one.table == &data->cityConfig ? "[2]" : "[1]") << one.replyName;
    }
    EXPECT_EQ(store->loadConfigVersion(), 6);
}

// The game stores the key in two files.
TEST_F(StateTest, AGuestsKeySurvivesTheLossOfOneFile) {
    SaveLoadData* store = SaveLoadData::getInstance();
    for (const char* file : {"settings.db", "guest.key"}) {
        SCOPED_TRACE(file);
        // The longer key comes first, so that remains of it behind "u1" would show.
        store->saveUIDData("a longer key from before");
        store->saveUIDData("u1");
        KeyValueStore::getInstance()->close();
        written.write(file, "u2 and other corrupt content");
        EXPECT_EQ(store->GetUIDData(), "u1");
    }
}

// If the game ends while it stores the tables, it must request them all again. So it stores their version
// last.
TEST_F(StateTest, TheVersionIsStoredAfterTheTables) {
    SaveLoadData* store = SaveLoadData::getInstance();
    // The database and its table must exist before the trigger can be added. The uid is saved
    // earlier than that, so it is not recorded.
    store->saveUIDData("u1");  // creates the database
    sqlite3* file = nullptr;
    sqlite3_open((folder / "settings.db").c_str(), &file);
    // The trigger is part of the database file, so it also fires for inserts through the game's
    // own connection. The rising primary key preserves their order.
    sqlite3_exec(file,
                 "CREATE TABLE written(number INTEGER PRIMARY KEY, key TEXT);"
                 "CREATE TRIGGER note AFTER INSERT ON store BEGIN "
                 "INSERT INTO written(key) VALUES(NEW.key); END",
                 nullptr, nullptr, nullptr);
    // Every table gets a content, so that there is something to store for each.
    for (const NamedTable& one : configTables()) *one.table = "[1]";
    store->UpdateConfigJson();

    std::vector<std::string> keys;
    auto addKey = [](void* list, int, char** row, char**) {
        static_cast<std::vector<std::string>*>(list)->emplace_back(row[0]);
        // Any other value than 0 would make `sqlite3_exec` stop after this row.
        return 0;
    };
    sqlite3_exec(file, "SELECT key FROM written ORDER BY number", addKey, &keys, nullptr);
    sqlite3_close(file);
    ASSERT_EQ(keys.size(), 18u);
    EXPECT_EQ(keys.front(), "cardJson");
    EXPECT_EQ(keys.back(), "last_update_time");
}

TEST_F(StateTest, SavedSkillSlotsCanBeLoadedAgain) {
    SaveLoadData* store = SaveLoadData::getInstance();
    Skill& slot = *SkillManage::getInstance()->skillArray.front();
    slot.id = 9;
    slot.selectParameter = {5, 7};
    slot.NumP1 = {"3m", "0"};
    store->saveSkillData();
    // The slots are numbered from 1 in the key, the elements from 0: slot 1, element 1 is the 7.
    EXPECT_EQ(KeyValueStore::getInstance()->getInt("skill1_selectParameter_1"), 7);

    slot.id = 0;
    // The list is longer than the saved one, so loading must shorten it and not just overwrite its
    // first two elements.
    slot.selectParameter = {1, 2, 3};
    slot.NumP1.clear();
    store->loadSkillData();
    EXPECT_EQ(slot.id, 9);
    EXPECT_EQ(slot.selectParameter, (std::vector<int>{5, 7}));
    EXPECT_EQ(slot.NumP1, (std::vector<std::string>{"3m", "0"}));
}

TEST_F(StateTest, AFloorAlwaysHasFiveRooms) {
    // Room 2 has a status but no score, which becomes 0. Room 3 is no object and gets 0 for both.
    // Room 4 is null and rooms 1 and 5 are missing, so they get -1. Room 9 is beyond the five
    // rooms and is dropped.
    JsonDocument json("floor", R"({"status":1,"rooms":{"2":{"status":1},"3":5,"4":null,"9":{"status":2}}})");
    ChallengeUserData floor;
    floor.buildSelfByJson(json.root(), "3");
    std::string rooms;  // number:status/score
    for (auto& [key, room] : floor.rooms) {
        rooms += key + ":" + std::to_string(room.status) + "/" + std::to_string(room.score) + " ";
    }
    EXPECT_EQ(rooms, "1:-1/-1 2:1/0 3:0/0 4:-1/-1 5:-1/-1 ");
    EXPECT_EQ(floor.remainAwardCnt, -1);
}

// --- Corrupt tables

class CorruptTablesTest : public StateTest {
protected:
    static std::string read(const std::string& name) {
        std::ifstream file(projectFile("build/pack/tables/" + name + ".json"));
        std::stringstream text;
        text << file.rdbuf();
        return text.str();
    }
    // Calls all functions that read the tables, with valid and invalid ids.
    void readEverything() {
        data->createAllCardData();
        for (const char* id : {"0", "1", "5", "x"}) {
            for (int stage : {-7, 1, 2, 30}) {
                // In C++ `-7 % 2` is -1, which counts as true. So stages -7 and 1 ask for one
                // dialogue and 2 and 30 for the other.
                data->getTalkStringFromData(id, stage, stage % 2);
                data->getTZTalkStringFromData(id, "1", std::to_string(stage), stage % 3);
                data->getCurrentConquerName(id, stage);
                data->getCurrentConquerAILevel(id, stage);
                data->getCurrentConquerBoxAwardList(id, stage);
                data->getCurrentUserMaxExp(stage);
            }
            data->getCurrentConquerBoxAward(id);
            data->getCurrentCityConquerNUm(id);
            data->GetReputationShopItemMap(id);
        }
        for (int number = 1; number < 70; ++number) {
            // Each skill comes with an additional reference, which must be released or every round
            // would leak skills.
            if (SkillData* skill = ParseData::getInstance()->getSkillData(std::to_string(number) + "_skill"))
                skill->release();
        }
        // The keys are taken from the spoilt table itself, so the lookups reach entries whose
        // names were damaged too.
        for (auto [key, value] : data->languageConfig.json().members()) {
            data->getLanguageFromConfig(std::string(key), 1, "1");
            data->getLanguageFromConfigRandom(std::string(key));
        }
    }
};

// There are no expectations here: the test passes if all rounds end without a crash.
TEST_F(CorruptTablesTest, CorruptTablesDoNotCrashTheGame) {
    engine::setLogSink([](const std::string&) {});
    std::vector<std::string> originals;
    // The originals have the order of `configTables()`, because the loop below pairs them by
    // index.
    for (const NamedTable& one : configTables()) originals.push_back(read(one.replyName));
    for (int round = 0; round < 150; ++round) {
        size_t table = 0;
        // Each round spoils the originals anew, so damage does not add up until nothing can be
        // parsed. All tables are replaced before any is read, since some readers may use several.
        for (const NamedTable& one : configTables()) {
            *one.table = Spoiler::spoilt(originals[table], 20);
            ++table;
        }
        readEverything();
    }
    engine::setLogSink(nullptr);
}

}  // namespace
