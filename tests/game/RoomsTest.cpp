#include <functional>

#include "BoardFixture.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "NetWork/NetworkManager.h"
#include "Tools/ParseData.h"
#include "engine/base/NotificationCenter.h"

namespace {

using Team = std::vector<std::string>;

// The challenge rooms, with the enemies and the parameters of their table. Their battles stand still: turns
// begin and cards fall when the test says so.
class RoomsTest : public BoardTest {
protected:
    RoomsTest() {
        // Whom the rooms ask for, and cards named after what they are.
        const std::tuple<const char*, int, int, std::vector<int>> cards[] = {
            {"1_card", 9, 9, {0}},    {"4_card", 9, 9, {0}}, {"7_card", 9, 9, {0}}, {"red", 9, 9, {1}},
            {"green", 9, 9, {2}},     {"brown", 9, 9, {3}},  {"yellow", 9, 9, {4}}, {"motley", 9, 9, {3, 4}},
            {"Thornwick", 1, 9, {0}}, {"second", 2, 9, {0}}, {"third", 3, 9, {0}},  {"Cinderhold", 4, 9, {0}},
            {"human", 9, 0, {0}},     {"spirit", 9, 7, {0}}, {"nobody", 9, 9, {}},
        };
        for (const auto& [id, camp, race, colours] : cards) {
            CardBase* card = define(id);
            card->camp = camp;
            card->race = race;
            card->type = colours;
        }
    }
    ~RoomsTest() override {
        GuankaManager::getInstance()->createGuanka("");
        NetworkManager::getInstance()->forgetRequests();
    }

    CardBase* define(const std::string& id) {
        if (CardBase* known = data->getCardBaseById(id)) return known;
        auto* card = new CardBase(*data->allCardBase[0]);
        card->id = id;
        data->allCardBase.push_back(card);
        return card;
    }
    void enlist(Master* side, const Team& ids, bool isMine) {
        for (const std::string& id : ids) define(id);
        side->setArmy(owned(new Army));
        side->createArmy(ids, side->army, isMine);
    }

    Json rowOf(const std::string& room) const {
        return rooms[std::to_string(room[0] - '1')][room.substr(2, 1)]["rooms"][room.substr(4)];
    }
    void choose(const std::string& room, Team team = {"red", "green"}) {
        if (battle) battle->removeFromParent();
        seconds(1.0 / 60);
        Team enemies{"53_card", "53_card"};
        data->presetCardIds.clear();
        if (const Json row = rowOf(room)) {
            enemies.clear();
            for (const Json& enemy : row["enemy"].items()) enemies.push_back(enemy[0].text());
            row.get("params", data->presetCardIds);
        }
        if (room == "1_1_1") team = {"104_card", "2_card", "3_card", "4_card"};
        for (const char* id : {"53_card", "5017_card"}) define(id);
        enlist(data->specialMaster, team, true);
        enlist(data->myMaster, team, true);
        enlist(data->enemyMaster, enemies, false);
        data->roundCount = 0;
        script->levelId = room;
        script->createGuanka(room);
        enter();
        tickByHand();
        seconds(1);
        tickByHand();
    }

    // All turns up to this one begin. The player has the odd ones.
    void turn(int last) {
        while (data->roundCount < last && battle->isFightActive) {
            data->isMyTurn = data->roundCount % 2 == 0;
            battle->announcedSide = OpenBattle::Side::None;
            data->isMyTurn ? battle->MyTurnAtcion() : battle->EnemyTurnAtcion();
            if (!data->isMyTurn || !gem(0, 0)) continue;
            battle->isBoardSettled = true;
            battle->gameStage = BattleStage::OwnBegin;
            battle->GameStageManager(0);
        }
    }
    void fall(CardSprite* card) {
        ASSERT_TRUE(card);
        card->isLeave = true;  // at once, without a show
        NotificationCenter::getInstance()->postNotification("cmd_fightremovedeadcard", card);
    }
    // Sweeps the field, of both waves where there are two. The report is sent and answered.
    void win() {
        while (battle->isFightActive && !battle->enemyMaster->army->cards.empty()) fall(enemy(0));
        answer();
    }
    void lose() {
        while (!battle->ownArmy->cards.empty()) fall(own(0));
        answer();
    }
    void answer() {
        for (int i = 0; battle->isFightActive && i < 50; ++i) seconds(0.1);  // the last deaths are seen
        EXPECT_FALSE(battle->isFightActive);
        asksForAward =
            ParseData::getInstance()->requestText.find("\"get_ext_award\":true") != std::string::npos;
        NotificationCenter::getInstance()->postNotification("cmd_endfight");
    }

