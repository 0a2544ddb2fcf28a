#include <functional>
#include <map>
#include <memory>

#include "BoardFixture.h"
#include "CoreFight/AI.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Tools/ParseData.h"
#include "engine/base/NotificationCenter.h"

// Who may act, and when.

namespace {

class ActTest : public BoardTest {
protected:
    // A skill of one row that wants a pick; it does what the logic says.
    void teach(CardSprite* card, int logic, int side, std::array<int, 4> values = {}) {
        auto* row = new SkillCoreData;
        row->dothing = 1;
        row->logicStage = logic;
        row->selectParameter = {side, 1, -1, -1, -1, -1, -1, -1, -1, -1};
        row->LogicP.assign(values.begin(), values.end());
        row->NumP1 = {"3", "0"};
        auto* skill = new SkillData;
        skill->rows.push_back(row);
        card->skillDataArray.pushBack(skill);
        skill->release();
        card->mp = card->f_maxmp;
    }
    SkillManage* skills = SkillManage::getInstance();
    static constexpr int cleanse = 7, absorb = 29, clearGems = 3;
};

// One rule for the finger, the cast button and the computer.
TEST_F(ActTest, APlayerActsOnceAndOnABoardAtRest) {
    struct Case {
        const char* what;
        std::function<void()> before;
        bool swaps, casts;
    };
    const Case cases[] = {
        {"his move is due", [] {}, true, true},
        {"the enemy's turn", [this] { data->isMyTurn = false; }, false, false},
        {"he has moved", [this] { battle->isActionOver = true; }, false, false},
        {"gems have gone", [this] { battle->isBoardSettled = false; }, false, false},
        {"gems move", [] { PlayLayer::m_isTouchEnable = false; }, false, false},
        {"a skill is shown", [this] { skills->isSkillEffectOver = false; }, false, false},
        {"a skill runs", [this] { skills->isIdle = false; }, false, false},
        {"the turn is being announced", [this] { battle->gameStage = BattleStage::OwnStart; }, false, false},
        {"it is decided", [this] { battle->isFightActive = false; }, false, false},
        {"the card lacks energy", [this] { own(0)->mp = 9; }, true, false},
        {"the card is frozen", [this] { own(0)->isCanSkill = false; }, true, false},
    };
    begin();
    tickByHand();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        data->isMyTurn = battle->isBoardSettled = PlayLayer::m_isTouchEnable = battle->isFightActive = true;
        skills->isSkillEffectOver = skills->isIdle = own(0)->isCanSkill = true;
        battle->isActionOver = false;
        battle->gameStage = BattleStage::OwnAction;
        own(0)->mp = own(0)->f_maxmp;
        c.before();
        EXPECT_EQ(battle->maySwap(), c.swaps);
        EXPECT_EQ(battle->mayCast(own(0)), c.casts);
        EXPECT_FALSE(battle->mayCast(enemy(0)));
    }
    data->isMyTurn = skills->isIdle = skills->isSkillEffectOver = true;
}

// Who is alone has nobody to consume: neither he nor the computer spends his energy on it.
TEST_F(ActTest, ASkillWithoutAnybodyToPickIsNotCast) {
    begin();
    for (CardSprite* caster : {own(0), enemy(0)}) {
        teach(caster, absorb, 0);
        EXPECT_TRUE(skills->isReady(caster));
    }
    Army* armies[] = {battle->ownArmy, battle->enemyMaster->army};
    for (Army* army : armies) {
        while (army->cards.size() > 1) battle->leaveArmy(army, army->cards.back());
    }
    EXPECT_FALSE(battle->mayCast(own(0)));
    EXPECT_FALSE(AI::getInstance()->ISAICanUseSkill(battle->enemyMaster->army));
    own(0)->skillDataArray.clear();
    teach(own(0), cleanse, 0);
    EXPECT_TRUE(battle->mayCast(own(0))) << "he may pick himself";
}

