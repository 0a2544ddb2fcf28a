/*
 * Plays battles without a person, by alternating a tenth of a second of game time with random
 * moves from `play`. `prepare` seeds the shared random numbers and picks both teams, `enter`
 * starts the battle, and the tests then step it until it ends or a limit is reached. Since the
 * moves, the teams and the game draw from the same seeded source, one number stands for one course
 * of a battle. The series tests rely on this: they turn the state of cards and gems into text and
 * compare it between battles, which shows whether an earlier battle has left something behind.
 */
#include <algorithm>

#include "BoardFixture.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"

// Being weak, this symbol may stay undefined when the program is linked. Its address is then null,
// which the leak test checks before calling it.
extern "C" __attribute__((weak)) size_t __sanitizer_get_current_allocated_bytes();

namespace {

// Battles between a simulated player and the computer, with the cards and skills of the game. Each battle has
// a number, which is the seed of all its random numbers.
class SimulatedBattleTest : public BoardTest {
protected:
    // Gives all cards the same basic values, so that differences in a battle come from skills and
    // bonuses. The expected numbers in the tests below build on them, such as 13 attack as 12 + 1.
    SimulatedBattleTest() {
        data->cardConfig = table("card_config.json");
        data->skillConfig = table("skill_config.json");
        data->aniConfig = table("ani_config.json");
        data->createAllCardData();
        for (CardBase* card : data->allCardBase) {
            card->attack = {12};
            card->defense = {2};
            card->hp = {15};
            card->maxmp = {2};  // magic
        }
        data->pvpMaxRound = maxRounds;
    }

    // The seed has to be set before the cards are drawn, because the draws use up random numbers
    // too. For example, 4 gives a duel of type `Ladder` and 3 a `ChallengeRoom` battle. The same
    // card can be drawn more than once, also for both sides.
    void prepare(int number) {
        Random::seed(static_cast<uint32_t>(number));
        isDuel = number % 2 == 0;  // duels limit the time of a turn
        data->isPvpAiFight = isDuel;
        data->fightType = isDuel ? FightType::Ladder : FightType::ChallengeRoom;
        teams.clear();
        for (Master* side : {data->specialMaster, data->enemyMaster}) {
            std::vector<std::string> ids;
            for (int i = 0; i < 4; ++i) ids.push_back(randomOf(data->allCardBase)->id);
            side->nature.fill(50);
            giveTeam(side, ids);
            teams += (teams.empty() ? "" : "against ");
            for (const std::string& id : ids) teams += id + " ";
        }
    }

    // An army that the side already has is filled again instead of being replaced. There is one
    // level for each of up to four ids.
    void giveTeam(Master* side, const std::vector<std::string>& ids) {
        if (!side->army) side->setArmy(owned(new Army));
        const bool isOwn = side != data->enemyMaster;
        const std::vector<int> levels{5, 5, 5, 5};
        side->createArmy(ids, side->army, isOwn, levels);
    }

    template <class T>
    static T randomOf(const std::vector<T>& list) {
        return list[Random::arc4random() % list.size()];
    }

    // Uses up one random number per call, so adding, removing or reordering calls changes the
    // course of all simulated battles. `times` must not be 0.
    static bool happensOnceIn(uint32_t times) { return Random::arc4random() % times == 0; }

    // A careless player, who swaps gems and casts skills at random moments. In a duel, their time often runs
    // out.
    void play() {
        // A skill that waits for its target comes first: this call only picks the target and
        // returns, without any other move.
        auto* skills = SkillManage::getInstance();
        if (skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite()) {
            const Pick pick = skills->skillArray[skills->currentIndex]->anyPick();
            if (pick.card) return battle->SelectTargetCard(pick.card);
            const int row = pick.gem->getRow(), col = pick.gem->getCol();
            return drag(row, col, row, col);  // a tap
        }
        const int row = static_cast<int>(Random::arc4random() % board::side);
        // One less than the width, so that `col + 1` in the swap below is still on the board.
        const int col = static_cast<int>(Random::arc4random() % (board::side - 1));  // has a neighbour
        if (happensOnceIn(8)) drag(row, col, row, col + 1);
        // Loops over a copy, so that the loop stays valid if casting a skill changes the army's
        // list of cards.
        for (CardSprite* card : std::vector(battle->ownArmy->cards)) {
            if (happensOnceIn(4)) battle->OpenTargeCP_Skill(card);
        }
        // With ten calls per second of game time, a duel gets past this line about once in five
        // seconds.
        if (isDuel && !happensOnceIn(50)) return;
        if (battle->maySwap()) battle->AILogic(nullptr);
    }

