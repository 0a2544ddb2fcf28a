/*
 * Runs the whole game without a server and feeds it recorded, damaged and handwritten replies. The
 * fixture launches the game and loads the recorded replies. Its `receive` then sets the kind of
 * request and passes the text to the parser, as each test does for its replies. The tests check
 * the resulting state in the game's shared data, so most of them log in first to start from known
 * tables and a known player. The fuzzing test alternates intact and damaged logins and ends with
 * an intact one.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Ear.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestKinds.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "Parse/Master.h"
#include "ProjectFile.h"
#include "SceneManager.h"
#include "Spoiler.h"
#include "TestFolder.h"
#include "engine/base/Log.h"
#include "engine/scene/Director.h"
#include "host/Headless.h"

using namespace engine;

namespace {

// The whole game with its resources. There is no server: the tests pass replies to the game themselves.
class OddRepliesTest : public testing::Test {
protected:
    explicit OddRepliesTest(unsigned seed = 1) : game({.server = "127.0.0.1:1", .seed = seed}) {
        // Set before the launch, so that the launch is silent too. The destructor removes it
        // again.
        setLogSink([](const std::string&) {});
        game.launch();

        std::ifstream lines(projectFile("tests/replies/replies.txt"));
        // A line holds a path, a tab and the reply. The first read stops at the tab and the second
        // takes the rest of the line, so a reply may itself contain tabs but no line break.
        for (std::string path, reply; std::getline(lines, path, '\t') && std::getline(lines, reply);) {
            if (path == "api/login/login") login = reply;
            // Several kinds of request can share a path. The reply is then stored once for each of
            // them.
            for (const RequestRow& row : requestRows()) {
                if (row.path == path) replies.emplace_back(row.kind, reply);
            }
        }
    }
    ~OddRepliesTest() override { setLogSink(nullptr); }

    static std::string readTable(const std::string& name) {
        return contentOf(projectFile("build/pack/tables/" + name + ".json"));
    }

    // Overwrites each table with its intact text before the login is read, which also undoes the
    // damage of an earlier `logInWithErrors`.
    void logIn() {
        for (const NamedTable& one : configTables()) *one.table = readTable(one.replyName);
        readLogin(login);
    }
    // The login reply and some of the tables are damaged.
    void logInWithErrors() {
        // `chance(3)` gives a number below 3, so about one table in three is damaged. The others
        // are reset to their intact text.
        for (const NamedTable& one : configTables()) {
            const std::string table = readTable(one.replyName);
            *one.table = Spoiler::chance(3) == 0 ? Spoiler::spoilt(table, 10) : table;
        }
        readLogin(Spoiler::spoilt(login, 5));
    }
    void readLogin(const std::string& reply) {
        receive(RequestKind::Login, reply);
        // Runs the loading logic eleven times, for 0 to 10 inclusive, directly after the reply and
        // without frames in between.
        for (int step = 0; step <= 10; ++step) requests->loadingDisplyLogic();
    }
    void receive(enum_Interface kind, const std::string& reply) {
        // The text does not say which request it answers, so the kind must be set before the
        // parser runs.
        requests->setcurrentIF(kind);
        requests->PareJson(reply);
    }

    // Declared before `requests`, so the game is constructed first and destroyed last.
    Headless game;
    RequestData* requests = RequestData::getInstance();
    using Reply = std::pair<enum_Interface, std::string>;
    std::vector<Reply> replies;
    std::string login;
};

class DamagedRepliesTest : public OddRepliesTest, public testing::WithParamInterface<unsigned> {
protected:
    // Hands the test's parameter to the game as its seed, so a failing run can be repeated with
    // the same number.
    DamagedRepliesTest() : OddRepliesTest(GetParam()) {}
};
// The random seeds. 18 once caused an integer overflow.
INSTANTIATE_TEST_SUITE_P(Replies, DamagedRepliesTest, testing::Values(1, 18));

// Fuzzing: the game reads thousands of damaged replies of every kind, in random order.
TEST_P(DamagedRepliesTest, DoNotCrashTheGame) {
    // Without this check, a kind that has no recorded reply would silently be left out of the
    // fuzzing.
    for (const RequestRow& row : requestRows())
        ASSERT_TRUE(std::ranges::count(replies, row.kind, &Reply::first))
            << row.path << " is missing in replies.txt";
    // 80 rounds of 60 replies make 4800 for each seed.
    for (int round = 0; round < 80; ++round) {
        // Even rounds log in intact, starting with round 0, so each damaged login is followed by a
        // repair in the next round or at the end.
        round % 2 ? logInWithErrors() : logIn();
        for (int i = 0; i < 60; ++i) {
            const auto& [kind, reply] = replies[Spoiler::chance(replies.size())];
            SCOPED_TRACE(reply);
            // `chance(5)` is zero for about one reply in five, which then stays intact. The stored
            // text itself is not changed.
            receive(kind, Spoiler::chance(5) ? Spoiler::spoilt(reply, 6) : reply);
            // Runs a frame after the replies 0, 4, 8 up to 56, which is 15 frames a round, so the
            // game also works with the data it has just read.
            if (i % 4 == 0) Director::getInstance()->step(1.f / 60);
        }
    }
    logIn();  // an intact login repairs everything
    EXPECT_EQ(CGameData::getInstance()->allCityData.size(), 5u);
    EXPECT_NE(CGameData::getInstance()->getCardBaseById("1_card"), nullptr);
}

TEST_F(OddRepliesTest, MissingMembersGetDefaults) {
    // The goods cover three cases: only a limit of 3, a limit with its own remaining count of 1,
    // and neither, which gives 0.
    receive(RequestKind::ShowShop, R"({"data":{"diamond":{},"package":{},"item":{
        "1":{"daily_limit_cnt":3},"2":{"daily_limit_cnt":3,"now_daily_limit_cnt":1},"3":{}}}})");
    std::vector<int> remaining;
    for (const CardPackage& goods : CGameData::getInstance()->cardPackages)
        remaining.push_back(goods.nowDailyLimitCnt);
    EXPECT_EQ(remaining, (std::vector<int>{3, 1, 0}))
        << "Without the remaining number, the whole daily limit is left.";

    receive(RequestKind::PvpTop, R"({"data":{"tops":[{"name":"Ann"},{"name":"Bo"}]}})");
    ASSERT_EQ(CGameData::getInstance()->rankList.size(), 2u);
    // The second player has no rank in the reply and gets its index 1 plus one.
    EXPECT_EQ(CGameData::getInstance()->rankList[1].rank, 2);

    // Only day 3 is present. The list then has one entry, at index 0.
    requests->parse_signJson(R"({"3":{"award":{"coin":5}}})");
    ASSERT_EQ(CGameData::getInstance()->signList.size(), 1u);
    EXPECT_EQ(CGameData::getInstance()->signList[0].award, (std::vector<itemMap>{{"coin", 5, "coin"}}));
}

// A battle needs an enemy, and a login needs the player.
TEST_F(OddRepliesTest, RepliesWithoutEssentialDataAreErrors) {
    logIn();
    // This local list hides the fixture's recorded `replies`. Each entry lacks something essential
    // or has it in the wrong form, such as an array for the player.
    const std::pair<enum_Interface, const char*> replies[] = {
        {RequestKind::Login, R"({"data":{"activity":{}}})"},
        {RequestKind::Login, R"({"data":{"user_info":[]}})"},
        {RequestKind::FightStart, R"({"data":{"enemy_lv":[1]}})"},
        {RequestKind::FightStart, R"({"data":{"enemy_team":["nobody",""]}})"},
        {RequestKind::ArenaFightStart, R"({"data":{"enemy":{"name":"Cobb"}}})"},
        {RequestKind::CityWarFightStart, R"({"data":{"enemy":{"team":{}}}})"},
        {RequestKind::StartBotLadder, R"({"data":{}})"},
        {RequestKind::TaskList, R"({"timestamp":5})"},
        {RequestKind::TaskList, "[1]"}};
    for (const auto& [kind, reply] : replies) {
        SCOPED_TRACE(reply);
        Ear error("cmd_connecterror"), battle("cmd_startfight");
        receive(kind, reply);
        // One error for each reply, neither none nor two, and no battle may start.
        EXPECT_EQ(error.heard, 1);
        EXPECT_EQ(battle.heard, 0);
        EXPECT_FALSE(requests->isLoginReply);
    }
}

TEST_F(OddRepliesTest, ShortListsAndInvalidTimesAreFilledWithDefaults) {
    logIn();
    CGameData* game = CGameData::getInstance();
    // Cleared so that the first history below arrives before any city war is loaded.
    game->cityWarInfo = nullptr;
    game->setServerNow(1700000000);
    receive(RequestKind::CityWarFightStart, R"({"timestamp":"soon",
        "data":{"enemy":{"team":["1_card","","2_card"],"card_lv":[5],"card_favor":[2]}}})");
    const auto& cards = game->enemyMaster->army->cards;
    ASSERT_EQ(cards.size(), 2u);
    // Packs level, favor and slot into one number: 5 * 100 + 2 * 10 + 0 = 520. The second card
    // gets the defaults and keeps slot 2, past the empty one: 1 * 100 + 0 * 10 + 2 = 102.
    EXPECT_EQ(cards[0]->lv * 100 + cards[0]->favor * 10 + cards[0]->arrayID, 520);
    EXPECT_EQ(cards[1]->lv * 100 + cards[1]->favor * 10 + cards[1]->arrayID, 102);

    EXPECT_EQ(game->getServerNow(), 1700000000);

    // The game reverses the log, so each entry remembers its index in the reply.
    const char* history = R"({"data":{"history":[{"name":"A"},{"name":"B","lose_coin":7}]}})";
    // Sent twice: now it must be ignored, and after the city war's data has arrived it must fill
    // the log.
    receive(RequestKind::CityWarHistory, history);
    EXPECT_EQ(game->cityWarInfo, nullptr);
    receive(RequestKind::CityWarInfo,
            R"({"data":{"opponent":{"name":"Bo","win_award":{"0_city_jeton":3,"invade_jeton":9}}}})");
    receive(RequestKind::CityWarHistory, history);
    const auto& log = game->cityWarInfo->defenceLog;
    ASSERT_EQ(log.size(), 2u);
    // "B17" is the name B, index 1 in the reply and 7 lost coins. B was last in the reply and is
    // now first.
    EXPECT_EQ(log[0].name + std::to_string(log[0].index) + std::to_string(log[0].loseCoin), "B17");
    // When both kinds of token are present, "invade_jeton" decides, and the 3 is not added.
    EXPECT_EQ(game->cityWarInfo->opponent.winJeton, 9);
}

TEST_F(OddRepliesTest, AnUpdateChangesOnlyWhatItNames) {
    logIn();
    CGameData* game = CGameData::getInstance();
    game->capitalAwardPending = false;
    // Taken before the update, so the checks below need the update to change this same object.
    const Master* player = game->myMaster;
    receive(RequestKind::TaskList,
            R"({"data":{},"update_userInfo":{"coin":9,"cards":{"1_card":{"lv":3},"29_card":{"lv":1,"num":1}},
        "teams":{"1":[["2_card"],""]},"city_award":{}}})");
    EXPECT_EQ(player->coin, 9);
    EXPECT_EQ(player->diamond, 100);
    EXPECT_FALSE(game->capitalAwardPending);
    std::string cards;
    for (const CardSprite* card : player->cards)
        cards += card->id + ":" + std::to_string(card->lv) + "x" + std::to_string(card->num) + " ";
    // Each card reads as id, level and number. "1_card" rises to level 3 and keeps its number 1,
    // which the update leaves out.
    EXPECT_EQ(cards, "1_card:3x1 3_card:1x1 29_card:1x1 2_card:1x1 6_card:1x1 ")
        << "sorted by city, then by number";
    EXPECT_EQ(player->teams[0]->cards.size(), 1u);
    // The second team has the new card, and its empty flag turns into the name "0".
    EXPECT_EQ(player->teams[1]->cards[0]->id + player->teams[1]->name, "2_card0");
}

TEST_F(OddRepliesTest, TheTutorialEndsAfterItsLastStepOrAtLevelSix) {
    logIn();
    const struct {
        int step, level;
        // The first case meets neither condition, and each of the others meets exactly one.
        bool isGuided;
    } cases[] = {{7, 5, true}, {8, 5, false}, {7, 6, false}};
    for (const auto& [step, level, isGuided] : cases) {
        receive(RequestKind::TaskList, R"({"data":{},"update_userInfo":{"lv":)" + std::to_string(level) +
                                           R"(,"newbie_step":)" + std::to_string(step) + "}}");
        EXPECT_EQ(SceneManager::getInctanse()->m_isNewBie, isGuided) << step << " " << level;
    }
}

}  // namespace
