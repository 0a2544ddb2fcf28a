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

using CardValuesTest = BattleTest;

void give(CardSprite* card, int status) {
    auto* debuff = new Debuff(status);
    debuff->initDeBuffStage(card);
    card->addDebuff(debuff);
}

// A bonus on top of what the card has itself.
void giveBonus(CardSprite* card, int armour, int hp) {
    auto bonus = std::make_shared<BeBuffData>();
    bonus->addArror = armour;
    bonus->addHp = hp;
    bonus->isBuffActive = true;
    bonus->ownerCard = card;
    card->beBuffData->beBuffArray.push_back(bonus);
    card->beBuffData->synBeBuffData();
    card->beBuffData->updateMaxBeBuffData();
}

TEST_F(CardValuesTest, DamageGoesWhereItsKindSays) {
    using Hurt = void (Formula::*)(int, CardSprite*);
    const Hurt normal = &Formula::hurt_normalF, real = &Formula::hurt_trueF, breaking = &Formula::hurt_PoJiaF;
    struct Case {
        const char* what;
        Hurt hurt;
        int amount;
        int bonusArmour, bonusHp;
        int status;  // -1 none
        int armourLeft, hpLeft, shown;
    };
    const Case cases[] = {
        {"less than the armour", normal, 3, 0, 0, -1, 2, 20, 3},
        {"through the armour", normal, 8, 0, 0, -1, 0, 17, 8},
        {"nothing", normal, 0, 0, 0, -1, 5, 20, 0},
        {"through ice", normal, 3, 0, 0, Status::Frozen, 2, 20, 3},
        {"bonuses are lost first", normal, 12, 2, 3, -1, 0, 18, 12},
        {"a shield takes all of it", normal, 99, 0, 0, Status::DivineShield, 5, 20, 0},
        {"hit points only", real, 4, 0, 0, Status::Frozen, 5, 16, 4},
        {"a shield takes true damage too", real, 4, 0, 0, Status::DivineShield, 5, 20, 0},
        {"armour only", breaking, 20, 0, 0, Status::Frozen, 0, 20, 20},
        {"armour only, bonus first", breaking, 3, 2, 0, -1, 4, 20, 3},
        {"to death", real, 25, 0, 0, -1, 5, 0, 25},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        CardSprite* target = card();
        giveBonus(target, c.bonusArmour, c.bonusHp);
        if (c.status >= 0) give(target, c.status);

        (Formula::getInstance()->*c.hurt)(c.amount, target);

        EXPECT_EQ(target->getCurrentArror(true), c.armourLeft);
        EXPECT_EQ(target->getCurrentHp(true), c.hpLeft);
        EXPECT_EQ(target->hurtNumArray, std::vector<int>{c.shown});
        EXPECT_EQ(target->isLive, c.hpLeft > 0);
        EXPECT_TRUE(target->debuffArray.empty()) << "ice breaks, a shield is used up";
        EXPECT_TRUE(target->isCanAttack && target->isCanSkill && !target->isDivineShield);
        target->removeFromParent();
    }
}

TEST_F(CardValuesTest, AnAttackerStrikesWithWhatHeHas) {
    CardSprite *striker = card(0), *target = card(4);
    striker->currentAttack = 6;
    striker->currentMagic = 2;
    Formula* formula = Formula::getInstance();

    formula->hurt_normalF(striker, target, 3);
    EXPECT_EQ(target->getCurrentHp(true), 16);
    EXPECT_EQ(target->attacker, striker);

    target->attacker = nullptr;
    formula->hurt_trueM(striker, target);
    EXPECT_EQ(target->getCurrentHp(true), 14);
    EXPECT_EQ(target->attacker, nullptr) << "magic that goes through leaves no trace";

    for (int i = 0; i < 50; ++i) {
        target->hurtNumArray.clear();
        target->setCurrentHp(100, false, false);
        formula->hurt_trueM(2, 4, target);
        EXPECT_GE(target->hurtNumArray[0], 2);
        EXPECT_LE(target->hurtNumArray[0], 4);
    }
}