    // The assertions only leave this function, so the caller has to check `HasFatalFailure`
    // itself. Busy gems must still be in the right cell, but may be drawn elsewhere.
    void checkBoard() {
        for (int cell = 0; cell < board::cells; ++cell) {
            SushiSprite* gem = battle->sushiMatrix[cell];
            ASSERT_TRUE(gem) << cell;
            ASSERT_EQ(gem->getCellIndex(), cell);
            if (gem->isBusy()) continue;
            ASSERT_EQ(gem->getPosition(), battle->positionOfItem(board::rowOf(cell), board::colOf(cell)));
        }
    }

    // Serves both as the game's own limit for duels and as the limit at which `EveryBattleEnds`
    // gives up.
    static constexpr int maxRounds = 200;
    // Both teams as text, shown when a test fails, such as "9_card 4_card 10_card 9_card against "
    // and four more ids.
    std::string teams;
    bool isDuel = false;
};

class WholeBattleTest : public SimulatedBattleTest, public testing::WithParamInterface<int> {};

TEST_P(WholeBattleTest, EveryBattleEnds) {
    prepare(GetParam());
    SCOPED_TRACE(teams);
    enter();
    constexpr int longestRound = 3000;  // in steps of a tenth of a second
    int round = 0, stepsOfRound = 0;
    while (battle->isFightActive && data->roundCount < maxRounds) {
        playFor(0.1);
        play();
        if (battle->isBoardSettled) checkBoard();
        if (HasFatalFailure()) return;
        // Counts the steps since the round last changed. 3000 steps are 300 seconds of game time,
        // after which the battle counts as stuck.
        stepsOfRound = data->roundCount == round ? stepsOfRound + 1 : 0;
        round = data->roundCount;
        ASSERT_LT(stepsOfRound, longestRound) << "The battle does not continue. Round " << round << ", stage "
                                              << battle->gameStage << ". " << battle->whatHoldsItUp();
    }
    // The loop also stops at the limit of rounds, and a battle that got that far has not ended by
    // itself.
    EXPECT_LT(data->roundCount, maxRounds);
}

// The end of the range is excluded, so the seeds are 1 to 10, half of them duels.
INSTANTIATE_TEST_SUITE_P(Seeds, WholeBattleTest, testing::Range(1, 11));

// --- Several battles, one after the other

class BattleSeriesTest : public SimulatedBattleTest {
protected:
    // Returns the ids and values of all cards: "10_card 13 2 27 2 0" has 13 attack, 2 armour, 27 hit points,
    // 2 magic and no energy.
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
        for (int line = 0; line < board::side; ++line) text += row(line) + "\n";
        return text;
    }

    // Removes the battle and lets a moment pass before checking. The skills and the game data
    // outlive a battle, so a pointer that they keep would refer to objects of the old one in the
    // next.
    void leave() {
        battle->removeFromParent();
        playFor(0.1);
        const auto* skills = SkillManage::getInstance();
        std::vector<const SkillBase*> all(skills->skillArray.begin(), skills->skillArray.end());
        all.push_back(skills);
        for (const SkillBase* one : all) {
            EXPECT_FALSE(one->myArmy);
            EXPECT_FALSE(one->enemyArmy);
            EXPECT_FALSE(one->table);
            EXPECT_FALSE(one->haveCardSprite);
        }
        EXPECT_FALSE(data->effectOffset);
        EXPECT_FALSE(data->battleEffectNode);
    }

    // Plays the first 20 seconds of a battle and leaves it. Returns its cards at the start and at the end,
    // the gems and the round.
    std::string playStart(int number) {
        // Seeds again on each call, so the same number must return the same text, whatever was
        // played before.
        prepare(number);
        enter();
        std::string course = cards();
        for (int i = 0; i < 200 && battle->isFightActive; ++i) {
            playFor(0.1);
            play();
        }
        course += cards() + gems() + "round " + std::to_string(data->roundCount);
        leave();
        return course;
    }
};

TEST_F(BattleSeriesTest, ABattleLeaksNothingAndDoesNotAffectTheNext) {
    if (!__sanitizer_get_current_allocated_bytes) GTEST_SKIP() << "Only the address sanitizer counts bytes.";
    constexpr int battles = 10;
    for (CardBase* card : data->allCardBase) card->f_maxmp = 3;  // energy; they cast often
    std::vector<std::string> courses;
    for (int i = 0; i < battles; ++i) courses.push_back(playStart(i));
    for (int i = 0; i < battles; ++i) playStart(i);  // after this, reused lists do not grow any more
    // Measured only after each battle has been played twice, so that lists and caches filled on
    // first use do not count as leaks.
    const int objects = Ref::living(), observers = NotificationCenter::getInstance()->observers();
    const size_t bytes = __sanitizer_get_current_allocated_bytes();
    // Plays each of the ten battles 18 more times and compares it with its first course.
    for (int i = 0; i < 180; ++i) {
        ASSERT_EQ(playStart(i % battles), courses[static_cast<size_t>(i % battles)]) << i;
    }
    EXPECT_EQ(Ref::living(), objects);
    EXPECT_EQ(NotificationCenter::getInstance()->observers(), observers);
    // Spread over 180 battles, 1024 bytes are less than 6 per battle, so even a tiny leak in each
    // one exceeds the limit.
    EXPECT_LT(__sanitizer_get_current_allocated_bytes(), bytes + 1024);
}

