// Which mails players get, and how long the server keeps them. A mailbox has room for 60 mails.
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "RequestCases.h"
#include "TestClock.h"

namespace {

constexpr int mailboxSize = 60;
constexpr int conquered = 2;  // the status of a city

using Senders = std::vector<std::string>;

class Mails : public testing::Test {
protected:
    Mails() { client.logInAs(grownPlayer); }

    // Returns the mails that the client shows, the newest first. The stored mails have the opposite order.
    Json mailbox() { return client.ask("api/mail/info")["data"]["mails"]; }
    // Returns the changes to the player.
    Json claimReward(int index) {
        return client.ask("api/mail/get_mail_award",
                          Json::object({{"mail_index", index}}))["update_userInfo"];
    }
    void putIntoMailbox(const Json& mails) { client.change(Json::object({{"mails", mails}}).write()); }

    // Empties the mailbox and wins a battle with this team. Returns the senders of the mails that arrive.
    Senders sendersAfterVictory(const char* team) {
        putIntoMailbox(Json::list());
        const Json battle =
            Json::object({{"type", "replay"}, {"city", "0"}, {"stage", 4}, {"team", Json::parse(team)}});
        client.change(Json::object({{"battle", battle}}).write());
        client.ask("api/dungeon/end", R"({"dungeon_type":"replay","win":true,"city_id":"0"})");
        const Json mails = mailbox();
        Senders senders;
        for (const Json& mail : mails.items()) senders.push_back(mail["sender"].text());
        return senders;
    }

    TestServer server;
    TestClient client{server};
};

Json mailWithGold(int id, std::int64_t expires) {
    return Json::object({{"id", id}, {"expires", expires}, {"award", Json::object({{"coin", 1}})}});
}

}  // namespace

// A victory raises the favour of all cards in the team. Here, each card is one victory away from the next
// level.
TEST_F(Mails, ComeFromCardsWhenTheirFavourReachesTheNextLevel) {
    client.change(
        R"({"cards":{"1_card":{"exp":9},"2_card":{"exp":39,"favor":1},"3_card":{"exp":119,"favor":2}}})");
    EXPECT_EQ(sendersAfterVictory(R"(["1_card","","",""])"), Senders{"Rowan Gatewarden"});
    EXPECT_EQ(sendersAfterVictory(R"(["1_card","2_card","3_card",""])"),
              Senders{"Sela Greenbow and Osric Lampkeeper"});
}

TEST_F(Mails, ComeFromACityWhenThePlayersReputationThereRises) {
    client.change(R"({"cities":{"0":{"reputation":197}}})");  // one victory below level 3
    EXPECT_EQ(sendersAfterVictory(R"(["1_card","","",""])"), Senders{"The Bellringers"});
    EXPECT_EQ(client.stored()["cities"]["0"]["lv"], 3);
    EXPECT_EQ(sendersAfterVictory(R"(["1_card","","",""])"), Senders{});
}

// Players who had conquered all cities before this mail existed get it at their next login.
TEST_F(Mails, ThankPlayersOnceForConqueringAllCities) {
    const auto conquer = [this](const char* city) {
        const Json cities = Json::object({{city, Json::object({{"status", conquered}})}});
        client.change(Json::object({{"cities", cities}}).write());
    };
    conquer("4");
    client.logIn();
    EXPECT_TRUE(mailbox().empty()) << "other cities are not conquered yet";
    for (const char* city : {"0", "1", "2", "3"}) conquer(city);
    for (int logins = 0; logins < 2; ++logins) client.logIn();
    const Json mails = mailbox();
    ASSERT_EQ(mails.size(), 1);
    EXPECT_EQ(mails[0]["type"], "city_4");
}

