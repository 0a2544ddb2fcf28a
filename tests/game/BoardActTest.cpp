/*
 * Plays short battles on prepared boards and checks who may act at which moment and what happens
 * when a strike, a cast or the battle ends. Most tests call `begin()`, give a card a skill with
 * `teach` or `addTrigger`, act by dragging gems or casting, and then play frames until the
 * expected stage. The permission to act depends on flags spread over the battle, the board, the
 * skill manager and the card, which several tests set directly.
 */
#include <functional>
#include <map>
#include <memory>

#include "BoardFixture.h"
#include "CoreFight/AI.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Tools/ParseData.h"
#include "engine/base/NotificationCenter.h"

// When players can swap gems and cast skills.

namespace {

class BoardActTest : public BoardTest {
protected:
    // The manager is a singleton, so flags that a test changes here stay changed unless the test
    // sets them back.
    SkillManage* skills = SkillManage::getInstance();
};

// A skill that needs a gem picked by the player. After the cast it waits for that pick, which the
// tests below make use of.
const std::vector<SkillRow> clearsPickedGem{
    {Logic::ClearGems, thePickedGem, {GemGroup::AnyColour, GemChoice::Picked}}};

TEST_F(BoardActTest, PlayersGetOneActionWhenTheBoardHasSettled) {
    struct Case {
        const char* what;
        std::function<void()> prepare;
        bool canSwap, canCast;
    };
    constexpr bool yes = true, no = false;
    const Case cases[] = {
        {"in the player's turn", [] {}, yes, yes},
        {"in the enemy's turn", [this] { data->isMyTurn = false; }, no, no},
        {"after the player has acted", [this] { battle->isActionOver = true; }, no, no},
        {"before cleared gems are replaced", [this] { battle->isBoardSettled = false; }, no, no},
        {"while gems move", [] { PlayLayer::m_isTouchEnable = false; }, no, no},
        {"while a skill is shown", [this] { skills->isSkillEffectOver = false; }, no, no},
        {"while a skill runs", [this] { skills->isIdle = false; }, no, no},
        {"while the turn is announced", [this] { battle->gameStage = BattleStage::OwnStart; }, no, no},
        {"after the battle", [this] { battle->isFightActive = false; }, no, no},
        {"with too little energy", [this] { own(0)->mp = energyCost - 1; }, yes, no},
        {"with a frozen card", [this] { own(0)->isCanSkill = false; }, yes, no},
    };
    begin();
    tickByHand();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        // Every flag is set to the value that permits acting, so each case fails for the single
        // reason that it introduces. No frame is played in this loop, so the battle cannot change
        // the flags in between.
        data->isMyTurn = true;
        PlayLayer::m_isTouchEnable = true;
        battle->isFightActive = true;
        battle->isBoardSettled = true;
        battle->isActionOver = false;
        battle->gameStage = BattleStage::OwnAction;
        skills->isSkillEffectOver = true;
        skills->isIdle = true;
        own(0)->isCanSkill = true;
        own(0)->mp = energyCost;

        c.prepare();

        EXPECT_EQ(battle->maySwap(), c.canSwap);
        EXPECT_EQ(battle->mayCast(own(0)), c.canCast);
        EXPECT_FALSE(battle->mayCast(enemy(0)));
    }
    // These flags must not stay in the state of whichever case comes last.
    data->isMyTurn = true;
    skills->isIdle = true;
    skills->isSkillEffectOver = true;
}

TEST_F(BoardActTest, ACardWithoutAlliesCannotCastASkillForAnAlly) {
    begin();
    CardSprite* const casters[] = {own(0), enemy(0)};
    for (CardSprite* caster : casters) {
        teach(caster, {{Logic::Absorb, pickedFriend}});
        // With allies present the skill is ready, so the refusals below can only come from their
        // absence.
        EXPECT_TRUE(skills->isReady(caster));
    }
    for (Army* army : {battle->ownArmy.get(), battle->enemyMaster->army.get()}) {
        while (army->cards.size() > 1) battle->leaveArmy(army, army->cards.back());
    }
    EXPECT_FALSE(battle->mayCast(own(0)));
    EXPECT_FALSE(AI::getInstance()->ISAICanUseSkill(battle->enemyMaster->army));

    teach(own(0), {{Logic::Cleanse, pickedFriend}});
    EXPECT_TRUE(battle->mayCast(own(0))) << "The caster can pick itself.";
}

