#include <algorithm>

#include "BoardFixture.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"

extern "C" __attribute__((weak)) size_t __sanitizer_get_current_allocated_bytes();

namespace {

// Battles with the cards and skills of the game, played by two computers. A number decides about all of one.
class Battles : public BoardTest {
protected:
    Battles() {
        data->cardConfig = table("card_config.json");
        data->skillConfig = table("skill_config.json");
        data->aniConfig = table("ani_config.json");
        data->createAllCardData();
        for (CardBase* card : data->allCardBase) {
            card->attack = {12};
            card->defense = {2};
            card->hp = {15};
            card->maxmp = {2};
        }
        data->pvpMaxRound = mostRounds;
    }

    void prepare(int number) {
        Random::seed(static_cast<uint32_t>(number));
        isDuel = number % 2 == 0;  // with a clock, against a computer that takes its time
        data->isPvpAiFight = isDuel;
        data->fightType = isDuel ? FightType::Ladder : FightType::ChallengeRoom;
        names.clear();
        for (Master* side : {data->specialMaster, data->enemyMaster}) {
            std::vector<std::string> ids;
            for (int i = 0; i < 4; ++i) ids.push_back(any(data->allCardBase)->id);
            side->nature.fill(50);
            giveTeam(side, ids);
            names += (names.empty() ? "" : " against ");
            for (const std::string& id : ids) names += id + " ";
        }
    }

    void giveTeam(Master* side, const std::vector<std::string>& ids) {
        if (!side->army) side->setArmy(owned(new Army));
        side->createArmy(ids, side->army, side != data->enemyMaster, {5, 5, 5, 5});
    }

    template <class T>
    static T any(const std::vector<T>& list) {
        return list[Random::arc4random() % list.size()];
    }

    // A careless player: he touches whatever he may at any moment, and lets his time run out now and then.
    void play() {
        auto* skills = SkillManage::getInstance();
        if (skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite()) {
            const Pick pick = skills->skillArray[skills->currentIndex]->anyPick();
            if (pick.card) return battle->SelectTargetCard(pick.card);
            return drag(pick.gem->getRow(), pick.gem->getCol(), pick.gem->getRow(), pick.gem->getCol());
        }
        const int row = static_cast<int>(Random::arc4random() % 8),
                  col = static_cast<int>(Random::arc4random() % 7);
        if (Random::arc4random() % 8 == 0) drag(row, col, row, col + 1);
        for (CardSprite* card : std::vector(battle->ownArmy->cards)) {
            if (Random::arc4random() % 4 == 0) battle->OpenTargeCP_Skill(card);
        }
        if (isDuel && Random::arc4random() % 50 != 0) return;
        if (battle->maySwap()) battle->AILogic(nullptr);
    }

    void checkBoard() {
        for (int cell = 0; cell < board::cells; ++cell) {
            SushiSprite* gem = battle->sushiMatrix[cell];
            ASSERT_TRUE(gem) << cell;
            ASSERT_EQ(gem->getCellIndex(), cell);
            if (gem->isBusy()) continue;
            ASSERT_EQ(gem->getPosition(), battle->positionOfItem(cell / 8, cell % 8));
        }
    }

    static constexpr int mostRounds = 200;
    std::string names;
    bool isDuel = false;
};

class WholeBattleTest : public Battles, public testing::WithParamInterface<int> {};

TEST_P(WholeBattleTest, ComesToAnEnd) {
    prepare(GetParam());
    SCOPED_TRACE(names);
    enter();
    int round = 0, waited = 0;
    while (battle->isFightActive && data->roundCount < mostRounds) {
        seconds(0.1);
        play();
        if (battle->isBoardSettled) checkBoard();
        if (HasFatalFailure()) return;
        waited = data->roundCount == std::exchange(round, data->roundCount) ? waited + 1 : 0;
        ASSERT_LT(waited, 3000) << "round " << round << ", stage " << battle->gameStage << ", idle "
                                << SkillManage::getInstance()->isIdle << ", shown "
                                << SkillManage::getInstance()->isSkillEffectOver << ", settled "
                                << battle->isBoardSettled << ", over " << battle->isActionOver << ", passes "
                                << battle->isTurnPass;
    }
    EXPECT_LT(data->roundCount, mostRounds);
}

INSTANTIATE_TEST_SUITE_P(Seeds, WholeBattleTest, testing::Range(1, 11));

// --- One after the other

class BattlesInARow : public Battles {
protected:
    std::string cards() {
        std::string text;
        for (Army* army : {battle->ownArmy, battle->enemyMaster->army}) {
            for (CardSprite* card : army->cards) {
                text += card->id;
                for (int value : {card->getCurrentAttack(true), card->getCurrentArror(true),
                                  card->getCurrentHp(true), card->getCurrentMagic(true), card->mp})
                    text += " " + std::to_string(value);
                text += "\n";
            }
        }
        return text;
    }
    std::string gems() {
        std::string text;
        for (int line = board::side; line-- > 0;) text += row(line) + "\n";
        return text;
    }