// The mailbox is full, and only its oldest mail has a reward. The mail about the purchase must not replace
// this one.
TEST_F(Mails, AreKeptInAFullMailboxIfTheyHaveRewards) {
    Json::List mails(mailboxSize, Json::object({{"id", 900}, {"expires", 1800000000}}));
    mails[0].set("award", Json::object({{"coin", 1}}));
    putIntoMailbox(mails);
    client.ask("api/shop/shopping",
               R"({"shop_type":"diamond","index":"1","payway":"test","orderid":"order 1"})");
    advanceClock(server, 60 * day);  // mails with a reward are kept for a year
    client.logIn();
    const Json kept = mailbox();
    ASSERT_EQ(kept.size(), mailboxSize);
    EXPECT_EQ(kept[0]["type"], "first_charge") << kept.write();
    EXPECT_EQ(kept[mailboxSize - 1]["award"]["coin"], 1);

    const int gold = client.stored()["coin"].integer();
    constexpr int goldForFirstPurchase = 2000;
    EXPECT_EQ(claimReward(mailboxSize - 1)["coin"], gold + 1);
    EXPECT_EQ(claimReward(0)["coin"], gold + 1 + goldForFirstPurchase);
}

// Older versions of the server kept mails for only 30 days, so stored mails may still have this limit.
TEST_F(Mails, AreKeptForMoreThanAMonthIfTheyHaveRewards) {
    const auto oldMail = [](const char* type) {
        return mailWithGold(3, testNoon + 30 * day).set("type", type).set("created", testNoon);
    };
    putIntoMailbox(Json::list({oldMail("war"), oldMail("city_0")}));
    client.change(R"({"counts":{"mails":3}})");  // so the next mail gets the id 4
    client.ask("api/charactor/init_charactor", R"({"name":"Tansy","picture":1})");  // sends a mail
    advanceClock(server, 40 * day);
    client.logIn();
    const Json mails = mailbox();
    ASSERT_EQ(mails.size(), 3) << mails.write();
    EXPECT_EQ(mails[0]["type"], "welcome");
    EXPECT_EQ(mails[0]["award"], Json::parse(R"({"coin":300,"diamond":50})"));
    EXPECT_EQ(mails[1]["type"], "city_0");
    EXPECT_EQ(mails[2]["type"], "war") << "a mail stays even if its reward is no longer in the tables";

    const int gold = client.stored()["coin"].integer();
    EXPECT_EQ(claimReward(0)["coin"], gold + 300) << "the reward of the welcome mail";
}

TEST_F(Mails, ExpiredOnesAreDeletedFirst) {
    constexpr int extendedId = 1, expiredId = 30;
    constexpr std::int64_t yesterday = testNoon - day, inFiveDays = testNoon + 5 * day;
    Json mails = Json::list();
    // An older version of the server kept this mail for only a month. Now, mails with a reward are kept for a
    // year after "created", so this one has not expired. The other mails have no such date.
    mails.add(mailWithGold(extendedId, yesterday).set("type", "city_0").set("created", testNoon - 31 * day));
    for (int id = extendedId + 1; id <= mailboxSize; ++id)
        mails.add(mailWithGold(id, id == expiredId ? yesterday : inFiveDays));
    putIntoMailbox(mails);
    client.ask("api/charactor/init_charactor", R"({"name":"Tansy","picture":1})");  // sends a mail
    const Json stored = client.stored()["mails"];
    EXPECT_EQ(stored.size(), mailboxSize);
    EXPECT_EQ(stored[0]["id"], extendedId);
    for (const Json& mail : stored.items()) EXPECT_NE(mail["id"], expiredId);
}

// The player comes back after a hundred days, and the client still shows the rewards of the old event.
TEST_F(Mails, ContainTheUnclaimedRewardsOfAnEvent) {
    client.change(R"({"drawnCards":70,"drawAwardsTaken":[1]})");
    client.logIn();
    advanceClock(server, 100 * day);
    EXPECT_EQ(client.ask("api/activity/get_gachaward", R"({"step":0})")["error_msg"],
              "This event is over. Your rewards are in your mail.");
    EXPECT_EQ(client.stored()["mails"].items().back()["type"], "draws");
    EXPECT_EQ(mailbox()[0]["award"], Json::parse(R"({"coin":300,"diamond":60})"));
    EXPECT_TRUE(client.stored()["drawAwardsTaken"].empty());
}
