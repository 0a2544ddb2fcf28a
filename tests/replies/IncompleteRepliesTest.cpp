// Replies that lack a member or contain a wrong one. The tests pass them to the game without a server.
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Ear.h"
#include "Parse/Master.h"
#include "RepliesFixture.h"
#include "SceneManager.h"
#include "engine/base/Format.h"

namespace {

class IncompleteRepliesTest : public RepliesTest {
protected:
    // Looks the game data up again on each call, so no test keeps a pointer from before a login.
    static CGameData* data() { return CGameData::getInstance(); }
};

// Missing members

TEST_F(IncompleteRepliesTest, WithoutAStockCountOnlyTheDailyLimitApplies) {
    // Entry 1 has a limit of 3 and no count, so 3 remain. Entry 2 states its own count of 1, which
    // wins over the limit. Entry 3 has neither and gets 0. The two empty groups add no goods, so
    // exactly three values are compared.
    receive(RequestKind::ShowShop, R"({"data":{"diamond":{},"package":{},"item":{
        "1":{"daily_limit_cnt":3},"2":{"daily_limit_cnt":3,"now_daily_limit_cnt":1},"3":{}}}})");
    std::vector<int> remaining;
    for (const CardPackage& goods : data()->cardPackages) remaining.push_back(goods.nowDailyLimitCnt);
    EXPECT_EQ(remaining, (std::vector<int>{3, 1, 0}));
}

TEST_F(IncompleteRepliesTest, AMissingRankIsReplacedByThePositionInTheList) {
    receive(RequestKind::PvpTop, R"({"data":{"tops":[{"name":"Ann"},{"name":"Bo"}]}})");
    // Stops the test here if the list is short, because the next line reads index 1. That second
    // entry must get rank 2, so ranks count from 1.
    ASSERT_EQ(data()->rankList.size(), 2u);
    EXPECT_EQ(data()->rankList[1].rank, 2);
}

TEST_F(IncompleteRepliesTest, DailyRewardsMayLackSomeDays) {
    // Goes straight to the parser, so the text needs no "data" around it.
    requests->parse_signJson(R"({"3":{"award":{"coin":5}}})");
    // Day 3 alone gives one entry at index 0: a position in the list is not a day number.
    ASSERT_EQ(data()->signList.size(), 1u);
    // The key "coin" becomes both the name and the kind of the reward.
    EXPECT_EQ(data()->signList[0].award,
              (std::vector<itemMap>{{.name = "coin", .count = 5, .kind = "coin"}}));
}

// The reply to a login must contain the player, a battle needs an enemy, and every reply needs "data".
TEST_F(IncompleteRepliesTest, RepliesWithoutEssentialDataAreErrors) {
    logIn();
    // Each row breaks one requirement: the player is absent or an array, the team is absent, empty
    // or holds no known card, "data" is absent, or the whole reply is not an object.
    const struct {
        enum_Interface kind;
        const char* reply;
    } unusable[] = {
        {.kind = RequestKind::Login, .reply = R"({"data":{"activity":{}}})"},
        {.kind = RequestKind::Login, .reply = R"({"data":{"user_info":[]}})"},
        {.kind = RequestKind::FightStart, .reply = R"({"data":{"enemy_lv":[1]}})"},
        {.kind = RequestKind::FightStart, .reply = R"({"data":{"enemy_team":["nobody",""]}})"},
        {.kind = RequestKind::ArenaFightStart, .reply = R"({"data":{"enemy":{"name":"Cobb"}}})"},
        {.kind = RequestKind::CityWarFightStart, .reply = R"({"data":{"enemy":{"team":{}}}})"},
        {.kind = RequestKind::StartBotLadder, .reply = R"({"data":{}})"},
        {.kind = RequestKind::TaskList, .reply = R"({"timestamp":5})"},
        {.kind = RequestKind::TaskList, .reply = "[1]"},
    };
    for (const auto& [kind, reply] : unusable) {
        SCOPED_TRACE(reply);
        // Both listeners are new for each reply, so the counts below belong to this reply alone.
        Ear error("cmd_connecterror"), battle("cmd_startfight");
        receive(kind, reply);
        EXPECT_EQ(error.heard, 1);
        EXPECT_EQ(battle.heard, 0);
        // Matters most for the two login rows: a rejected login must not leave this flag set.
        EXPECT_FALSE(requests->isLoginReply);
    }
}

// The city war

TEST_F(IncompleteRepliesTest, EnemyCardsWithoutALevelHaveLevelOne) {
    logIn();
    // The three lists belong together by slot. "card_lv" and "card_favor" cover only slot 0, so
    // the card in slot 2 falls back to level 1 and favor 0.
    receive(RequestKind::CityWarFightStart,
            R"({"data":{"enemy":{"team":["1_card","","2_card"],"card_lv":[5],"card_favor":[2]}}})");
    const auto& cards = data()->enemyMaster->army->cards;
    // The empty name creates no card: three slots give two cards, and `arrayID` keeps the slots 0
    // and 2.
    ASSERT_EQ(cards.size(), 2u);
    EXPECT_EQ(cards[0]->lv, 5);
    EXPECT_EQ(cards[0]->favor, 2);
    EXPECT_EQ(cards[0]->arrayID, 0);
    EXPECT_EQ(cards[1]->lv, 1);
    EXPECT_EQ(cards[1]->favor, 0);
    EXPECT_EQ(cards[1]->arrayID, 2) << "the empty slot between the cards counts";
}