// Some cards give bonuses to their whole team. Other screens create teams, too.
TEST_F(BattleSeriesTest, OnlyTheTeamsOfABattleGiveBonuses) {
    const std::vector<std::string> ids{"10_card", "24_card", "4_card", "15_card"};  // with such bonuses
    for (CardBase* card : data->allCardBase) card->favor = 3;
    auto start = [&] {
        for (Master* side : {data->specialMaster, data->enemyMaster}) giveTeam(side, ids);
        enter();
        const std::string values = cards();
        leave();
        return values;
    };
    const std::string values = start();
    // The own army comes first in the text. Its first card has 12 + 1 attack and 15 + 12 hit
    // points.
    EXPECT_TRUE(values.starts_with("10_card 13 2 27 2 0"))
        << "1 attack and 12 hit points from the team. " << values;
    std::array<Army, 10> teams;
    // These ten teams never enter a battle. If creating them registered their bonuses anywhere,
    // the values of the next battle would differ.
    for (Army& team : teams) data->myMaster->createArmy(ids, &team, true);
    EXPECT_EQ(start(), values);
}

TEST_F(BattleSeriesTest, TheTriggersOfAMainSkillNeedNoFavour) {
    constexpr const char* hasATriggerSkill = "9_card";
    for (Master* side : {data->specialMaster, data->enemyMaster}) giveTeam(side, {hasATriggerSkill});
    enter();
    EXPECT_EQ(own(0)->favor, 0);
    EXPECT_EQ(own(0)->triggerArray.size(), 1u);
    EXPECT_EQ(enemy(0)->triggerArray.size(), 1u);
    leave();
}

// A team can carry the flag of a city that the player owns. This flag gives 2 attack to the cards of its
// city.
TEST_F(BattleSeriesTest, AFlagStrengthensTheCardsOfItsCity) {
    constexpr const char *ofThisCity = "10_card", *ofAnotherCity = "9_card", *givesTwoAttack = "61_skill";
    constexpr int attack = 12;
    auto* city = new CurentCityData;
    city->cityId = "1";
    city->teamSkills = {givesTwoAttack};
    data->allCityData.pushBack(city);
    // The list keeps the city alive from here on, so the pointer can still be used in the loop
    // below.
    city->release();
    data->myMaster->setTeams({owned(new Army)});
    // The name of a team is matched with `cityId`, so this team carries the flag of the city
    // above.
    data->myMaster->teams[0]->name = "1";
    struct Case {
        const char* what;
        bool isConquered;
        int fightType;
        const char* arenaFlag;
        int bonus;
    };
    // Outside the arena, the flag counts only while the city is conquered. In the arena,
    // `arenaTeamIndex` decides: "" gives 12 attack and "1" gives 12 + 2.
    for (const Case& c : {Case{"the player owns the city", true, FightType::ChallengeRoom, "", 2},
                          {"the player has lost the city", false, FightType::ChallengeRoom, "", 0},
                          {"an arena team without a flag", true, FightType::Arena, "", 0},
                          {"an arena team with this flag", true, FightType::Arena, "1", 2}}) {
        SCOPED_TRACE(c.what);
        city->status = c.isConquered ? CityStatus::Conquered : CityStatus::Closed;
        data->fightType = c.fightType;
        data->arenaTeamIndex = c.arenaFlag;
        for (Master* side : {data->specialMaster, data->enemyMaster}) {
            giveTeam(side, {ofThisCity, ofAnotherCity});
        }
        // Set in each round of the loop, after `giveTeam` has filled the army and before the
        // battle starts.
        data->enemyMaster->army->name = "1";
        enter();
        EXPECT_EQ(own(0)->getCurrentAttack(true), attack + c.bonus);
        EXPECT_EQ(own(1)->getCurrentAttack(true), attack);
        EXPECT_EQ(enemy(0)->getCurrentAttack(true), attack + 2) << "The enemy's flag does not need the city.";
        leave();
    }
}

}  // namespace
