#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Parse/Master.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

namespace {

using Step = LessonStep;
constexpr Rect firstSwap{585, 360, 160, 80}, secondSwap{585, 600, 160, 80};

// Removes the enemy's card at the end of the lesson, whatever health it has left.
void defeatEnemy(PlayLayer& battle) {
    const Army* enemies = battle.enemyMaster->army;
    showEffect(enemies, 0, EffectKind::EnhanceHp, false);
    if (enemies && !enemies->cards.empty()) post("cmd_fightremovedeadcard", enemies->cards.front());
    battle.runAction(sequence(
        wait(1), callWithNode([](Node* node) { static_cast<PlayLayer*>(node)->getCurrentFgihtStage(); })));
}

const std::vector<Step> script{
    {.number = 0, .next = 1, .words = 0},
    {.number = 1, .next = 2, .words = 1},
    {.number = 2, .next = 3, .words = 2},
    {.number = 3,
     .next = 4,
     .words = Step::silence,
     .shade = Step::Light,
     .touch = Step::AsBefore,
     .deed = [](PlayLayer& battle) { battle.guideOneCardSelf(); }},
    {.number = 4, .next = 5, .words = 3},
    {.number = 5, .next = 6, .words = 4},
    {.number = 6,
     .next = 7,
     .isUnmasked = true,
     .deed = [](PlayLayer& battle) { battle.guideOneCardEnemy(); }},
    {.number = 7, .next = 8, .words = 5},
    {.number = 8, .next = 100, .words = 6, .shade = Step::Light},
    {.number = 100, .next = -100, .isUnmasked = true, .deed = openMission},
    {.number = 9, .next = 10, .words = 7, .shade = Step::Light},
    {.number = 10,
     .next = 11,
     .isUnmasked = true,
     .deed =
         [](PlayLayer& battle) {
             battle.guideOneLastInit();
             battle.initPlayGuide(0);
         }},
    {.number = 11, .next = 15, .words = 8},

    // The first swap clears two rows at once, and three attack gems fall from above.
    {.number = 15,
     .next = 16,
     .words = 9,
     .touch = Step::Through,
     .area = firstSwap,
     .gems = {{4, 1}, {4, 2}, {4, 3}, {4, 4}, {4, 5}, {4, 6}},
     .swap = {{{4, 3}, {4, 4}}},
     .until = Step::Swap},
    {.number = 16,
     .next = 101,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .keepsHoles = true,
     .until = Step::Landing,
     .deed =
         [](PlayLayer& battle) {
             battle.presetColours = {{1, 7, 5}, {2, 7, 2}, {3, 7, 6}, {4, 7, 4}, {5, 7, 6}, {6, 7, 6}};
             startTick(battle);
         }},
    {.number = 101, .next = 102, .words = 10, .shade = Step::Dark},
    {.number = 102, .next = 17, .words = 11},
    {.number = 17,
     .next = 18,
     .words = 12,
     .shade = Step::Dark,
     .gemFrame = "stone_6.png",
     .gems = {{7, 3}, {7, 5}, {7, 6}}},
    {.number = 18,
     .next = 19,
     .words = 13,
     .holes = {{"BTC.csb", {21, 492}}},
     .deed = [](PlayLayer& battle) { showEffect(battle.ownArmy, 0, EffectKind::EnhanceAttack, true); }},

    // The second swap clears the attack gems, so the hero attacks.
    {.number = 19,
     .next = 20,
     .words = 14,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = secondSwap,
     .gemFrame = "stone_6.png",
     .gems = {{7, 3}, {7, 4}, {7, 5}, {7, 6}},
     .swap = {{{7, 3}, {7, 4}}},
     .until = Step::Swap,
     .deed =
         [](PlayLayer& battle) {
             showEffect(battle.ownArmy, 0, EffectKind::EnhanceAttack, false);
             battle.presetColours = {{4, 7, 4}, {5, 7, 6}, {6, 7, 5}};
         }},
    {.number = 20,
     .next = 21,
     .touch = Step::Nothing,
     .gems = {{7, 3}, {7, 4}, {7, 5}, {7, 6}},
     .until = Step::Landing},
    {.number = 21, .next = 22, .words = 15, .holes = {{"BTC2.csb", {1036, 489}}}},
    {.number = 22,
     .next = 23,
     .words = 16,
     .keepsHoles = true,
     .deed =
         [](PlayLayer& battle) { showEffect(battle.enemyMaster->army, 0, EffectKind::EnhanceArror, true); }},
    {.number = 23,
     .next = 24,
     .words = 17,
     .keepsHoles = true,
     .deed =
         [](PlayLayer& battle) {
             showEffect(battle.enemyMaster->army, 0, EffectKind::EnhanceArror, false);
             showEffect(battle.enemyMaster->army, 0, EffectKind::EnhanceHp, true);
             startTick(battle);
         }},
    {.number = 24, .next = 25, .touch = Step::Nothing, .deed = defeatEnemy},

    {.number = 25, .next = 26, .words = 18},
    {.number = 26, .next = 27, .words = 19},
    {.number = 27, .next = 28, .words = 20},
    {.number = 28, .next = -100, .isUnmasked = true, .deed = showVictory},
    {.number = 29, .next = 29, .isUnmasked = true, .deed = finishLesson},
};

}  // namespace

const Lesson firstLesson{.steps = script,
                         .stage = -7,
                         .afterMission = 9,
                         .afterTaught = 29,
                         .isTaught = true,
                         .isStaged = true,
                         .mayEndAtOnce = true,
                         .computer = AiType::Patient};

NewBieFightOne::NewBieFightOne() : BattleGuide(firstLesson) {
    firstStep = 0;
    startsPaused = true;
}
