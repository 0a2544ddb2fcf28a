#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/Opponents.h"
#include "Parse/TestTables.h"
#include "StateFixture.h"

namespace {

// Cards by slot: "1_card:lv1 - 2_card:lv3".
std::string line(const Army* army) {
    std::string text;
    for (int slot = 0; slot < 4; ++slot) {
        std::string found = "-";
        for (const CardSprite* card : army->cards) {
            if (card->arrayID == slot) found = card->id + ":" + std::to_string(card->lv);
        }
        text += (slot ? " " : "") + found;
    }
    return text;
}

class MasterTest : public StateTest {
protected:
    MasterTest() { data->initTestData(); }
};

TEST_F(MasterTest, AnArmyKeepsItsEmptySlots) {
    struct Case {
        std::vector<std::string> ids;
        std::vector<int> levels;
        const char* line;
    };
    const Case cases[] = {
        {{"1_card", "", "2_card"}, {3, 4, 5}, "1_card:3 - 2_card:5 -"},
        {{"1_card", "2_card"}, {3}, "1_card:3 2_card:1 - -"},
        {{"nobody", "2_card"}, {3, 4}, "- 2_card:4 - -"},
        {{}, {1}, "- - - -"},
        {{"1_card", "2_card", "3_card", "4_card", "5_card"}, {}, "1_card:1 2_card:1 3_card:1 4_card:1"},
    };
    Army army;
    for (const Case& one : cases) {
        data->enemyMaster->createArmy(one.ids, &army, false, one.levels);
        EXPECT_EQ(line(&army), one.line);
        EXPECT_LE(army.cards.size(), 4u);
    }
    // The player's own cards: only those he has.
    data->myMaster->cards[1]->lv = 7;
    data->myMaster->createArmy({"2_card", "5_card", "1_card"}, &army);
    EXPECT_EQ(line(&army), "2_card:7 - 1_card:1 -");
}

TEST_F(MasterTest, CardsThatAnArmyGivesUpAreFreedOnce) {
    data->tryDestoryCard();
    AutoreleasePool::drain();
    RefPtr<Node> field = Node::create();
    int before = Ref::living();
    {
        Army army;
        data->myMaster->createArmy({"1_card", "2_card"}, &army, true);
        data->myMaster->createArmy({"3_card"}, &army, true);
        EXPECT_EQ(data->releaseCardList.size(), 2u);
        field->addChild(army.cards[0]);
    }
    EXPECT_EQ(data->releaseCardList.size(), 3u);
    data->tryDestoryCard();
    AutoreleasePool::drain();
    EXPECT_TRUE(data->releaseCardList.empty());
    EXPECT_TRUE(field->getChildren().empty());
    EXPECT_EQ(Ref::living(), before);
}

// The address checks see an army that is freed twice, or not at all.
TEST_F(MasterTest, SavedTeamsAreReplacedWhole) {
    auto team = [&](const char* id) {
        const RefPtr<Army> army = owned(new Army);
        data->myMaster->createArmy({id}, army, true);
        return army;
    };
    Master* player = data->myMaster;
    player->curTeamIndex = 1;
    player->setTeams({team("5_card"), team("6_card")});
    EXPECT_EQ(line(player->army), "6_card:1 - - -");

    player->setTeams({team("7_card")});  // no second team any more: the old one fights on
    EXPECT_EQ(line(player->army), "6_card:1 - - -");

    player->curTeamIndex = 0;
    data->initMyteamCardData();
    EXPECT_EQ(line(player->army), "7_card:1 - - -");
    player->setArmy(team("8_card"));
    player->setTeams({});
    EXPECT_EQ(line(player->army), "8_card:1 - - -");
}

TEST_F(MasterTest, ABattleFightsWithACopyOfTheTeam) {
    data->arenaSelectedCards = {"", "9_card"};
    RefPtr<Master> copy = new Master(data->myMaster);
    copy->release();
    EXPECT_EQ(line(copy->army), "1_card:1 2_card:1 3_card:1 4_card:1");
    EXPECT_EQ(line(copy->arenaArmy), "- 9_card:1 - -");
    EXPECT_NE(copy->army, data->myMaster->army);

    data->myMaster->curTeamIndex = 99;  // no such team: the one that he has now
    copy = new Master(data->myMaster);
    copy->release();
    EXPECT_EQ(line(copy->army), "1_card:1 2_card:1 3_card:1 4_card:1");

    data->specialMaster = owned(new Master);
    data->specialMaster->army = owned(new Army);
    data->specialMaster->createArmy({"", "8_card", "6_card"}, data->specialMaster->army, true);
    data->specialMaster->cardLevels = {1, 2, 3, 4};
    copy = new Master(data->myMaster);
    copy->release();
    EXPECT_EQ(line(copy->army), "- 8_card:2 6_card:3 -");
}

TEST_F(MasterTest, ACapitalHelpsOnlyTheOpponentWhoseItIs) {
    data->enemyMaster->capital = "1";
    meetArmy(data->enemyMaster, {}, {});
    EXPECT_EQ(data->enemyMaster->capital, "");
}

TEST_F(MasterTest, TheTestBattleNeedsNoServer) {
    data->initTestData();  // another one finds its team again
    EXPECT_EQ(data->myMaster->teams.size(), 1u);
    EXPECT_EQ(data->myMaster->cards.size(), 4u);
    EXPECT_EQ(data->allCardBase.size(), 41u);
    EXPECT_EQ(data->skillConfig.json().size(), 45);
    EXPECT_EQ(line(data->enemyMaster->army), "1_card:1 2_card:1 3_card:1 4_card:1");
    EXPECT_EQ(data->enemyMaster->nature[5], 500);
    for (CardBase* card : data->allCardBase) {
        EXPECT_EQ(card->hp.size(), 15u) << card->id;
        for (const std::string& skill : card->skill) {
            for (Json row : data->skillConfig.json()[skill]["parms"].items())
                EXPECT_EQ(row.size(), 20) << skill;
            EXPECT_GT(data->skillConfig.json()[skill]["parms"].size(), 0) << skill;
        }
    }
}

TEST_F(MasterTest, AfterTheTestBattleThePlayerHasHisOwnAgain) {
    data->leaveTestData();
    EXPECT_TRUE(data->cardConfig.empty());
    data->cardConfig = testCardTable();
    data->createAllCardData();
    Master* player = data->myMaster;
    player->cards.pushBack(CardSprite::create("1_card", true));
    player->cards[0]->setCardBase(data->getTargetIndexCardBase("1_card"));
    player->cards[0]->lv = 8;
    const RefPtr<Army> team = owned(new Army);
    player->createArmy({"", "1_card"}, team, true);
    player->setTeams({team});

    data->initTestData();
    auto side = owned(new Master(player));
    EXPECT_EQ(line(side->army), "1_card:1 2_card:1 3_card:1 4_card:1") << "a test battle lends all its cards";
    data->leaveTestData();
    EXPECT_EQ(player->cards.size(), 1u);
    EXPECT_EQ(player->teams, std::vector<RefPtr<Army>>{team});
    EXPECT_EQ(line(player->army), "- 1_card:1 - -");

    // Nor does a login after it find its tables: they would be kept as the server's.
    data->cardConfig.clear();
    data->skillConfig.clear();
    data->languageConfig.clear();
    data->initTestData();
    data->beginPlayer();
    EXPECT_TRUE(data->cardConfig.empty() && data->skillConfig.empty() && data->languageConfig.empty());
}

}  // namespace
