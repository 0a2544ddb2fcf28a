#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/Opponents.h"
#include "Parse/TestTables.h"
#include "StateFixture.h"

namespace {

// Returns the ids and levels of the cards by slot, and "-" for an empty slot: "1_card:3 - 2_card:5 -".
std::string cardsBySlot(const Army* army) {
    std::array<std::string, Army::slots> texts;
    texts.fill("-");
    for (const CardSprite* card : army->cards) {
        texts.at(static_cast<size_t>(card->arrayID)) = card->id + ":" + std::to_string(card->lv);
    }
    return texts[0] + " " + texts[1] + " " + texts[2] + " " + texts[3];
}

// A player or an opponent (`Master`) and their teams. The test data gives the player cards 1 to 4.
class MasterTest : public StateTest {
protected:
    MasterTest() { data->initTestData(); }
};

TEST_F(MasterTest, AnArmyCanHaveEmptySlots) {
    struct Case {
        std::vector<std::string> ids;
        std::vector<int> levels;
        const char* cards;
    };
    const Case cases[] = {
        {{"1_card", "", "2_card"}, {3, 4, 5}, "1_card:3 - 2_card:5 -"},
        {{"1_card", "2_card"}, {3}, "1_card:3 2_card:1 - -"},
        {{"unknown", "2_card"}, {3, 4}, "- 2_card:4 - -"},
        {{}, {1}, "- - - -"},
        {{"1_card", "2_card", "3_card", "4_card", "5_card"}, {}, "1_card:1 2_card:1 3_card:1 4_card:1"},
    };
    Army army;
    for (const Case& c : cases) {
        data->enemyMaster->createArmy(c.ids, &army, false, c.levels);
        EXPECT_EQ(cardsBySlot(&army), c.cards);
    }
}

TEST_F(MasterTest, APlayersArmyContainsOnlyTheirOwnCards) {
    Army army;
    data->myMaster->cards[1]->lv = 7;
    // Without `isMine`, `createArmy` takes the player's own cards with their levels. Card 5 is not one of
    // them.
    data->myMaster->createArmy({"2_card", "5_card", "1_card"}, &army);
    EXPECT_EQ(cardsBySlot(&army), "2_card:7 - 1_card:1 -");
}

// The cards of an old army wait in `releaseCardList` until `tryDestoryCard` frees them.
TEST_F(MasterTest, CardsOfAnOldArmyAreDestroyedOnce) {
    data->tryDestoryCard();
    AutoreleasePool::drain();
    const RefPtr<Node> field = Node::create();
    const int objects = Ref::living();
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
    EXPECT_EQ(Ref::living(), objects);
}

// The address sanitizer reports armies that are destroyed twice or never.
TEST_F(MasterTest, NewTeamsReplaceTheSavedOnes) {
    auto teamWith = [&](const char* id) {
        const RefPtr<Army> army = owned(new Army);
        data->myMaster->createArmy({id}, army, true);
        return army;
    };
    Master* player = data->myMaster;
    player->curTeamIndex = 1;
    player->setTeams({teamWith("5_card"), teamWith("6_card")});
    EXPECT_EQ(cardsBySlot(player->army), "6_card:1 - - -");

    player->setTeams({teamWith("7_card")});
    EXPECT_EQ(cardsBySlot(player->army), "6_card:1 - - -")
        << "There is no new second team, so the old one stays.";

    player->curTeamIndex = 0;
    data->initMyteamCardData();
    EXPECT_EQ(cardsBySlot(player->army), "7_card:1 - - -");
    player->setArmy(teamWith("8_card"));
    player->setTeams({});
    EXPECT_EQ(cardsBySlot(player->army), "8_card:1 - - -");
}

TEST_F(MasterTest, ACopiedPlayerHasCopiesOfTheirTeams) {
    data->arenaSelectedCards = {"", "9_card"};
    RefPtr<Master> copy = owned(new Master(data->myMaster));
    EXPECT_EQ(cardsBySlot(copy->army), "1_card:1 2_card:1 3_card:1 4_card:1");
    EXPECT_EQ(cardsBySlot(copy->arenaArmy), "- 9_card:1 - -");
    EXPECT_NE(copy->army, data->myMaster->army);

    data->myMaster->curTeamIndex = 99;  // invalid, so the current team is copied
    copy = owned(new Master(data->myMaster));
    EXPECT_EQ(cardsBySlot(copy->army), "1_card:1 2_card:1 3_card:1 4_card:1");

    // Some challenge rooms lend the player a team for the battle. It belongs to the `specialMaster`.
    data->specialMaster = owned(new Master);
    data->specialMaster->army = owned(new Army);
    data->specialMaster->createArmy({"", "8_card", "6_card"}, data->specialMaster->army, true);
    data->specialMaster->cardLevels = {1, 2, 3, 4};
    copy = owned(new Master(data->myMaster));
    EXPECT_EQ(cardsBySlot(copy->army), "- 8_card:2 6_card:3 -");
}

TEST_F(MasterTest, ANewOpponentDoesNotInheritThePreviousOpponentsCapital) {
    data->enemyMaster->capital = "1";
    createOpponentArmy(data->enemyMaster, {}, {});
    EXPECT_EQ(data->enemyMaster->capital, "");
}

TEST_F(MasterTest, TheTestBattleWorksWithoutAServer) {
    // If you add a card or a skill to `TestTables.cpp`, update these numbers.
    constexpr size_t cardsInTable = 41;
    constexpr int skillsInTable = 45;
    constexpr size_t cardLevels = 15;
    constexpr int columnsOfASkillRow = 20;
    constexpr int manySurges = 500;

    data->initTestData();  // a second time, which must not add anything
    EXPECT_EQ(data->myMaster->teams.size(), 1u);
    EXPECT_EQ(data->myMaster->cards.size(), 4u);
    EXPECT_EQ(data->allCardBase.size(), cardsInTable);
    EXPECT_EQ(data->skillConfig.json().size(), skillsInTable);
    EXPECT_EQ(cardsBySlot(data->enemyMaster->army), "1_card:1 2_card:1 3_card:1 4_card:1");
    EXPECT_EQ(data->enemyMaster->nature[5], manySurges);
    for (CardBase* card : data->allCardBase) {
        EXPECT_EQ(card->hp.size(), cardLevels) << card->id;
        for (const std::string& skill : card->skill) {
            for (Json row : data->skillConfig.json()[skill]["parms"].items())
                EXPECT_EQ(row.size(), columnsOfASkillRow) << skill;
            EXPECT_GT(data->skillConfig.json()[skill]["parms"].size(), 0) << skill;
        }
    }
}

TEST_F(MasterTest, AfterTheTestBattleThePlayersOwnDataIsBack) {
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
    EXPECT_EQ(cardsBySlot(side->army), "1_card:1 2_card:1 3_card:1 4_card:1")
        << "The test battle lends its own cards.";
    data->leaveTestData();
    EXPECT_EQ(player->cards.size(), 1u);
    EXPECT_EQ(player->teams, std::vector<RefPtr<Army>>{team});
    EXPECT_EQ(cardsBySlot(player->army), "- 1_card:1 - -");
}

// Otherwise, the game would store them as the server's tables.
TEST_F(MasterTest, ALoginRemovesTheTablesOfTheTestBattle) {
    data->leaveTestData();
    data->cardConfig.clear();
    data->skillConfig.clear();
    data->languageConfig.clear();
    data->initTestData();
    data->beginPlayer();
    EXPECT_TRUE(data->cardConfig.empty());
    EXPECT_TRUE(data->skillConfig.empty());
    EXPECT_TRUE(data->languageConfig.empty());
}

}  // namespace