TEST_F(IncompleteRepliesTest, AnInvalidTimeDoesNotChangeTheClock) {
    logIn();
    constexpr int now = 1700000000;
    data()->setServerNow(now);
    // The enemy team is valid, so the time is the only wrong part of this reply.
    receive(RequestKind::CityWarFightStart, R"({"timestamp":"soon","data":{"enemy":{"team":["1_card"]}}})");
    EXPECT_EQ(data()->getServerNow(), now);
}

TEST_F(IncompleteRepliesTest, AnAwardContainsTokensOfTheCapitalOrOfTheCityWar) {
    logIn();
    // The capital's number is the start of the token key, here "0_city_jeton".
    data()->capitalCity = "0";
    // Wraps the award in a complete reply and returns the number of tokens that the game read from
    // it.
    const auto tokensIn = [this](const char* award) {
        receive(RequestKind::CityWarInfo,
                format(R"({"data":{"opponent":{"name":"Bo","win_award":%s}}})", award));
        return data()->cityWarInfo->opponent.winJeton;
    };
    EXPECT_EQ(tokensIn(R"({"0_city_jeton":3})"), 3);
    EXPECT_EQ(tokensIn(R"({"invade_jeton":9})"), 9);
    // With both keys, the city war's 9 wins. The amounts are not added to 12.
    EXPECT_EQ(tokensIn(R"({"0_city_jeton":3,"invade_jeton":9})"), 9);
}

TEST_F(IncompleteRepliesTest, TheLogOfAttacksIsIgnoredUntilTheCityWarIsLoaded) {
    logIn();
    const char* log = R"({"data":{"history":[{"name":"A"},{"name":"B","lose_coin":7}]}})";
    // Puts the game in the state before the city war is loaded, whatever the login did.
    data()->cityWarInfo = nullptr;
    receive(RequestKind::CityWarHistory, log);
    EXPECT_EQ(data()->cityWarInfo, nullptr);

    // Even an empty "data" creates the object that the log needs.
    receive(RequestKind::CityWarInfo, R"({"data":{}})");
    receive(RequestKind::CityWarHistory, log);
    const auto& attacks = data()->cityWarInfo->defenceLog;  // the newest attack comes first
    ASSERT_EQ(attacks.size(), 2u);
    EXPECT_EQ(attacks[0].name, "B");
    EXPECT_EQ(attacks[0].loseCoin, 7);
    EXPECT_EQ(attacks[0].index, 1) << "its index in the reply";
}

// Changes to the player, which any reply can contain. `logIn` gives the player the cards 1, 2, 3 and 6, a
// first team of one card, and 100 diamonds.

TEST_F(IncompleteRepliesTest, AnUpdateChangesOnlyTheMembersThatItContains) {
    logIn();
    // Cleared first, so that a true value afterwards could come only from the update.
    data()->capitalAwardPending = false;
    receive(RequestKind::TaskList, R"({"data":{},"update_userInfo":{"coin":9,"city_award":{}}})");
    EXPECT_EQ(data()->myMaster->coin, 9);
    // The update does not name diamonds, so the 100 from the login must remain.
    EXPECT_EQ(data()->myMaster->diamond, 100);
    EXPECT_FALSE(data()->capitalAwardPending) << "the award is empty";
}

TEST_F(IncompleteRepliesTest, AnUpdateAddsAndChangesCards) {
    logIn();
    // "1_card" is already owned and gets only a new level, so its number must stay 1. "29_card" is
    // new and brings both values.
    receive(RequestKind::TaskList,
            R"({"data":{},"update_userInfo":{"cards":{"1_card":{"lv":3},"29_card":{"lv":1,"num":1}}}})");
    std::vector<std::string> cards;
    for (const CardSprite* card : data()->myMaster->cards) {
        EXPECT_EQ(card->lv, card->id == "1_card" ? 3 : 1) << card->id;
        EXPECT_EQ(card->num, 1) << card->id;
        cards.push_back(card->id);
    }
    // "29_card" stands before "2_card" because the city is compared first. The number decides only
    // within a city.
    EXPECT_EQ(cards, (std::vector<std::string>{"1_card", "3_card", "29_card", "2_card", "6_card"}))
        << "sorted by city, then by number";
}

TEST_F(IncompleteRepliesTest, AnUpdateChangesOnlyTheTeamsThatItContains) {
    logIn();
    // The key "1" is the index of the second team. Its array holds the list of cards, then the
    // flag, which is empty here.
    receive(RequestKind::TaskList, R"({"data":{},"update_userInfo":{"teams":{"1":[["2_card"],""]}}})");
    const auto& teams = data()->myMaster->teams;
    // The first team is not in the update and keeps its one card.
    EXPECT_EQ(teams[0]->cards.size(), 1u);
    EXPECT_EQ(teams[1]->cards[0]->id, "2_card");
    EXPECT_EQ(teams[1]->name, "0") << "the name for a team without a flag";
}

TEST_F(IncompleteRepliesTest, TheTutorialEndsAfterItsLastStepOrAtLevelSix) {
    logIn();
    const auto isInTutorialAfter = [this](const char* update) {
        receive(RequestKind::TaskList, format(R"({"data":{},"update_userInfo":%s})", update));
        return SceneManager::getInctanse()->m_isNewBie;
    };
    EXPECT_TRUE(isInTutorialAfter(R"({"newbie_step":7,"lv":5})"));
    // Either condition is enough: step 8 ends the tutorial at level 5, and level 6 ends it at step
    // 7.
    EXPECT_FALSE(isInTutorialAfter(R"({"newbie_step":8,"lv":5})"));
    EXPECT_FALSE(isInTutorialAfter(R"({"newbie_step":7,"lv":6})"));
}

}  // namespace
