/*
 * Checks how a card's attack, armour, life and magic are computed, lost, restored and reported. A
 * card has its own values and, in beBuffData, bonuses on top of them; the getters return the total
 * when called with true and the own value with false. Damage runs through Formula, statuses
 * through the card's debuffArray, and synBeBuffData collects the bonuses again. Several tests walk
 * through tables of cases, often with a new card for each case so that no loss or status carries
 * over.
 */
#include <climits>

#include "BattleFixture.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSendData.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "Parse/TestTables.h"
#include "engine/ui/Text.h"

namespace {

// The cards of these tests start with 7 attack, 5 armour, 20 hit points and no magic.
using CardValuesTest = BattleTest;

struct Bonus {
    int armour = 0, hp = 0, magic = 0;
};

// Gives the card a bonus that lasts as long as its giver lives.
std::shared_ptr<BeBuffData> giveBonus(CardSprite* card, Bonus values, CardSprite* giver) {
    auto bonus = std::make_shared<BeBuffData>();
    bonus->addArror = values.armour;
    bonus->addHp = values.hp;
    bonus->addMagic = values.magic;
    bonus->isBuffActive = true;
    bonus->ownerCard = giver;
    card->beBuffData->beBuffArray.push_back(bonus);
    // The bonuses are collected into the card's totals first, because the next call records those
    // totals as the maximum that can be restored later.
    card->beBuffData->synBeBuffData();
    card->beBuffData->updateMaxBeBuffData();
    return bonus;
}
void giveBonus(CardSprite* card, Bonus values) {
    giveBonus(card, values, card);
}

TEST_F(CardValuesTest, EachTypeOfDamageReducesArmourOrLife) {
    using Hurt = void (Formula::*)(int, CardSprite*);
    const Hurt normalDamage = &Formula::hurt_normalF, trueDamage = &Formula::hurt_trueF,
               armourDamage = &Formula::hurt_PoJiaF;
    constexpr int noStatus = -1;
    // The defaults describe a card without any loss, so a case names only what changes. The
    // initializers below must follow the order of these members, and shownDamage can copy amount
    // only because amount is declared before it.
    struct Case {
        const char* what;
        Hurt hurt;
        int amount;
        Bonus bonus = {};
        int status = noStatus;
        int armourLeft = 5, hpLeft = 20;
        int shownDamage = amount;
    };
    // With the bonus, 5 + 2 armour and 20 + 3 life face 12 damage: armour takes 7 and life 5,
    // which leaves 18. Armour damage does not go on to life, so 20 against 5 armour still leaves
    // 20 life. The shown number is the full amount, even beyond what the card had, but 0 behind a
    // shield.
    const Case cases[] = {
        {.what = "less damage than armour", .hurt = normalDamage, .amount = 3, .armourLeft = 2},
        {.what = "more damage than armour", .hurt = normalDamage, .amount = 8, .armourLeft = 0, .hpLeft = 17},
        {.what = "no damage", .hurt = normalDamage, .amount = 0},
        {.what = "a frozen target",
         .hurt = normalDamage,
         .amount = 3,
         .status = Status::Frozen,
         .armourLeft = 2},
        {.what = "the bonus is lost first",
         .hurt = normalDamage,
         .amount = 12,
         .bonus = {.armour = 2, .hp = 3},
         .armourLeft = 0,
         .hpLeft = 18},
        {.what = "a shield absorbs all damage",
         .hurt = normalDamage,
         .amount = 99,
         .status = Status::DivineShield,
         .shownDamage = 0},
        {.what = "true damage ignores armour",
         .hurt = trueDamage,
         .amount = 4,
         .status = Status::Frozen,
         .hpLeft = 16},
        {.what = "a shield absorbs true damage",
         .hurt = trueDamage,
         .amount = 4,
         .status = Status::DivineShield,
         .shownDamage = 0},
        {.what = "armour damage",
         .hurt = armourDamage,
         .amount = 20,
         .status = Status::Frozen,
         .armourLeft = 0},
        {.what = "armour damage with a bonus",
         .hurt = armourDamage,
         .amount = 3,
         .bonus = {.armour = 2},
         .armourLeft = 4},
        {.what = "deadly damage", .hurt = trueDamage, .amount = 25, .hpLeft = 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        CardSprite* target = addCard();
        giveBonus(target, c.bonus);
        if (c.status != noStatus) giveStatus(target, c.status);

        (Formula::getInstance()->*c.hurt)(c.amount, target);

        EXPECT_EQ(target->getCurrentArror(true), c.armourLeft);
        EXPECT_EQ(target->getCurrentHp(true), c.hpLeft);
        EXPECT_EQ(target->hurtNumArray, std::vector<int>{c.shownDamage});
        EXPECT_EQ(target->isLive, c.hpLeft > 0);
        EXPECT_TRUE(target->debuffArray.empty()) << "A hit ends both frost and the shield.";
        EXPECT_TRUE(target->isCanAttack && target->isCanSkill && !target->isDivineShield);
        target->removeFromParent();
    }
}

TEST_F(CardValuesTest, DamageUsesTheAttackersValues) {
    CardSprite *striker = addCard(0), *target = addCard(4);
    striker->currentAttack = 6;
    striker->currentMagic = 2;
    Formula* formula = Formula::getInstance();

    // The 3 is added to the attack of 6. Armour takes 5 of these 9 points and life the other 4, so
    // 20 becomes 16.
    formula->hurt_normalF(striker, target, 3);
    EXPECT_EQ(target->getCurrentHp(true), 16);
    EXPECT_EQ(target->attacker, striker);

    target->attacker = nullptr;
    formula->hurt_trueM(striker, target);
    EXPECT_EQ(target->getCurrentHp(true), 14);
    EXPECT_EQ(target->attacker, nullptr) << "True magic damage does not set the attacker.";

    for (int i = 0; i < 50; ++i) {
        target->hurtNumArray.clear();
        // Without this refill, the 14 hit points left would not last for 50 hits of 2 to 4.
        target->setCurrentHp(100, false, false);
        formula->hurt_trueM(2, 4, target);
        EXPECT_GE(target->hurtNumArray[0], 2);
        EXPECT_LE(target->hurtNumArray[0], 4);
    }
}

TEST_F(CardValuesTest, ABonusIsLostFirstAndRestoredWithTheValue) {
    CardSprite* one = addCard();
    one->setCurrentAttack(10);
    one->beBuffData->addAttack = 3;
    one->beBuffData->updateMaxBeBuffData();
    struct Case {
        int loss, ownAttack, attackWithBonus;
    };
    for (Case c : {Case{2, 10, 11}, {3, 10, 10}, {5, 8, 8}, {99, 0, 0}}) {
        // Setting the value also refills the bonus that the previous round used up, so each round
        // starts at 10 + 3. A loss of 5 then takes 3 from the bonus and 2 from the card's own
        // attack, which leaves 8, and a loss of 99 stops at 0.
        one->setCurrentAttack(10);
        EXPECT_EQ(one->getCurrentAttack(true), 13);
        one->loseCurrentAttack(c.loss);
        EXPECT_EQ(one->getCurrentAttack(false), c.ownAttack) << c.loss;
        EXPECT_EQ(one->getCurrentAttack(true), c.attackWithBonus) << c.loss;
    }
}

TEST_F(CardValuesTest, MoreHitPointsCanRaiseTheMaximum) {
    constexpr bool restoreBonus = true, keepMaximum = true;
    CardSprite* one = addCard();
    const int before = one->getMaxHp();
    one->setCurrentHp(25, !restoreBonus, !keepMaximum);
    EXPECT_EQ(one->getMaxHp(), before + 5);
    one->setCurrentHp(10, !restoreBonus, keepMaximum);
    EXPECT_EQ(one->getMaxHp(), before + 5);
}

// Skills also list their bonuses for each side, in `ShareBBD`.
TEST_F(CardValuesTest, ABonusEndsWhenItsGiverDies) {
    CardSprite *giver = addCard(0), *receiver = addCard(1);
    // One bonus depends on the giver, the other on the receiver itself. Own magic is 0, so both
    // give 3 + 4 = 7, and 4 remain without the giver.
    for (const auto& bonus :
         {giveBonus(receiver, {.magic = 3}, giver), giveBonus(receiver, {.magic = 4}, receiver)}) {
        ShareBBD::getInstance()->myBeBuffArray.push_back(bonus);
    }
    EXPECT_EQ(receiver->getCurrentMagic(true), 7);

    giver->isLive = false;
    receiver->beBuffData->synBeBuffData();
    EXPECT_EQ(receiver->getCurrentMagic(true), 4);

    // Until now the giver was dead but still on the field. The next sync must work without it, and
    // the shared list shrinks from two entries to the receiver's own.
    giver->removeFromParent();
    playFor(0.1);
    receiver->beBuffData->synBeBuffData();
    EXPECT_EQ(receiver->getCurrentMagic(true), 4);
    EXPECT_EQ(ShareBBD::getInstance()->myBeBuffArray.size(), 1u)
        << "A removed card also removes its bonuses.";
}

// Skills 300 to 302 of the test tables grant 2 attack, 3 armour and 3 life.
class BonusTest : public BattleTest {
protected:
    BonusTest() { data->skillConfig = testSkillTable(); }

    CardSprite* caster() {
        CardSprite* one = addCard();
        // SkillManage is shared, so each new card must be entered here before the skills are
        // collected. Otherwise it would still refer to the removed card of the previous case.
        SkillManage::getInstance()->haveCardSprite = one;
        SkillManage::getInstance()->SynSkillArray(true);
        return one;
    }
    const std::vector<std::string> skills{"300_skill", "301_skill", "302_skill"};
};

TEST_F(BonusTest, FavourUnlocksSkillsOneByOne) {
    // Each row holds favour, attack, armour and life. Favour is the index of the last unlocked
    // skill: -1 unlocks none, 0 the first (7 + 2 = 9 attack), 1 also the second (5 + 3 = 8
    // armour), and 9 goes beyond the list and unlocks all three.
    for (auto [favour, attack, armour, hp] :
         {std::array{-1, 7, 5, 20}, {0, 9, 5, 20}, {1, 9, 8, 20}, {9, 9, 8, 23}}) {
        CardSprite* one = caster();
        one->favor = favour;
        one->skill = skills;
        one->createSkillDataArray();
        one->createBBD();
        one->beBuffData->synBeBuffData();
        EXPECT_EQ(one->getCurrentAttack(true), attack) << favour;
        EXPECT_EQ(one->getCurrentArror(true), armour) << favour;
        EXPECT_EQ(one->getCurrentHp(true), hp) << favour;
        EXPECT_EQ(one->getCurrentAttack(false), 7);
        one->removeFromParent();
    }
}

TEST_F(BonusTest, AnArmyFlagStrengthensTheCardsOfItsCamp) {
    auto* city = new CurentCityData;
    city->cityId = "2";
    // Levels count from 0, so level 1 grants the first two skills. The first case passes 9 but
    // must still get just these two, because the player's own city decides.
    city->reputationLevel = 1;
    city->teamSkills = skills;
    data->allCityData.pushBack(city);
    // The list holds its own reference, so the one from new is given up here.
    city->release();
    struct Case {
        const char *what, *flag;  // the id of a city, which is also the camp of its cards
        bool isPlayers = false;
        int level, camp;
        int attack = 7, armour = 5, hp = 20;
    };
    // Level 0 brings only the first skill (7 + 2 = 9), 99 all three. A camp that differs from the
    // flag, or a flag for which no city exists, leaves the card at 7, 5 and 20.
    const Case cases[] = {
        {.what = "the player's city has its own level, which is 1 here",
         .flag = "2",
         .isPlayers = true,
         .level = 9,
         .camp = 2,
         .attack = 9,
         .armour = 8},
        {.what = "an opponent's flag comes with its level", .flag = "2", .level = 0, .camp = 2, .attack = 9},
        {.what = "a level above the list",
         .flag = "2",
         .level = 99,
         .camp = 2,
         .attack = 9,
         .armour = 8,
         .hp = 23},
        {.what = "another camp", .flag = "2", .level = 99, .camp = 1},
        {.what = "no flag", .flag = "", .level = 99, .camp = 0},
        {.what = "a flag without a city", .flag = "7", .isPlayers = true, .level = 99, .camp = 7},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        CardSprite* one = caster();
        one->camp = c.camp;
        one->createArmBBD(c.flag, c.isPlayers, c.level);
        // Unlike the bonuses from favour, those of a flag go into the card's own values, so the
        // fields are read directly without a sync.
        EXPECT_EQ(one->currentAttack, c.attack);
        EXPECT_EQ(one->currentArror, c.armour);
        EXPECT_EQ(one->currentHp, c.hp);
        one->removeFromParent();
    }
}

TEST_F(CardValuesTest, RemovingACardClearsItsTemporaryValues) {
    // This reference keeps the card alive after its removal, so that it can be put back and
    // inspected.
    RefPtr<CardSprite> one = addCard();
    giveStatus(one, Status::Poison);
    one->hurtMember->hurtMultiple = 2;
    one->addTempBuffer(new TempBuffer{.attack = 3});
    one->addTempBuffer(new TempBuffer{.attack = 4});
    one->removeTempBuffer(0);
    EXPECT_EQ(one->getTempAttack(), 4);

    one->removeFromParent();
    field->addChild(one);
    EXPECT_EQ(one->hurtMember->hurtMultiple, 1);
    EXPECT_EQ(one->getTempAttack(), 0);
    EXPECT_TRUE(one->debuffArray.empty());
}

TEST_F(CardValuesTest, AnInvalidLevelUsesTheNearestValue) {
    CardSprite* one = addCard();
    one->attack = {1, 2, 3};
    one->defense = {4};
    one->hp = {};
    one->maxmp = {7, 8, 9};
    // Levels count from 1, so level 2 reads the second entry. Level 0 falls back to the first and
    // 9 to the last. The single defense value serves all three levels, and an empty list gives 0.
    for (auto [level, attack, magic] : {std::array{0, 1, 7}, {2, 2, 8}, {9, 3, 9}}) {
        one->lv = level;
        one->initDatafromLv(true);
        EXPECT_EQ(one->currentAttack, attack);
        EXPECT_EQ(one->currentArror, 4);
        EXPECT_EQ(one->currentHp, 0);
        EXPECT_EQ(one->currentMagic, magic);
    }
}

TEST_F(CardValuesTest, AConqueredCityStrengthensTheCardsThatFightThere) {
    auto* city = new CurentCityData;
    city->cityId = data->currentCityId = "3";
    city->status = CityStatus::Conquered;
    city->level = 9;
    city->fightValues = {{{1, "attack"}, {2, "defense"}, {3, "hp"}, {4, "maxmp"}, {}}};
    data->allCityData.pushBack(city);
    city->release();
    CardSprite* one = addCard();
    one->attack = one->defense = one->hp = one->maxmp = {10};
    for (int bonus : {0, 1}) {
        const bool withCityBonus = bonus == 1;
        one->initDatafromLv(withCityBonus);
        // The extra parentheses keep the macro from splitting the arrays at their commas. Without
        // the city each value is 10; with it they become 11, 12, 13 and 14.
        EXPECT_EQ((std::array{one->currentAttack, one->currentArror, one->currentHp, one->currentMagic}),
                  (std::array{10 + bonus, 10 + 2 * bonus, 10 + 3 * bonus, 10 + 4 * bonus}));
    }
}

TEST_F(CardValuesTest, GivingAStatusAgainRestartsIt) {
    CardSprite* one = addCard();
    giveStatus(one, Status::Poison);
    // Changed by hand to make the restart visible: giving the status again must set it back to 0.
    one->getTargetBuffer(Status::Poison)->relieveChance = 40;
    giveStatus(one, Status::Poison);
    giveStatus(one, Status::Cirrus);
    EXPECT_EQ(one->debuffArray.size(), 2u);
    EXPECT_EQ(one->getTargetBuffer(Status::Poison)->relieveChance, 0);
    EXPECT_FALSE(one->isCanAttack);
}

TEST_F(CardValuesTest, ACardCanActOnlyWhenAllItsStatusesAllowIt) {
    struct Case {
        std::vector<int> statuses;
        int ends;
        bool attacks, casts, charges;
    };
    // The status that remains decides. Frozen and Dizzy stop attacks and skills, Cirrus only
    // attacks, Silence only the charging, and Poison none of them. So when Frozen ends beside
    // Dizzy, nothing is regained, although both block the same actions.
    for (const Case& c : {Case{{Status::Frozen, Status::Dizzy}, Status::Frozen, false, false, true},
                          {{Status::Dizzy, Status::Cirrus}, Status::Dizzy, false, true, true},
                          {{Status::Frozen, Status::Silence}, Status::Silence, false, false, true},
                          {{Status::Silence, Status::Cirrus}, Status::Cirrus, true, true, false},
                          {{Status::Poison, Status::Frozen}, Status::Frozen, true, true, true}}) {
        SCOPED_TRACE(std::to_string(c.statuses[0]) + " and " + std::to_string(c.statuses[1]));
        CardSprite* one = addCard();
        one->mp = 4;
        for (int status : c.statuses) giveStatus(one, status);
        EXPECT_FALSE(one->isCanAttack);
        EXPECT_EQ(one->mp, one->IShaveTargetDebuff(Status::Silence) ? 0 : 4);
        one->endStatuses(c.ends);
        EXPECT_EQ(one->isCanAttack, c.attacks);
        EXPECT_EQ(one->isCanSkill, c.casts);
        EXPECT_EQ(one->isCanAddMp, c.charges);
    }
}

// When the vines wear off, the card regains the attack that it lost to them. If its attack has been set to a
// new value since, that value stays.
TEST_F(CardValuesTest, TheEndOfVinesRestoresTheAttack) {
    CardSprite* one = addCard();
    giveStatus(one, Status::Cirrus);
    // Leaves 2 of the 7 attack points. The end of the vines gives the 5 back.
    one->loseCurrentAttack(5);
    one->endStatuses(Status::Cirrus);
    EXPECT_EQ(one->currentAttack, 7);

    giveStatus(one, Status::Cirrus);
    one->setCurrentAttack(12);
    one->endStatuses(Status::Cirrus);
    EXPECT_EQ(one->currentAttack, 12);
}

TEST_F(CardValuesTest, ABonusProtectsFromDeathByPoisonAndFire) {
    // The plus signs turn the enum values into int, because std::array can deduce only one element
    // type. Poison takes 1 point and fire 2: with the bonus of 3, 1 hit point makes 4 in total, so
    // 3 or 2 are left.
    for (auto [status, hp, left] :
         {std::array{+Status::Poison, 1, 3}, {+Status::Firing, 1, 2}, {+Status::Poison, 2, 4}}) {
        CardSprite* one = addCard();
        one->currentArror = 0;
        one->currentHp = hp;
        giveBonus(one, {.hp = 3});
        one->isSkillHurt = true;
        Debuff(status).debuffLogic(one);
        EXPECT_TRUE(one->isLive);
        EXPECT_EQ(one->getCurrentHp(true), left) << status;
        EXPECT_FALSE(one->isSkillHurt) << "The damage does not come from a skill.";
    }
}

// In a duel, each device reports the values of all cards.
TEST_F(CardValuesTest, AReportWithTheSameValuesChangesNothing) {
    CardSprite* one = addCard();
    giveBonus(one, {.armour = 3, .hp = 4});
    // The bonus pays for this loss: 5 + 3 armour becomes 6, made of 5 own points and 1 bonus
    // point.
    one->loseCurrentArror(2);
    const auto values = [&] {
        return std::array{one->getCurrentAttack(true),
                          one->getCurrentArror(true),
                          one->getCurrentHp(true),
                          one->currentArror,
                          one->currentHp,
                          one->getMaxHp()};
    };
    const auto before = values();
    CardSendData sent;
    sent.c_attack = 7;
    // The report contains totals with the bonus. If the 6 were stored as the card's own armour,
    // the remaining bonus point would be added again and give 7.
    sent.c_arror = 6;
    sent.c_hp = 24;
    int pointsLeft = 3;
    for (int reports = 0; reports < 3; ++reports) one->takeValues(sent, pointsLeft);
    EXPECT_EQ(values(), before);
}

// Reports correct small differences between the two devices. Larger ones are not believed, and during a whole
// duel, all corrections together are limited to a few points.
TEST_F(CardValuesTest, AReportCorrectsOnlySmallDifferences) {
    CardSprite* one = addCard();
    one->currentHp = 4;
    one->mp = 5;
    CardSendData report;
    report.setCardSendData(one);
    int pointsLeft = 3;
    const struct {
        int reported, result;
    } hitPoints[] = {{INT_MIN, 4}, {INT_MAX, 4}, {8, 4}, {6, 6}, {4, 6}, {5, 5}, {6, 5}, {4, 5}};
    // Accepted corrections use up pointsLeft. A reported 8 differs from 4 by more than 3 and is
    // refused; 6 costs 2 points; going back to 4 would cost 2 again, but only 1 is left; 5 costs
    // that last one, and then even single points are refused. The extreme values must be refused
    // too, although a plain subtraction with INT_MIN could overflow.
    for (const auto& [reported, result] : hitPoints) {
        report.c_hp = reported;
        one->takeValues(report, pointsLeft);
        EXPECT_EQ(one->getCurrentHp(true), result) << reported;
    }
    // Nothing is left of the 3 points, so neither the charge nor the attack follows the report.
    report.c_cast = 2;
    report.c_attack += 3;
    one->takeValues(report, pointsLeft);
    EXPECT_EQ(std::pair(one->mp, one->getCurrentAttack(true)), std::pair(5, report.c_attack - 3))
        << "The limit applies to all values together.";
    CardSprite* weak = addCard();
    weak->currentHp = 1;
    report.c_hp = 0;
    pointsLeft = 3;
    weak->takeValues(report, pointsLeft);
    EXPECT_EQ(weak->currentHp, 1) << "A report cannot kill a card.";
}

TEST_F(CardValuesTest, AnArmyFindsAndReleasesItsCards) {
    Army army;
    std::vector<int> hp{7, 10, 10, 2};
    for (int i = 0; i < 4; ++i) {
        CardSprite* one = addCard(i);
        one->setCurrentHp(hp[static_cast<size_t>(i)], false, false);
        one->retain();
        army.cards.push_back(one);
    }
    auto cards = army.cards;
    EXPECT_EQ(army.getStrongest(), cards[1]) << "Of two equal cards, the first one counts.";
    EXPECT_EQ(army.getWeakest(), cards[3]);
    EXPECT_EQ(army.getHp(), 29);
    EXPECT_EQ(army.getTargetArrayID(2), cards[2]);
    EXPECT_EQ(army.getStrongest({}), nullptr);

    EXPECT_TRUE(army.removeTargetCard(cards[2]));
    EXPECT_FALSE(army.removeTargetCard(cards[2]));
    EXPECT_EQ(army.getTargetArrayID(2), nullptr);
    // Taking a card off the army's list does not give back the reference that was added for the
    // army, so the test does it.
    cards[2]->release();

    // The extra references would expose a method that skips cards still in use elsewhere. Since
    // cards[2] has left, the three others must arrive in releaseCardList.
    for (int i = 0; i < 6; ++i) cards[0]->retain();
    army.releaseCardspriteArray();
    EXPECT_EQ(data->releaseCardList.size(), 3u) << "This includes a card with other references.";
    for (int i = 0; i < 6; ++i) cards[0]->release();
}

TEST_F(CardValuesTest, ACardShowsItsCurrentValues) {
    CardSprite* one = addCard();
    one->lv = 1;
    one->attack = {7};
    one->defense = {6};
    one->hp = {20};
    one->type = {0, 1};
    one->f_maxmp = 5;
    one->mp = 4;
    one->currentAttack = 9;
    one->isLock = true;
    one->costFill->setVisible(true);
    one->updateCardDataUI();
    one->updateCardDataUI();
    EXPECT_EQ(one->textATK->getString(), "9");
    // A value above the one for the card's level is green (9 against 7), one below it red (5
    // against 6), and an equal one white (20).
    EXPECT_EQ(one->textATK->getTextColor(), Color4B(0, 255, 24, 255));
    EXPECT_EQ(one->textHJ->getTextColor(), Color4B(255, 80, 80, 255));
    EXPECT_EQ(one->textHP->getTextColor(), Color4B(255, 255, 255, 255));
    EXPECT_EQ(one->textCOST->getString(), "1");
    EXPECT_TRUE(one->costNode->isShown());
    EXPECT_TRUE(one->costFill->isVisible());
    // The fill rises with the charge: 4 of 5 points put it at 0.8 of its height.
    EXPECT_NEAR(one->costFill->getPositionY(), 0.8f, 0.01f) << "The picture is one point high in this test.";
    EXPECT_FALSE(one->spFS->isVisible());
    EXPECT_EQ(one->csbNode->getChildren().size(), 2u) << "Two updates add only one cover.";

    // With a full charge of 5, the cost disappears and the activation effect starts. Unlocking
    // removes the cover, which brings the children from 2 back to 1.
    one->mp = 5;
    one->isLock = false;
    one->updateCardDataUI();
    EXPECT_FALSE(one->costNode->isShown());
    EXPECT_TRUE(one->spFS->isVisible());
    EXPECT_EQ(one->effectSpineMap.count("CardActivationEffect"), 1u);
    EXPECT_EQ(one->csbNode->getChildren().size(), 1u);

    // The card has level 1 and is now at the maximum, which switches its cost and frame to other
    // nodes.
    data->maxCardLv = 1;
    one->updateCardDataUI();
    EXPECT_EQ(one->costNode->getName(), "sp_MCOST");
    EXPECT_EQ(one->frameNode->getName(), "sp_MJBK");
}

TEST(GameMathTest, DrawsRandomNumbersAndRecognisesNumbers) {
    GameMath* math = GameMath::getInstance();
    EXPECT_EQ(math->getRand(3, 3), 3);
    EXPECT_EQ(math->getRand(5, 2), 5);
    std::array<int, 6> drawn{};
    // Both limits are included, so 0 to 5 gives six values with about 100 draws each, and 50
    // leaves ample room for chance. A number outside the range makes at() throw.
    for (int i = 0; i < 600; ++i) ++drawn.at(static_cast<size_t>(math->getRand(0, 5)));
    for (int count : drawn) EXPECT_GT(count, 50);
    for (const char* number : {"12", " -1.5 ", "2e3"}) EXPECT_TRUE(math->ISNum(number)) << number;
    // The last two need care, because functions such as strtod accept both nan and 0x1 as numbers.
    for (const char* text : {"", "12a", "a", " ", "nan", "0x1"}) EXPECT_FALSE(math->ISNum(text)) << text;
}

}  // namespace