    void leave() {
        battle->removeFromParent();
        seconds(0.1);
        const auto* skills = SkillManage::getInstance();
        std::vector<const SkillBase*> all(skills->skillArray.begin(), skills->skillArray.end());
        all.push_back(skills);
        for (const SkillBase* one : all) {
            EXPECT_FALSE(one->myArmy || one->enemyArmy || one->table || one->haveCardSprite);
        }
        EXPECT_FALSE(data->effectOffset || data->battleEffectNode);
    }

    // Twenty seconds of a battle, which is then left as it is. Tells how it began and how it stood.
    std::string course(int number) {
        prepare(number);
        enter();
        std::string seen = cards();
        for (int i = 0; i < 200 && battle->isFightActive; ++i) {
            seconds(0.1);
            play();
        }
        seen += cards() + gems() + "turn " + std::to_string(data->roundCount);
        leave();
        return seen;
    }
};

TEST_F(BattlesInARow, LeaveNothingBehind) {
    if (!__sanitizer_get_current_allocated_bytes) GTEST_SKIP() << "only the address sanitizer counts bytes";
    constexpr int kinds = 10;
    for (CardBase* card : data->allCardBase) card->f_maxmp = 3;  // they cast often
    std::vector<std::string> first;
    for (int i = 0; i < kinds; ++i) first.push_back(course(i));
    for (int i = 0; i < kinds; ++i) course(i);  // lists have grown as long as they get
    const int objects = Ref::living(), observers = NotificationCenter::getInstance()->observers();
    const size_t bytes = __sanitizer_get_current_allocated_bytes();
    for (int i = 0; i < 180; ++i) ASSERT_EQ(course(i % kinds), first[static_cast<size_t>(i % kinds)]) << i;
    EXPECT_EQ(Ref::living(), objects);
    EXPECT_EQ(NotificationCenter::getInstance()->observers(), observers);
    EXPECT_LT(__sanitizer_get_current_allocated_bytes(), bytes + 1024);
}

// These grant hit points, magic and attack to cards like some of them.
TEST_F(BattlesInARow, TeamsOfOtherScreensGrantNothing) {
    const std::vector<std::string> ids{"10_card", "24_card", "4_card", "15_card"};
    for (CardBase* card : data->allCardBase) card->favor = 3;
    auto start = [&] {
        for (Master* side : {data->specialMaster, data->enemyMaster}) giveTeam(side, ids);
        enter();
        std::string seen = cards();
        leave();
        return seen;
    };
    const std::string alone = start();
    EXPECT_TRUE(alone.starts_with("10_card 13 2 27 2 0")) << alone;
    std::array<Army, 10> teams;
    for (Army& team : teams) data->myMaster->createArmy(ids, &team, true);
    EXPECT_EQ(start(), alone);
}

TEST_F(BattlesInARow, SkillsWaitForTheirEventWhateverTheFavour) {
    for (Master* side : {data->specialMaster, data->enemyMaster}) giveTeam(side, {"9_card"});
    enter();
    EXPECT_EQ(own(0)->favor, 0);
    EXPECT_EQ(own(0)->triggerArray.size(), 1u);
    EXPECT_EQ(enemy(0)->triggerArray.size(), 1u);
    leave();
}

// A flag that gives 2 attack.
TEST_F(BattlesInARow, FlagsHelpTheCardsOfTheirCity) {
    const std::vector<std::string> ids{"10_card", "9_card"};  // the first is of that city
    auto* city = new CurentCityData;
    city->cityId = "1";
    city->teamSkills = {"61_skill"};
    data->allCityData.pushBack(city);
    city->release();
    data->myMaster->setTeams({owned(new Army)});
    data->myMaster->teams[0]->name = "1";
    struct Case {
        const char* what;
        bool isConquered;
        int fightType;
        const char* arenaFlag;
        int attack;
    };
    for (const Case& c : {Case{"a city of his", true, FightType::ChallengeRoom, "", 14},
                          {"one that he has lost", false, FightType::ChallengeRoom, "", 12},
                          {"an arena run without a flag", true, FightType::Arena, "", 12},
                          {"an arena run with one", true, FightType::Arena, "1", 14}}) {
        SCOPED_TRACE(c.what);
        city->status = c.isConquered ? 2 : 0;
        data->fightType = c.fightType;
        data->arenaTeamIndex = c.arenaFlag;
        for (Master* side : {data->specialMaster, data->enemyMaster}) giveTeam(side, ids);
        data->enemyMaster->army->name = "1";
        enter();
        EXPECT_EQ(own(0)->getCurrentAttack(true), c.attack);
        EXPECT_EQ(own(1)->getCurrentAttack(true), 12);
        EXPECT_EQ(enemy(0)->getCurrentAttack(true), 14) << "whoever holds the city";
        leave();
    }
}

}  // namespace
