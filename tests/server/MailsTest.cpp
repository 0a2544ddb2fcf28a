// Which mails players get, and how long the server keeps them. A mailbox has room for 60 mails.
#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "RequestCases.h"
#include "StoredPlayer.h"
#include "TestClock.h"

namespace {

constexpr int mailboxSize = 60;

using Senders = std::vector<std::string>;

class Mails : public testing::Test {
protected:
    Mails() { client.logInAs(grownPlayer); }

    // Returns the mails that the client shows, the newest first. The stored mails have the opposite order.
    Json mailbox() { return client.ask("api/mail/info")["data"]["mails"]; }
    // Returns the player's gold after claiming the reward of a mail. `index` is its position in `mailbox`.
    int goldAfterClaiming(int index) {
        const Json request = Json::object({{"mail_index", index}});
        return client.ask("api/mail/get_mail_award", request)["update_userInfo"]["coin"].integer();
    }
    void putIntoMailbox(std::vector<Mail> mails) {
        changePlayer(client, [&](Player& player) { player.mails = std::move(mails); });
    }
    // The server sends the welcome mail when the player chooses a name.
    void getWelcomeMail() { client.ask("api/charactor/init_charactor", R"({"name":"Tansy","picture":1})"); }

    // Empties the mailbox and wins a battle with this team. Returns the senders of the mails that arrive.
    Senders sendersAfterVictory(const Slots& team) {
        changePlayer(client, [&](Player& player) {
            player.mails.clear();
            player.battle.type = Battle::replay;
            player.battle.city = "0";
            player.battle.stage = 4;
            player.battle.team = team;
        });
        client.ask("api/dungeon/end", R"({"dungeon_type":"replay","win":true,"city_id":"0"})");
        const Json mails = mailbox();
        Senders senders;
        for (const Json& mail : mails.items()) senders.push_back(mail["sender"].text());
        return senders;
    }

    TestServer server;
    TestClient client{server};
};

// Returns a mail with a reward of one gold.
Mail mailWithGold(int id, Seconds expires) {
    Mail mail;
    mail.id = id;
    mail.expires = expires;
    mail.award = Json::object({{"coin", 1}});
    return mail;
}

}  // namespace

// --- Which mails players get

// A victory raises the favour of all cards in the team.
TEST_F(Mails, ComeFromCardsWhenTheirFavourReachesTheNextLevel) {
    changePlayer(client, [](Player& player) {
        // Each card is one victory away from the next level.
        player.cards["1_card"].exp = 9;
        player.cards["2_card"].exp = 39;
        player.cards["2_card"].favor = 1;
        player.cards["3_card"].exp = 119;
        player.cards["3_card"].favor = 2;
    });
    EXPECT_EQ(sendersAfterVictory({"1_card"}), Senders{"Rowan Gatewarden"});
    EXPECT_EQ(sendersAfterVictory({"1_card", "2_card", "3_card"}),
              Senders{"Sela Greenbow and Osric Lampkeeper"});
}

TEST_F(Mails, ComeFromACityWhenItsReputationLevelRises) {
    constexpr int oneVictoryBelowLevel3 = 197;
    changePlayer(client, [](Player& player) { player.cities["0"].reputation = oneVictoryBelowLevel3; });
    EXPECT_EQ(sendersAfterVictory({"1_card"}), Senders{"The Bellringers"});
    EXPECT_EQ(storedPlayer(client).cities["0"].lv, 3);
    EXPECT_EQ(sendersAfterVictory({"1_card"}), Senders{});
}

