// Tests everything that the server draws at random: card packs, chests, and the cards of an arena run. Each
// test draws so often that it practically never fails by chance.
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "ProjectFile.h"
#include "RequestCases.h"
#include "StoredPlayer.h"
#include "server/store/Tables.h"

namespace {

class RandomRewards : public testing::Test {
protected:
    RandomRewards() { client.logInAs(grownPlayer); }

    const Tables tables{madeTables};
    TestServer server;
    TestClient client{server};
};

enum Quality { grey, green, blue, purple, orange };  // named after the cards' frames

// The number of packs opened since the last purple card, and since the last orange card.
struct PacksWithout {
    int purple, orange;
};

class CardPacks : public RandomRewards {
protected:
    // The server's counters for `PacksWithout`. Quality 3 is `purple`, and 4 is `orange`.
    static constexpr const char *withoutPurple = "packs_without_3", *withoutOrange = "packs_without_4";

    // Gives the player a pack and opens it. Returns the quality of its best card.
    int bestCardInPack(const char* type, PacksWithout packs) {
        changePlayer(client, [&](Player& player) {
            player.counts["first_pack_coin"] = 1;  // the first pack is the same for everybody
            player.counts[withoutPurple] = packs.purple;
            player.counts[withoutOrange] = packs.orange;
            player.items = {{"gachacoin_item", 1}, {"gachadiamond_item", 1}};
        });
        const Json pack = client.ask("api/gacha/gacha", Json::object({{"gacha_type", type}}))["data"];
        contents.insert(pack.write());
        int best = grey;
        for (const std::string& card : pack["get_cards"].texts())
            best = std::max(best, tables.card(card)->quality);
        return best;
    }

    std::set<std::string> contents;  // of all packs so far
};

}  // namespace

// The notice board promises a blue card or better in every diamond pack, a purple one after at most nine
// packs without one, and an orange one after at most 39.
TEST_F(CardPacks, ContainTheGuaranteedCards) {
    const struct {
        const char* type;
        PacksWithout packs;
        int lowestBest, highestBest;  // the range for the quality of the best card
    } cases[] = {
        {.type = "coin", .packs = {.purple = 0, .orange = 0}, .lowestBest = grey, .highestBest = purple},
        {.type = "diamond", .packs = {.purple = 0, .orange = 0}, .lowestBest = blue, .highestBest = orange},
        {.type = "diamond", .packs = {.purple = 9, .orange = 9}, .lowestBest = purple, .highestBest = orange},
        {.type = "diamond",
         .packs = {.purple = 0, .orange = 39},
         .lowestBest = orange,
         .highestBest = orange}};
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << test.type << " " << test.packs.purple << " " << test.packs.orange);
        contents.clear();
        for (int i = 0; i < 20; ++i) {
            const int best = bestCardInPack(test.type, test.packs);
            EXPECT_GE(best, test.lowestBest);
            EXPECT_LE(best, test.highestBest);
        }
        EXPECT_GT(contents.size(), 10u) << "the other cards are random";
    }
}

TEST_F(CardPacks, ResetTheGuaranteeCounterAfterAPurpleOrOrangeCard) {
    constexpr PacksWithout purpleIsNext{.purple = 9, .orange = 1}, orangeIsNext{.purple = 9, .orange = 39};
    std::set<int> drawn;
    for (int i = 0; i < 10; ++i) {
        for (const PacksWithout& packs : {purpleIsNext, orangeIsNext}) {
            const int best = bestCardInPack("diamond", packs);
            auto counts = storedPlayer(client).counts;
            if (best == purple) {
                EXPECT_EQ(counts[withoutPurple], 0);
            }
            if (best == orange) {
                EXPECT_EQ(counts[withoutOrange], 0);
            } else {
                EXPECT_GT(counts[withoutOrange], 0);
            }
            drawn.insert(best);
        }
    }
    EXPECT_TRUE(drawn.contains(purple));
    EXPECT_TRUE(drawn.contains(orange));
}

TEST_F(RandomRewards, AFloorChestContainsACardFromItsCity) {
    constexpr const char* firstFloor = R"({"city_id":"0","floor":"1"})";
    std::set<std::string> found;
    for (int i = 0; i < 12; ++i) {
        changePlayer(client, [](Player& player) {
            Floor& floor = player.cities["0"].floors["1"];
            floor.status = Floor::completed;
            floor.claims = 3;
        });
        const Json shown = client.ask("api/dungeon/show_challenge_floor_award", firstFloor)["data"]["award"];
        const Json reply = client.ask("api/dungeon/get_challenge_floor_award", firstFloor);
        const CardInfo* card = tables.card(reply["data"]["award"]["card"][0][0].text());
        ASSERT_TRUE(card) << reply.write();
        EXPECT_EQ(card->id, shown["card"][0][0].text()) << "the player gets the card that was shown before";
        EXPECT_TRUE(reply["update_userInfo"]["cards"].has(card->id)) << reply.write();
        EXPECT_EQ(card->camp, 0) << "the cards of a city have its number as their camp";
        EXPECT_GE(card->quality, green);
        EXPECT_LE(card->quality, purple);
        found.insert(card->id);
    }
    EXPECT_GT(found.size(), 1u);
}

// There are four kinds of chests, from "a" to "d". The rarest has a chance of one in thirty.
TEST_F(RandomRewards, LadderVictoriesBringAllKindsOfChests) {
    constexpr std::size_t kinds = 4;
    constexpr int mostVictories = 600;
    std::map<std::string, Json> contentOfKind;
    for (int i = 0; i < mostVictories && contentOfKind.size() < kinds; ++i) {
        changePlayer(client, [](Player& player) {
            player.battle.type = Battle::ladder;
            player.chests[0].status = Chest::running;
            player.chests[1].status = Chest::empty;  // the new chest is put here
        });
        const Json reply =
            client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":true,"is_bot":true})");
        const std::string kind = reply["data"]["get_timingbox"]["quality"].text();
        contentOfKind[kind] = storedPlayer(client).chests[1].award;
    }
    EXPECT_EQ(contentOfKind.size(), kinds);
    EXPECT_LT(contentOfKind["a"]["heroSoul"].integer(), contentOfKind["d"]["heroSoul"].integer());
    EXPECT_TRUE(contentOfKind["d"].has("card"));
}

// If a draft contained a card twice, the offer after the run would sell the same card twice.
TEST_F(RandomRewards, AnArenaDraftNeverContainsACardTwice) {
    for (int run = 0; run < 10; ++run) {
        changePlayer(client, [](Player& player) { player.pve.step = ArenaRun::none; });
        const Json pools = client.ask("api/arena/check_arena", R"({"kind":"pve"})")["data"]["cards_pool"];
        std::set<std::string> offered;
        for (const Json& pool : pools.items()) {
            for (const std::string& card : pool.texts())
                EXPECT_TRUE(offered.insert(card).second) << card << " appears twice in " << pools.write();
        }
        EXPECT_FALSE(offered.empty());
    }
}