    bool isPassed() { return data->isFightWin && script->getISSatisfy(); }

    JsonDocument rooms{"rooms", table("challenge_config.json")};
    GuankaManager* script = GuankaManager::getInstance();
    bool asksForAward = false;
};

TEST_F(RoomsTest, ARefusedSurrenderForfeitsNothing) {
    choose("2_2_1", {"yellow", "red"});
    battle->QuitGame(nullptr);
    EXPECT_FALSE(battle->isFightActive);
    NotificationCenter::getInstance()->postNotification("cmd_connecterrornotback");
    ASSERT_TRUE(battle->isFightActive);
    win();
    EXPECT_TRUE(isPassed() && asksForAward);
}

TEST_F(RoomsTest, TheNextBattleIsNoneOfTheRooms) {
    choose("1_1_4");  // nobody may fall
    data->fightType = FightType::Conquest;
    choose("1_1_4");
    fall(own(0));
    EXPECT_TRUE(script->getISSatisfy());
}

TEST_F(RoomsTest, WhoIsBroughtDecides) {
    struct Floor {
        const char* places;
        Team passes, fails;
    };
    const Floor floors[] = {
        {"1_3_3", {"yellow", "red"}, {"yellow", "motley"}},
        {"1_4_1", {"human", "nobody"}, {"human", "spirit"}},
        {"2_1_", {"red", "1_card"}, {"red", "7_card"}},
        {"2_2_", {"yellow", "red"}, {"yellow", "motley"}},
        {"2_3_", {"yellow", "motley"}, {"yellow", "brown"}},
        {"2_4_", {"Thornwick", "Thornwick"}, {"Thornwick", "second"}},
        {"3_1_", {"7_card", "red"}, {"1_card", "red"}},
        {"3_2_", {"brown", "red"}, {"brown", "green"}},
        {"3_3_", {"second", "second"}, {"third", "second"}},
        {"4_1_", {"red", "4_card"}, {"red", "7_card"}},
        {"4_2_", {"red", "7_card"}, {"red", "4_card"}},
        {"4_3_", {"brown", "green"}, {"brown", "red"}},
        {"4_4_", {"third", "third"}, {"third", "Cinderhold"}},
        {"5_2_", {"spirit", "nobody"}, {"spirit", "human"}},
        {"5_3_", {"yellow", "red"}, {"motley", "red"}},
        {"5_4_", {"Cinderhold", "Cinderhold"}, {"Cinderhold", "Thornwick"}},
    };
    for (const Floor& floor : floors) {
        const std::string place = floor.places;
        for (int number = 1; number <= 5; ++number) {
            const std::string room = place.size() == 5 ? place : place + std::to_string(number);
            SCOPED_TRACE(room);
            for (const Team& team : {floor.passes, floor.fails}) {
                choose(room, team);
                win();
                EXPECT_EQ(isPassed(), team == floor.passes);
                EXPECT_EQ(asksForAward, team == floor.passes);
            }
            choose(room, floor.passes);
            lose();
            EXPECT_FALSE(isPassed());
            EXPECT_FALSE(asksForAward);
            if (room == place) break;
        }
    }
}

TEST_F(RoomsTest, WhoIsTooSlowGetsNothingMore) {
    const std::pair<const char*, int> limits[] = {
        {"1_2_3", 50},  {"1_3_2", 40}, {"3_4_1", 50}, {"3_4_2", 70}, {"3_4_3", 80}, {"3_4_4", 90},
        {"3_4_5", 100}, {"5_1_1", 30}, {"5_1_2", 45}, {"5_1_3", 60}, {"5_1_4", 75}, {"5_1_5", 90},
    };
    for (const auto& [room, last] : limits) {
        const Json wish = rowOf(room)["ext_term_desc"][0];
        EXPECT_EQ(wish.text(), "Win by turn " + std::to_string(last)) << room;
        for (int turns : {last, last + 1}) {
            SCOPED_TRACE(std::string(room) + " in turn " + std::to_string(turns));
            choose(room);
            turn(turns);
            win();
            EXPECT_EQ(isPassed(), turns == last);
            EXPECT_EQ(asksForAward, turns == last);
        }
    }
}

// The rooms of the first city that have a story.
class StoriesTest : public RoomsTest {
protected:
    CardSprite* bound() {
        for (CardSprite* card : battle->enemyMaster->army->cards) {
            if (card->IShaveTargetDebuff(Status::Cirrus)) return card;
        }
        return nullptr;
    }
    void fillBoard() {
        battle->IsOpenUpdateLogic(true);
        awaitStage(BattleStage::OwnAction);
        tickByHand();
    }
    void cast(CardSprite* card) {
        script->Pass_UseSkillEndCheck(card);
        seconds(3);
    }
    void feed(int greenGems) {
        if (!battle->sushiMatrix[board::cells - 1]) fillBoard();
        for (int cell = 0; cell < board::cells && greenGems > 0; ++cell) {
            SushiSprite* one = battle->sushiMatrix[cell];
            if (!one || one->isClearing) continue;
            one->setImgIndex(GemColour::Green);
            one->setIsNeedRemove(true);
            --greenGems;
        }
        battle->removeSushi();
    }
    size_t enemies() { return battle->enemyMaster->army->cards.size(); }
};

TEST_F(StoriesTest, EachHasAWayToPassAndOneToFail) {
    struct Case {
        const char* room;
        std::function<void()> passes, fails;  // what comes before the victory
    };
    const auto nothing = [] {};
    const Case cases[] = {
        {"1_1_1",
         [&] {
             turn(13);
             EXPECT_EQ(enemies(), 0u);
         },
         [&] {
             turn(3);
             fall(own(1));
             turn(14);
             EXPECT_EQ(enemies(), 4u);
         }},
        {"1_1_2",
         [&] {
             fillBoard();
             turn(3);
             fall(bound());
             turn(5);
             fall(bound());
         },
         [&] {
             fillBoard();
             turn(3);
             fall(bound());
         }},
        {"1_1_3",
         [&] {
             turn(2);
             for (int i = 0; i < 2; ++i) cast(enemy(0));
             EXPECT_EQ(enemies(), 2u);
         },
         [&] {
             turn(2);
             cast(enemy(0));
             turn(42);
             cast(enemy(0));
         }},
        {"1_1_4", nothing, [&] { fall(own(0)); }},
        {"1_1_5",
         [&] {
             turn(1);
             feed(5);
             turn(3);
             feed(3);
             turn(4);
             EXPECT_EQ(enemies(), 3u);
         },
         [&] {
             turn(1);
             feed(7);
             turn(4);
             EXPECT_EQ(enemies(), 4u);
         }},
        {"1_2_1", nothing, nullptr},
        {"1_2_2", nothing, nullptr},
        {"1_2_4", [&] { fall(own(1)); }, [&] { fall(own(0)); }},
        {"1_2_5", nothing, [&] { enemy(1)->id = "a sheep"; }},
        {"1_3_1",
         [&] {
             turn(3);
             fall(enemy(0));
             turn(19);
             fall(enemy(0));
             turn(20);
         },
         [&] {
             turn(10);
             seconds(1);
             EXPECT_EQ(enemies(), 3u);
         }},
        {"1_3_4",
         [&] {
             fall(enemy(2));
             fall(enemy(0));
         },
         [&] {
             fall(enemy(0));
             fall(enemy(0));
         }},
        {"1_3_5",
         [&] {
             fall(enemy(1));
             EXPECT_EQ(enemies(), 3u);
         },
         [&] { fall(enemy(0)); }},
        {"1_4_2",
         [&] {
             for (int i = 1; i <= 3; ++i) {
                 fall(enemy(0));
                 turn(10 * i);
             }
         },
         [&] {
             fall(enemy(0));
             turn(20);
         }},
        {"1_4_3",
         [&] {
             turn(17);
             kill(own(0));
             turn(18);
         },
         [&] {
             turn(15);
             kill(own(0));
             turn(17);
         }},
        {"1_4_4", nothing, nullptr},
        {"1_4_5",
         [&] {
             turn(70);
             while (enemies() > 1) fall(enemy(0));
             fall(enemy(0));
             turn(90);
         },
         [&] { turn(71); }},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.room);
        for (bool passes : {true, false}) {
            const auto& play = passes ? one.passes : one.fails;
            if (!play) continue;  // only a defeat fails it
            choose(one.room, {"red", "green", "yellow"});
            play();
            win();
            EXPECT_TRUE(data->isFightWin);
            EXPECT_EQ(isPassed(), passes);
            EXPECT_EQ(asksForAward, passes);
        }
        choose(one.room, {"red", "green", "yellow"});
        lose();
        EXPECT_FALSE(isPassed());
        EXPECT_FALSE(asksForAward);
    }
}

}  // namespace
