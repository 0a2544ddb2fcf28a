// The panel with a card's details, and how the player casts skills from there.
#include "BattleScreenFixture.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"

namespace {

// It is the player's first turn, and no card has enough mana for its skill yet.
class CardPanelTest : public BattleScreenTest {
protected:
    // Puts a status on a card without casting a skill, so that a test can begin with it. The
    // record is prepared for the card before the card receives it.
    static void giveStatus(CardSprite* card, int status) {
        auto* record = new Debuff(status);
        record->initDeBuffStage(card);
        card->addDebuff(record);
    }
    // Adds both values, because armour can absorb a hit. If a hit takes 2 armour and no life, the
    // sum still falls by 2.
    static int lifeAndArmourOf(CardSprite* card) {
        constexpr bool withBonus = true;
        return card->getCurrentHp(withBonus) + card->getCurrentArror(withBonus);
    }
    static bool isWaitingForTarget() { return SkillManage::getInstance()->ISOpenTwoclick_CardSprite(); }
};

// --- Who can cast

TEST_F(CardPanelTest, EnemiesHaveNoCastButton) {
    openPanel(enemy(1));
    EXPECT_TRUE(isPanelOpen());
    EXPECT_FALSE(castButton());
    closePanel();
    EXPECT_FALSE(isPanelOpen());
}

TEST_F(CardPanelTest, ACardNeedsEnoughManaToCast) {
    openPanel(own(1));
    // Without mana the button is visible but disabled. A null pointer would mean that it is
    // hidden, and the next line could not use it.
    ASSERT_TRUE(castButton());
    EXPECT_FALSE(castButton()->isEnabled());
    // The card gets its mana while the panel is open, so the button has to follow the card without
    // being opened again.
    charge(own(1));
    playFrame();
    EXPECT_TRUE(castButton()->isEnabled());
}

TEST_F(CardPanelTest, TheCastButtonIsHiddenWhilePlayersCannotCast) {
    charge(own(1));
    openPanel(own(1));
    EXPECT_TRUE(castButton());
    PlayLayer::ISLockSkill = true;
    playFrame();
    EXPECT_FALSE(castButton()) << "Gems are being swapped.";
    // The lock is released first, so that the next step tests the turn alone. The flag is static
    // and not part of a single battle.
    PlayLayer::ISLockSkill = false;
    playFrame();
    EXPECT_TRUE(castButton());
    data->isMyTurn = false;
    playFrame();
    EXPECT_FALSE(castButton()) << "It is the enemy's turn.";
}

TEST_F(CardPanelTest, TheCastButtonOfAStunnedCardOnlyExplainsTheStun) {
    // With full mana, only the stun can prevent the cast.
    charge(own(1));
    giveStatus(own(1), Status::Dizzy);
    openPanel(own(1));
    cast();
    awaitShown("Stunned! This card cannot cast now.");
    EXPECT_TRUE(isPanelOpen());
    EXPECT_EQ(own(1)->mp, own(1)->f_maxmp) << "A cast would use up the mana.";
}

TEST_F(CardPanelTest, TheCastButtonOfAFrozenCardIsDisabled) {
    charge(own(2));
    giveStatus(own(2), Status::Frozen);
    openPanel(own(2));
    // The button of a stunned card still answers a tap with an explanation. This one is disabled,
    // and the tap below must have no effect on the mana.
    EXPECT_FALSE(castButton()->isEnabled());
    cast();
    EXPECT_EQ(own(2)->mp, own(2)->f_maxmp) << "A cast would use up the mana.";
    closePanel();
    openPanel(own(3));
    EXPECT_TRUE(isPanelOpen()) << "Other cards can still be opened.";
}

// --- Casts

TEST_F(CardPanelTest, ACastDarkensEverythingExceptTheCasterAndTheTargets) {
    charge(own(1));
    openPanel(own(1));
    cast();
    EXPECT_FALSE(isPanelOpen());
    // The mana is spent at the start of the cast, not when its effects have ended.
    EXPECT_EQ(own(1)->mp, 0);
    EXPECT_TRUE(dimLayer()->isVisible());
    for (CardSprite* brightCard : {own(1), enemy(0), enemy(3)})  // this skill hits all enemies
        EXPECT_GT(brightCard->getLocalZOrder(), dimLayer()->getLocalZOrder());
    // This card is on the caster's side but takes no part in the cast, so it stays under the dark
    // layer.
    EXPECT_LT(own(0)->getLocalZOrder(), dimLayer()->getLocalZOrder());
    ASSERT_TRUE(playUntil([this] { return !dimLayer()->isVisible(); }));
    // Being invisible is not enough: the layer must also have returned to the height of the cards
    // or below.
    EXPECT_LE(dimLayer()->getLocalZOrder(), own(0)->getLocalZOrder());
}

// The dark layer fades out at the end of a cast.
TEST_F(CardPanelTest, TheNextCastDarkensTheBoardAsMuchAsTheFirst) {
    charge(own(1));
    openPanel(own(1));
    cast();
    // Fading out changes the opacity. If the next cast did not restore it, the layer would be
    // visible but too bright, so the first value is kept for comparison.
    const int darkness = dimLayer()->getOpacity();
    ASSERT_TRUE(playUntil([this] { return !dimLayer()->isVisible(); }));
    battle->openbackground(nullptr);  // called at the start of each cast
    EXPECT_EQ(dimLayer()->getOpacity(), darkness);
}

TEST_F(CardPanelTest, OpeningAnotherCardDoesNotInterruptACast) {
    charge(own(1));
    openPanel(own(1));
    cast();
    openPanel(enemy(2));
    closePanel();
    // Opening and closing the enemy's panel must not replace the caster that the skill manager
    // remembers.
    EXPECT_EQ(SkillManage::getInstance()->haveCardSprite, own(1));
    ASSERT_TRUE(playUntil([this] { return !dimLayer()->isVisible(); }));  // the cast ends
}

TEST_F(CardPanelTest, ASkillWithATargetWaitsUntilThePlayerTapsAnEnemy) {
    charge(own(0));
    openPanel(own(0));
    cast();
    ASSERT_TRUE(isWaitingForTarget());
    tap(own(3)->getPosition());
    EXPECT_TRUE(isWaitingForTarget()) << "An ally is not a valid target.";
    // Measured after the tap on the ally and directly before the valid tap, so that the loss
    // belongs to the chosen target.
    const int before = lifeAndArmourOf(enemy(2));
    tap(enemy(2)->getPosition());
    // The hit lands some time after the tap, so the test has to wait for the loss.
    ASSERT_TRUE(playUntil([&] { return lifeAndArmourOf(enemy(2)) < before; }));
}

// --- What the panel shows

// The player's second card, Sela, has the favour level 1. This unlocks her second skill, but not the third.
class CardSkillsTest : public CardPanelTest {
protected:
    // The base class has to open the battle first, because `own(1)` reads a card from it.
    void SetUp() override {
        CardPanelTest::SetUp();
        data->favourWins = {10, 40, 120};  // the victories needed for the favour levels 1, 2 and 3
        sela = own(1);
        sela->favor = 1;
        charge(sela);
    }