TEST_F(CardValuesTest, ABonusIsLostFirstAndRestoredByASetValue) {
    CardSprite* one = card();
    one->setCurrentAttack(10);
    one->beBuffData->addAttack = 3;
    one->beBuffData->updateMaxBeBuffData();
    struct Case {
        int loss, base, whole;
    };
    for (Case c : {Case{2, 10, 11}, {3, 10, 10}, {5, 8, 8}, {99, 0, 0}}) {
        one->setCurrentAttack(10);
        EXPECT_EQ(one->getCurrentAttack(true), 13);
        one->loseCurrentAttack(c.loss);
        EXPECT_EQ(one->getCurrentAttack(false), c.base) << c.loss;
        EXPECT_EQ(one->getCurrentAttack(true), c.whole) << c.loss;
    }
    int before = one->getMaxHp();
    one->setCurrentHp(25, false, false);
    EXPECT_EQ(one->getMaxHp(), before + 5);
    one->setCurrentHp(10, false, true);
    EXPECT_EQ(one->getMaxHp(), before + 5);
}

TEST_F(CardValuesTest, ABonusCountsWhileItsGiverLives) {
    CardSprite *giver = card(0), *taker = card(1);
    for (int magic : {3, 4}) {
        auto bonus = std::make_shared<BeBuffData>();
        bonus->addMagic = magic;
        bonus->isBuffActive = true;
        bonus->ownerCard = magic == 3 ? giver : taker;
        taker->beBuffData->beBuffArray.push_back(bonus);
        ShareBBD::getInstance()->myBeBuffArray.push_back(bonus);
    }
    taker->beBuffData->synBeBuffData();
    EXPECT_EQ(taker->getCurrentMagic(true), 7);

    giver->isLive = false;
    taker->beBuffData->synBeBuffData();
    EXPECT_EQ(taker->getCurrentMagic(true), 4);

    giver->removeFromParent();
    seconds(0.1);
    taker->beBuffData->synBeBuffData();
    EXPECT_EQ(taker->getCurrentMagic(true), 4);
    EXPECT_EQ(ShareBBD::getInstance()->myBeBuffArray.size(), 1u) << "a card that is gone takes its own along";
}

// Skills 300 to 302 of the test battle grant 2 attack, 3 armour and 3 hit points.
class BonusTest : public BattleTest {
protected:
    BonusTest() { data->skillConfig = testSkillTable(); }

    CardSprite* caster() {
        CardSprite* one = card();
        SkillManage::getInstance()->haveCardSprite = one;
        SkillManage::getInstance()->SynSkillArray(true);
        return one;
    }
    const std::vector<std::string> skills{"300_skill", "301_skill", "302_skill"};
};

TEST_F(BonusTest, FavourOpensOneSkillAfterTheOther) {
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
    city->reputationLevel = 1;
    city->teamSkills = skills;
    data->allCityData.pushBack(city);
    city->release();
    struct Case {
        const char *what, *flag;
        bool isPlayers;
        int level, camp;
        int attack, armour, hp;
    };
    for (const Case& c : {Case{"the player's level counts for his city", "2", true, 9, 2, 9, 8, 20},
                          {"an opponent brings his level along", "2", false, 0, 2, 9, 5, 20},
                          {"a level above the list", "2", false, 99, 2, 9, 8, 23},
                          {"another camp", "2", false, 99, 1, 7, 5, 20},
                          {"no flag", "", false, 99, 0, 7, 5, 20},
                          {"a flag without a city", "7", true, 99, 7, 7, 5, 20}}) {
        SCOPED_TRACE(c.what);
        CardSprite* one = caster();
        one->camp = c.camp;
        one->createArmBBD(c.flag, c.isPlayers, c.level);
        EXPECT_EQ(one->currentAttack, c.attack);
        EXPECT_EQ(one->currentArror, c.armour);
        EXPECT_EQ(one->currentHp, c.hp);
        one->removeFromParent();
    }
}