// A match of four gives an extra action. The player can use it only after the board has settled.
TEST_F(BoardActTest, SkillsCannotBeCastWhileGemsFall) {
    // The fixture does not create this skeleton, and its animation has a name that the fixture's
    // skeletons lack.
    write("SpineAnime/zhuzidoudong.json",
          R"({"parts": [{"name": "all"}], "animations": {"animation4": {"length": 30}}})");
    write("SpineAnime/zhuzidoudong.atlas", R"({"picture": "transparent.png"})");
    begin();
    teach(own(0), clearsPickedGem);
    setBoard({"...5....", "555....."});
    // Swaps the two gems of column 3, which turns "555." into "5555".
    drag(1, 3, 0, 3);
    playFor(0.3);
    EXPECT_FALSE(PlayLayer::ISLockSkill) << "The match of four has already unlocked skills.";
    battle->OpenTargeCP_Skill(own(0));
    EXPECT_EQ(own(0)->mp, energyCost) << "The skill is not cast while gems fall.";

    // Waits at most 10 seconds for the board to settle and stops as soon as the cast is allowed.
    for (int i = 0; i < 100 && !battle->mayCast(own(0)); ++i) playFor(0.1);
    battle->OpenTargeCP_Skill(own(0));
    ASSERT_TRUE(skills->ISOpenTwoclick_SushiSprite());

    // The board is busy, but it still accepts the gem that the skill asks for.
    PlayLayer::m_isTouchEnable = false;
    playFor(0.5);
    // A drag that ends where it began is a tap, which picks this gem.
    drag(4, 4, 4, 4);
    EXPECT_FALSE(battle->touchSpine) << "The glow under the finger disappears with the gem.";
    playFor(2);
    EXPECT_FALSE(skills->ISOpenTwoclick_SushiSprite());
    awaitStage(BattleStage::EnemyAction);
}

TEST_F(BoardActTest, TheEndOfABattleCancelsPicksAndClosesPanels) {
    begin();
    setBoard({});
    teach(own(0), clearsPickedGem);
    battle->OpenTargeCP_Skill(own(0));
    // The pick is still open for one card while the panel shows another, so the end of the battle
    // has to deal with both.
    battle->createSkillLayer(own(1));
    ASSERT_TRUE(skills->ISOpenTwoclick_SushiSprite());
    ASSERT_TRUE(battle->skillPanelLayer);
    NotificationCenter::getInstance()->postNotification("cmd_fightLoseLayer");
    EXPECT_FALSE(skills->ISOpenTwoclick_SushiSprite());
    EXPECT_FALSE(battle->skillPanelLayer);
}

// The damage of a strike counts at once and can trigger skills. The dead card stays until the strike is
// shown.
TEST_F(BoardActTest, ADeadCardStaysUntilTheStrikeIsShown) {
    constexpr int gainsOneAttack = 101;
    data->skillConfig = table("skill_config.json");
    begin();
    constexpr int showsDamage = 3;
    SkillEffectData hit;
    // `attackEffectArray` gets the address of this local variable, so it has to live until the
    // strike has been shown.
    hit.type = showsDamage;
    own(0)->attackEffectArray = {&hit};
    own(0)->attackEffectTimes = {1};  // second
    addTrigger(own(0), BattleEvent::Hit, gainsOneAttack);
    CardSprite* target = enemy(0);
    // Without armour and with one hit point, the first damage kills the card.
    target->currentArror = 0;
    target->currentHp = 1;

    setBoard({"..6.....", "66......"});  // a match of attack gems
    drag(1, 2, 0, 2);
    // Stops at the first frame in which the card counts as dead, or after one second. The
    // triggered attack point must be there already, long before the damage is shown.
    for (int frame = 0; frame < 60 && target->isLive; ++frame) playFor(1.0 / 60);
    EXPECT_EQ(own(0)->currentAttack, startAttack + 1);
    // The damage is shown one second into the strike, so after 0.9 seconds the dead card is still
    // in its place. The 0.7 seconds below lead past that moment.
    playFor(0.9);
    EXPECT_EQ(enemy(0), target);
    EXPECT_EQ(timesSent("card died"), 0);
    playFor(0.7);
    EXPECT_EQ(timesSent("card died"), 1);
}

// Challenge rooms count casts. Here the cast kills a card, which casts its own skill as it dies.
TEST_F(BoardActTest, RoomsCountEachCasterOnce) {
    // Counts casts per card, so a card that is reported twice shows up as 2 and not as a further
    // entry.
    struct CountingRoom : GuankaBase {
        explicit CountingRoom(std::map<Ref*, int>& casts) : casts(casts) {}
        void Pass_UseSkillEndCheck(Ref* caster) override { ++casts[caster]; }
        std::map<Ref*, int>& casts;
    };
    constexpr int damagesEveryEnemy = 107;
    data->skillConfig = table("skill_config.json");
    begin();
    std::map<Ref*, int> casts;
    GuankaManager::getInstance()->script = std::make_unique<CountingRoom>(casts);
    // The card leaves the army when it dies, so `enemy(0)` could then be another one. The
    // reference also keeps the card alive for the comparison at the end.
    const RefPtr<CardSprite> victim = enemy(0);
    addTrigger(victim, BattleEvent::ItDied, damagesEveryEnemy);
    victim->currentArror = 0;
    victim->currentHp = 1;

    teach(own(0), {{Logic::Damage, everyEnemy, {}, "3"}});
    battle->OpenTargeCP_Skill(own(0));
    awaitStage(BattleStage::EnemyAction);
    EXPECT_EQ(casts, (std::map<Ref*, int>{{own(0), 1}, {victim.get(), 1}}));
    // Replaces the counting room, which the singleton would otherwise keep although its reference
    // to `casts` ends with this test.
    GuankaManager::getInstance()->createGuanka("");
}

}  // namespace