    static constexpr const char *secondSkill = skillButtons[1], *thirdSkill = skillButtons[2];
    // The third skill needs the favour level 2, and the second entry of `favourWins` sets 40
    // victories for that level.
    static constexpr const char* conditionOfThirdSkill = "Opens after 40 won battles";

    CardSprite* sela = nullptr;
};

TEST_F(CardSkillsTest, OnlyLockedSkillsShowTheirCondition) {
    openPanel(sela);
    EXPECT_TRUE(isShown("Main skill"));
    EXPECT_FALSE(isShown(skillConditionText));
    tap(secondSkill);
    EXPECT_TRUE(isShown("Favour skill"));
    EXPECT_FALSE(isShown(skillConditionText));
    tap(thirdSkill);
    EXPECT_TRUE(isShown(conditionOfThirdSkill));
}

TEST_F(CardSkillsTest, TheSkillsOfEnemiesShowNoUnlockCondition) {
    openPanel(enemy(1));
    // For Sela, the same button shows the condition, so its absence here depends on the card's
    // side.
    tap(thirdSkill);
    EXPECT_FALSE(isShown(conditionOfThirdSkill)) << "An enemy cannot unlock skills.";
}

TEST_F(CardSkillsTest, ThePanelShowsTheOtherFormWithoutACastButton) {
    // This is the key of the other form in the table of cards. A key that the table lacks gives no
    // button, as the next test shows.
    sela->change_id = "3_card";
    openPanel(sela);
    EXPECT_TRUE(castButton());
    tap(otherFormButton);
    EXPECT_TRUE(isShown("Osric Lampkeeper"));
    EXPECT_FALSE(castButton());
    // Another skill is selected while the other form is shown, so that the way back does not start
    // from the default selection.
    tap(secondSkill);
    tap(otherFormButton);
    EXPECT_TRUE(isShown("Sela Greenbow"));
}

TEST_F(CardSkillsTest, ThereIsNoButtonForAnOtherFormThatDoesNotExist) {
    sela->change_id = "nobody";  // not in the table of cards
    openPanel(sela);
    ASSERT_TRUE(isPanelOpen());
    EXPECT_FALSE(isShown(otherFormButton));
}

TEST_F(CardSkillsTest, AnOpenPanelFollowsTheCardAndKeepsTheSelectedSkill) {
    openPanel(sela);
    tap(secondSkill);
    constexpr bool restoresBonus = false, keepsMaximum = false;
    sela->setCurrentHp(77, restoresBonus, keepsMaximum);
    playFrame();
    EXPECT_TRUE(isShown("77"));
    EXPECT_TRUE(isShown("Favour skill"));
    // The card remains the same object and only its base data changes, so the open panel must read
    // the name again.
    sela->setCardBase(data->getTargetIndexCardBase("3_card"));  // the card takes its other form
    playFrame();
    EXPECT_TRUE(isShown("Osric Lampkeeper"));
}

TEST_F(CardSkillsTest, ThePanelClosesWhenTheCardDies) {
    openPanel(sela);
    ASSERT_TRUE(isPanelOpen());
    // Only the flag changes and the card still exists, so the panel has to watch `isLive` and
    // cannot wait for the card's deletion.
    sela->isLive = false;
    playFrame();
    EXPECT_FALSE(isPanelOpen());
}

}  // namespace