TEST_F(CardValuesTest, ACardThatComesBackBeginsAnew) {
    RefPtr<CardSprite> one = card();
    give(one, Status::Poison);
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

TEST_F(CardValuesTest, ALevelOutsideItsListTakesTheNearest) {
    CardSprite* one = card();
    one->attack = {1, 2, 3};
    one->defense = {4};
    one->hp = {};
    one->maxmp = {7, 8, 9};
    for (auto [level, attack, magic] : {std::array{0, 1, 7}, {2, 2, 8}, {9, 3, 9}}) {
        one->lv = level;
        one->initDatafromLv(true);
        EXPECT_EQ(one->currentAttack, attack);
        EXPECT_EQ(one->currentArror, 4);
        EXPECT_EQ(one->currentHp, 0);
        EXPECT_EQ(one->currentMagic, magic);
    }
}

TEST_F(CardValuesTest, AFreeCityStrengthensWhoFightsThere) {
    auto* city = new CurentCityData;
    city->cityId = data->currentCityId = "3";
    city->status = 2;
    city->level = 9;
    city->fightValues = {{{1, "attack"}, {2, "defense"}, {3, "hp"}, {4, "maxmp"}, {}}};
    data->allCityData.pushBack(city);
    city->release();
    CardSprite* one = card();
    one->attack = one->defense = one->hp = one->maxmp = {10};
    for (int isThere : {0, 1}) {
        one->initDatafromLv(isThere == 1);
        EXPECT_EQ((std::array{one->currentAttack, one->currentArror, one->currentHp, one->currentMagic}),
                  (std::array{10 + isThere, 10 + 2 * isThere, 10 + 3 * isThere, 10 + 4 * isThere}));
    }
}

TEST_F(CardValuesTest, TheSameStatusStartsAnew) {
    CardSprite* one = card();
    give(one, Status::Poison);
    one->getTargetBuffer(Status::Poison)->relieveChance = 40;
    give(one, Status::Poison);
    give(one, Status::Cirrus);
    EXPECT_EQ(one->debuffArray.size(), 2u);
    EXPECT_EQ(one->getTargetBuffer(Status::Poison)->relieveChance, 0);
    EXPECT_FALSE(one->isCanAttack);
}

TEST_F(CardValuesTest, WhatRemainsStillHoldsACard) {
    struct Case {
        std::vector<int> statuses;
        int ends;
        bool attacks, casts, charges;
    };
    for (const Case& c : {Case{{Status::Frozen, Status::Dizzy}, Status::Frozen, false, false, true},
                          {{Status::Dizzy, Status::Cirrus}, Status::Dizzy, false, true, true},
                          {{Status::Frozen, Status::Silence}, Status::Silence, false, false, true},
                          {{Status::Silence, Status::Cirrus}, Status::Cirrus, true, true, false},
                          {{Status::Poison, Status::Frozen}, Status::Frozen, true, true, true}}) {
        SCOPED_TRACE(std::to_string(c.statuses[0]) + " and " + std::to_string(c.statuses[1]));
        CardSprite* one = card();
        one->mp = 4;
        for (int status : c.statuses) give(one, status);
        EXPECT_EQ(one->mp, one->IShaveTargetDebuff(Status::Silence) ? 0 : 4);
        one->endStatuses(c.ends);
        EXPECT_EQ(one->isCanAttack, c.attacks);
        EXPECT_EQ(one->isCanSkill, c.casts);
        EXPECT_EQ(one->isCanAddMp, c.charges);
    }
}

// Vines give back what they took, but not what a card was before somebody set its attack anew.
TEST_F(CardValuesTest, VinesLeaveACardWithItsAttack) {
    CardSprite* one = card();
    give(one, Status::Cirrus);
    one->loseCurrentAttack(5);
    one->endStatuses(Status::Cirrus);
    EXPECT_EQ(one->currentAttack, 7);

    give(one, Status::Cirrus);
    one->setCurrentAttack(12);
    one->endStatuses(Status::Cirrus);
    EXPECT_EQ(one->currentAttack, 12);
}

TEST_F(CardValuesTest, PoisonAndFireKillNobodyWhoHasABonusLeft) {
    for (auto [status, hp, left] :
         {std::array{+Status::Poison, 1, 3}, {+Status::Firing, 1, 2}, {+Status::Poison, 2, 4}}) {
        CardSprite* one = card();
        one->currentArror = 0;
        one->currentHp = hp;
        giveBonus(one, 0, 3);
        one->isSkillHurt = true;
        Debuff(status).debuffLogic(one);
        EXPECT_TRUE(one->isLive);
        EXPECT_EQ(one->getCurrentHp(true), left) << status;
        EXPECT_FALSE(one->isSkillHurt) << "no skill killed it";
    }
}

// What both devices of a duel have counted alike stays as it is, the bonus on top included.
TEST_F(CardValuesTest, AReportOfTheSameValuesChangesNothing) {
    CardSprite* one = card();
    giveBonus(one, 3, 4);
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
    sent.c_arror = 6;
    sent.c_hp = 24;
    int left = 3;
    for (int again = 0; again < 3; ++again) one->takeValues(sent, left);
    EXPECT_EQ(values(), before);
}

// A slip of a point or two must not grow. What is more than that is no slip.
TEST_F(CardValuesTest, AReportCorrectsLittleInAWholeDuel) {
    CardSprite* one = card();
    one->currentHp = 4;
    one->mp = 5;
    CardSendData told;
    told.setCardSendData(one);
    int left = 3;
    const struct {
        int told, then;
    } hitPoints[] = {{INT_MIN, 4}, {INT_MAX, 4}, {8, 4}, {6, 6}, {4, 6}, {5, 5}, {6, 5}, {4, 5}};
    for (const auto& report : hitPoints) {
        told.c_hp = report.told;
        one->takeValues(told, left);
        EXPECT_EQ(one->getCurrentHp(true), report.then) << report.told;
    }
    told.c_cast = 2;
    told.c_attack += 3;
    one->takeValues(told, left);
    EXPECT_EQ(std::pair(one->mp, one->getCurrentAttack(true)), std::pair(5, told.c_attack - 3))
        << "all values share it";
    CardSprite* weak = card();
    weak->currentHp = 1;
    told.c_hp = 0;
    weak->takeValues(told, left = 3);
    EXPECT_EQ(weak->currentHp, 1) << "nobody dies by a word";
}

TEST_F(CardValuesTest, AnArmyFindsAndHandsOverItsCards) {
    Army army;
    std::vector<int> hp{7, 10, 10, 2};
    for (int i = 0; i < 4; ++i) {
        CardSprite* one = card(i);
        one->setCurrentHp(hp[static_cast<size_t>(i)], false, false);
        one->retain();
        army.cards.push_back(one);
    }
    auto cards = army.cards;
    EXPECT_EQ(army.getStrongest(), cards[1]) << "the first of equals";
    EXPECT_EQ(army.getWeakest(), cards[3]);
    EXPECT_EQ(army.getHp(), 29);
    EXPECT_EQ(army.getTargetArrayID(2), cards[2]);
    EXPECT_EQ(army.getStrongest({}), nullptr);

    EXPECT_TRUE(army.removeTargetCard(cards[2]));
    EXPECT_FALSE(army.removeTargetCard(cards[2]));
    EXPECT_EQ(army.getTargetArrayID(2), nullptr);
    cards[2]->release();

    for (int i = 0; i < 6; ++i) cards[0]->retain();
    army.releaseCardspriteArray();
    EXPECT_EQ(data->releaseCardList.size(), 3u) << "also a card that many hold";
    for (int i = 0; i < 6; ++i) cards[0]->release();
}

TEST_F(CardValuesTest, TheFaceFollowsTheValues) {
    CardSprite* one = card();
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
    EXPECT_EQ(one->textATK->getTextColor(), Color4B(0, 255, 24, 255));
    EXPECT_EQ(one->textHJ->getTextColor(), Color4B(255, 80, 80, 255));
    EXPECT_EQ(one->textHP->getTextColor(), Color4B(255, 255, 255, 255));
    EXPECT_EQ(one->textCOST->getString(), "1");
    EXPECT_TRUE(one->costNode->isShown());
    EXPECT_TRUE(one->costFill->isVisible());
    EXPECT_NEAR(one->costFill->getPositionY(), 0.8f, 0.01f) << "the stone here is one point high";
    EXPECT_FALSE(one->spFS->isVisible());
    EXPECT_EQ(one->csbNode->getChildren().size(), 2u) << "one cover";

    one->mp = 5;
    one->isLock = false;
    one->updateCardDataUI();
    EXPECT_FALSE(one->costNode->isShown());
    EXPECT_TRUE(one->spFS->isVisible());
    EXPECT_EQ(one->effectSpineMap.count("CardActivationEffect"), 1u);
    EXPECT_EQ(one->csbNode->getChildren().size(), 1u);

    data->maxCardLv = 1;
    one->updateCardDataUI();
    EXPECT_EQ(one->costNode->getName(), "sp_MCOST");
    EXPECT_EQ(one->frameNode->getName(), "sp_MJBK");
}

TEST(GameMathTest, DrawsWithinItsEndsAndReadsNumbers) {
    GameMath* math = GameMath::getInstance();
    EXPECT_EQ(math->getRand(3, 3), 3);
    EXPECT_EQ(math->getRand(5, 2), 5);
    std::array<int, 6> drawn{};
    for (int i = 0; i < 600; ++i) ++drawn.at(static_cast<size_t>(math->getRand(0, 5)));
    for (int count : drawn) EXPECT_GT(count, 50);
    for (const char* number : {"12", " -1.5 ", "2e3"}) EXPECT_TRUE(math->ISNum(number)) << number;
    for (const char* none : {"", "12a", "a", " ", "nan", "0x1"}) EXPECT_FALSE(math->ISNum(none)) << none;
}

}  // namespace