// Four in a row light the button while gems still fall.
TEST_F(ActTest, ACastDuringAFallWaitsAndAPickOfAGemIsAlwaysTaken) {
    write("SpineAnime/zhuzidoudong.json",
          R"({"parts": [{"name": "all"}], "animations": {"animation4": {"length": 30}}})");
    write("SpineAnime/zhuzidoudong.atlas", R"({"picture": "transparent.png"})");
    begin();
    teach(own(0), clearGems, -1, {7, 1, 0, 0});
    lay({"...5....", "555....."});
    drag(1, 3, 0, 3);
    seconds(0.3);
    EXPECT_FALSE(PlayLayer::ISLockSkill) << "the move has earned another one";
    battle->OpenTargeCP_Skill(own(0));
    EXPECT_EQ(own(0)->mp, own(0)->f_maxmp) << "too early";
    for (int i = 0; i < 100 && !battle->mayCast(own(0)); ++i) seconds(0.1);
    battle->OpenTargeCP_Skill(own(0));
    ASSERT_TRUE(skills->ISOpenTwoclick_SushiSprite());
    PlayLayer::m_isTouchEnable = false;  // as gems leave it that still fall
    seconds(0.5);
    drag(4, 4, 4, 4);
    EXPECT_FALSE(battle->touchSpine) << "the finger's light has gone with the gem";
    seconds(2);
    EXPECT_FALSE(skills->ISOpenTwoclick_SushiSprite());
    awaitStage(BattleStage::EnemyAction);
}

// The other one gives up, or he does himself: no card and no request for a gem lies under the result.
TEST_F(ActTest, APickAndAnOpenCardEndWithTheBattle) {
    begin();
    lay({});
    teach(own(0), clearGems, -1, {7, 1, 0, 0});
    battle->OpenTargeCP_Skill(own(0));
    battle->createSkillLayer(own(1));
    ASSERT_TRUE(skills->ISOpenTwoclick_SushiSprite());
    ASSERT_TRUE(battle->skillPanelLayer);
    NotificationCenter::getInstance()->postNotification("cmd_fightLoseLayer");
    EXPECT_FALSE(skills->ISOpenTwoclick_SushiSprite());
    EXPECT_FALSE(battle->skillPanelLayer);
}

// A skill that answers the blow comes first. Whoever was struck falls when the blow is seen, not before.
TEST_F(ActTest, TheFallenStandUntilTheBlowLands) {
    data->skillConfig = table("skill_config.json");
    begin();
    SkillEffectData hit;
    hit.type = 3;
    own(0)->attackEffectArray = {&hit};
    own(0)->attackEffectTimes = {1};
    Trigger* answer = Trigger::create();
    answer->triggerStage = BattleEvent::Hit;
    answer->skillID = 101;  // 1 attack more
    own(0)->triggerArray.pushBack(answer);
    CardSprite* struck = enemy(0);
    struck->currentArror = 0;
    struck->currentHp = 1;

    lay({"..6.....", "66......"});
    drag(1, 2, 0, 2);
    for (int i = 0; i < 60 && struck->isLive; ++i) seconds(1.0 / 60);
    EXPECT_EQ(own(0)->currentAttack, 8) << "the answer";
    seconds(0.9);
    EXPECT_EQ(enemy(0), struck);
    EXPECT_EQ(told("dead"), 0);
    seconds(0.7);
    EXPECT_EQ(told("dead"), 1);
}

// A room counts casts. Each caster is told to it once, also when the skill of another was shown meanwhile,
// and when he has died of it.
TEST_F(ActTest, ARoomHearsOfEachCasterOnce) {
    struct Script : GuankaBase {
        explicit Script(std::map<Ref*, int>& ended) : ended(ended) {}
        void Pass_UseSkillEndCheck(Ref* caster) override { ++ended[caster]; }
        std::map<Ref*, int>& ended;
    };
    data->skillConfig = table("skill_config.json");
    begin();
    std::map<Ref*, int> ended;
    GuankaManager::getInstance()->script = std::make_unique<Script>(ended);
    Trigger* lastWord = Trigger::create();
    lastWord->triggerStage = BattleEvent::ItDied;
    lastWord->skillID = 107;  // 2 damage to every enemy
    const RefPtr<CardSprite> victim = enemy(0);
    victim->triggerArray.pushBack(lastWord);
    victim->currentArror = 0;
    victim->currentHp = 1;
    SkillData* skill = ParseData::getInstance()->getSkillData("2_skill");  // damage to every enemy
    own(0)->skillDataArray.pushBack(skill);
    skill->release();
    own(0)->mp = own(0)->f_maxmp;
    battle->OpenTargeCP_Skill(own(0));
    awaitStage(BattleStage::EnemyAction);
    EXPECT_EQ(ended, (std::map<Ref*, int>{{own(0), 1}, {victim.get(), 1}}));
    GuankaManager::getInstance()->createGuanka("");
}

}  // namespace
