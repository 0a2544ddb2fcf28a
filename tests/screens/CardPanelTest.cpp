// The panel with a card's details, and how the player casts skills from there.
#include "BattleScreenFixture.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"

namespace {

// The buttons that select a skill, and the one that switches between the two forms of a card.
constexpr const char *favourSkill = "btn_JN1", *thirdSkill = "btn_JN2", *otherForm = "btn_BS";
constexpr const char* conditionOfSkill = "Text_JN_0";

void giveStatus(CardSprite* card, int status) {
    auto* record = new Debuff(status);
    record->initDeBuffStage(card);
    card->addDebuff(record);
}

int lifeAndArmourOf(CardSprite* card) {
    constexpr bool withBonus = true;
    return card->getCurrentHp(withBonus) + card->getCurrentArror(withBonus);
}

constexpr double castSeconds = 4;  // longer than the effects of the tested skills

}  // namespace

// `castButton` returns null if the panel does not show the button.
using CardPanelTest = BattleScreenTest;

TEST_F(CardPanelTest, OnlyThePlayersChargedCardsCanCast) {
    startBattle();
    openPanel(enemy(1));
    EXPECT_TRUE(isPanelOpen());
    EXPECT_FALSE(castButton()) << "This is an enemy.";
    closePanel();
    EXPECT_FALSE(isPanelOpen());

    openPanel(own(1));
    ASSERT_TRUE(castButton());
    EXPECT_FALSE(castButton()->isEnabled()) << "This card has too little mana.";
    charge(own(1));
    wait(0.1);
    EXPECT_TRUE(castButton()->isEnabled());

    PlayLayer::ISLockSkill = true;
    wait(0.1);
    EXPECT_FALSE(castButton()) << "Gems are being swapped.";
    PlayLayer::ISLockSkill = false;
    data->isMyTurn = false;
    wait(0.1);
    EXPECT_FALSE(castButton()) << "It is the enemy's turn.";
}

TEST_F(CardPanelTest, ACastDarkensEverythingExceptTheCasterAndTheTargets) {
    startBattle();
    charge(own(1));
    openPanel(own(1));
    cast();
    EXPECT_FALSE(isPanelOpen());
    EXPECT_EQ(own(1)->mp, 0);
    EXPECT_TRUE(dimLayer()->isVisible());
    const int darkness = dimLayer()->getOpacity();
    for (CardSprite* brightCard : {own(1), enemy(0), enemy(3)})  // this skill hits all enemies
        EXPECT_GT(brightCard->getLocalZOrder(), dimLayer()->getLocalZOrder());
    EXPECT_LT(own(0)->getLocalZOrder(), dimLayer()->getLocalZOrder());

    openPanel(enemy(2));
    closePanel();
    EXPECT_EQ(SkillManage::getInstance()->haveCardSprite, own(1)) << "Opening another card does not cast.";

    wait(castSeconds);
    EXPECT_FALSE(dimLayer()->isVisible());
    EXPECT_LE(dimLayer()->getLocalZOrder(), own(0)->getLocalZOrder());

    // The next cast darkens the board again.
    battle->openbackground(nullptr);  // called at the start of each cast
    EXPECT_EQ(dimLayer()->getOpacity(), darkness);
}

// The button of a stunned card only explains why the card cannot cast. The button of a frozen card is
// disabled.
TEST_F(CardPanelTest, StunnedAndFrozenCardsCannotCast) {
    startBattle();
    charge(own(1));
    giveStatus(own(1), Status::Dizzy);
    openPanel(own(1));
    cast();
    wait(0.5);
    EXPECT_TRUE(shown("Stunned! This card cannot cast now."));
    EXPECT_TRUE(isPanelOpen());
    wait(2);  // until the explanation has disappeared
    closePanel();

    charge(own(2));
    giveStatus(own(2), Status::Frozen);
    openPanel(own(2));
    EXPECT_FALSE(castButton()->isEnabled());
    cast();
    EXPECT_EQ(own(2)->mp, own(2)->f_maxmp) << "A cast would use up the mana.";
    closePanel();
    openPanel(own(3));
    EXPECT_TRUE(isPanelOpen()) << "Other cards can still be opened.";
}

TEST_F(CardPanelTest, ASkillWithATargetWaitsUntilThePlayerTapsAnEnemy) {
    startBattle();
    charge(own(0));
    openPanel(own(0));
    cast();
    ASSERT_TRUE(SkillManage::getInstance()->ISOpenTwoclick_CardSprite());
    tap(own(3)->getPosition());
    EXPECT_TRUE(SkillManage::getInstance()->ISOpenTwoclick_CardSprite()) << "An ally is not a valid target.";
    const int before = lifeAndArmourOf(enemy(2));
    tap(enemy(2)->getPosition());
    wait(castSeconds);
    EXPECT_LT(lifeAndArmourOf(enemy(2)), before);
}

TEST_F(CardPanelTest, ThePanelShowsACardsSkillsAndItsOtherForm) {
    startBattle();
    data->favourWins = {10, 40, 120};  // the victories for the favour levels 1, 2 and 3
    own(1)->favor = 1;                 // the second skill is unlocked, the third one is not
    own(1)->change_id = "3_card";      // the card's other form
    charge(own(1));

    // The skills
    openPanel(own(1));
    EXPECT_TRUE(shown("Main skill"));
    EXPECT_TRUE(castButton());
    EXPECT_FALSE(shown(conditionOfSkill));
    tap(favourSkill);
    EXPECT_TRUE(shown("Favour skill"));
    EXPECT_FALSE(shown(conditionOfSkill)) << "It is already unlocked.";
    tap(thirdSkill);
    EXPECT_TRUE(shown("Opens after 40 won battles"));

    // The other form
    tap(otherForm);
    EXPECT_TRUE(shown("Osric Lampkeeper"));
    wait(0.1);
    EXPECT_FALSE(castButton()) << "The panel shows the other form, which cannot cast now.";
    tap(favourSkill);
    tap(otherForm);
    EXPECT_TRUE(shown("Sela Greenbow"));
    closePanel();

    own(1)->change_id = "nobody";  // not in the table of cards
    openPanel(own(1));
    EXPECT_FALSE(shown(otherForm));
    closePanel();

    openPanel(enemy(1));
    tap(thirdSkill);
    EXPECT_FALSE(shown("Opens after 40 won battles")) << "An enemy cannot unlock skills.";
}

TEST_F(CardPanelTest, AnOpenPanelShowsTheCurrentValues) {
    startBattle();
    openPanel(own(1));
    tap(favourSkill);
    own(1)->setCurrentHp(77, false, false);
    wait(0.1);
    EXPECT_TRUE(shown("77"));
    EXPECT_TRUE(shown("Favour skill")) << "The selected skill is still open.";
    own(1)->setCardBase(data->getTargetIndexCardBase("3_card"));
    wait(0.1);
    EXPECT_TRUE(shown("Osric Lampkeeper")) << "the name of the hero's new form";
    own(1)->isLive = false;
    wait(0.1);
    EXPECT_FALSE(isPanelOpen()) << "The card is dead.";
}