// Players who had conquered all cities before this mail existed get it at their next login.
TEST_F(Mails, ThankPlayersOnceForConqueringAllCities) {
    const auto conquer = [this](const char* city) {
        changePlayer(client, [&](Player& player) { player.cities[city].status = City::conquered; });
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

// The player comes back after a hundred days, and the client still shows the rewards of the old event.
TEST_F(Mails, ContainTheUnclaimedRewardsOfAnEvent) {
    changePlayer(client, [](Player& player) {
        player.drawnCards = 70;
        player.drawAwardsTaken = {1};
    });
    client.logIn();
    advanceClock(server, 100 * day);
    EXPECT_EQ(client.ask("api/activity/get_gachaward", R"({"step":0})")["error_msg"],
              "This event is over. Your rewards are in your mail.");
    const Player player = storedPlayer(client);
    EXPECT_EQ(player.mails.back().type, "draws");
    EXPECT_EQ(player.mails.back().award, Json::parse(R"({"coin":300,"diamond":60})"));
    EXPECT_TRUE(player.drawAwardsTaken.empty());
}

// --- How long mails are kept

// The mail about a purchase must not replace the only mail with a reward, although that one is the oldest.
TEST_F(Mails, AreKeptInAFullMailboxIfTheyHaveRewards) {
    constexpr Seconds farFuture = 1'800'000'000;
    constexpr int newest = 0, oldest = mailboxSize - 1;  // in `mailbox`
    constexpr int anyId = 900;
    Mail withoutReward;
    withoutReward.id = anyId;
    withoutReward.expires = farFuture;
    std::vector<Mail> mails(mailboxSize, withoutReward);
    mails.front() = mailWithGold(anyId, farFuture);  // stored mails begin with the oldest one
    putIntoMailbox(mails);
    client.ask("api/shop/shopping",
               R"({"shop_type":"diamond","index":"1","payway":"test","orderid":"order 1"})");
    advanceClock(server, 60 * day);  // mails with a reward are kept for a year
    client.logIn();
    const Json kept = mailbox();
    ASSERT_EQ(kept.size(), mailboxSize);
    EXPECT_EQ(kept[newest]["type"], "first_charge") << kept.write();
    EXPECT_EQ(kept[oldest]["award"]["coin"], 1);

    constexpr int goldForFirstPurchase = 2000;
    const int gold = storedPlayer(client).coin;
    EXPECT_EQ(goldAfterClaiming(oldest), gold + 1);
    EXPECT_EQ(goldAfterClaiming(newest), gold + 1 + goldForFirstPurchase);
}

// Older versions of the server kept mails for only 30 days, so stored mails may still have this limit.
TEST_F(Mails, AreKeptForMoreThanAMonthIfTheyHaveRewards) {
    const auto oldMail = [](int id, const char* type) {
        Mail mail = mailWithGold(id, testNoon + 30 * day);
        mail.type = type;
        mail.created = testNoon;
        return mail;
    };
    putIntoMailbox({oldMail(1, "war"), oldMail(2, "city_0")});
    changePlayer(client, [](Player& player) { player.counts["mails"] = 2; });  // the next id is 3
    getWelcomeMail();
    advanceClock(server, 40 * day);
    client.logIn();
    const Json mails = mailbox();
    ASSERT_EQ(mails.size(), 3) << mails.write();
    EXPECT_EQ(mails[0]["type"], "welcome");
    EXPECT_EQ(mails[0]["award"], Json::parse(R"({"coin":300,"diamond":50})"));
    EXPECT_EQ(mails[1]["type"], "city_0");
    EXPECT_EQ(mails[2]["type"], "war") << "a mail stays even if its reward is no longer in the tables";

    const int gold = storedPlayer(client).coin;
    EXPECT_EQ(goldAfterClaiming(0), gold + 300);
    EXPECT_EQ(goldAfterClaiming(2), gold + 301);
    EXPECT_EQ(mailbox().size(), 2) << "the mail \"war\" is empty now, and older than a month";

    // For the rest of the year, an event ends every week, and the player claims its reward from the mail.
    for (int weeks = 0; weeks < 46; ++weeks) {
        advanceClock(server, week);
        changePlayer(client, [](Player& player) {
            player.drawnCards = 70;
            player.drawAwardEnds = 0;
        });
        client.logIn();
        ASSERT_EQ(mailbox()[0]["type"], "draws");
        goldAfterClaiming(0);
    }
    constexpr int fromLastMonth = 5, sentOnlyOnce = 2;
    EXPECT_EQ(mailbox().size(), fromLastMonth + sentOnlyOnce);
}

TEST_F(Mails, MakeRoomForNewOnesOnceExpired) {
    constexpr int extendedId = 1, expiredId = 30;
    constexpr Seconds yesterday = testNoon - day, nextWeek = testNoon + week;
    std::vector<Mail> mails;
    for (int id = 1; id <= mailboxSize; ++id) mails.push_back(mailWithGold(id, nextWeek));
    mails[expiredId - 1].expires = yesterday;
    // An older version of the server kept this mail for only a month. Now, mails with a reward are kept for a
    // year after `created`, so this one has not expired. The other mails have no `created`.
    mails[extendedId - 1].expires = yesterday;
    mails[extendedId - 1].created = testNoon - 31 * day;
    putIntoMailbox(mails);
    getWelcomeMail();
    const std::vector<Mail> stored = storedPlayer(client).mails;
    ASSERT_EQ(stored.size(), mailboxSize);
    EXPECT_EQ(stored[0].id, extendedId);
    for (const Mail& mail : stored) EXPECT_NE(mail.id, expiredId);
}
