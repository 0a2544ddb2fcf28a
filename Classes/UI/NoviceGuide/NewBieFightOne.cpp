// The first lesson: swapping gems, and attacking with skulls.
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Parse/Master.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

namespace {

using Step = LessonStep;
using enum GemColour::Value;
constexpr const char* skull = "stone_6.png";

// Removes the enemy's card at the end of the lesson, whatever health it has left.
void defeatEnemy(PlayLayer& battle) {
    const Army* enemies = battle.enemyMaster->army;
    endHighlight(enemies, 0, EffectKind::EnhanceHp);
    if (enemies && !enemies->cards.empty()) post("cmd_fightremovedeadcard", enemies->cards.front());
    auto endBattle = [](Node* battle) { static_cast<PlayLayer*>(battle)->getCurrentFgihtStage(); };
    battle.runAction(sequence(wait(1), callWithNode(endBattle)));
}

const std::vector<Step> script{
    // The two sides take their places.
    {.words = 0},
    {.words = 1},
    {.words = 2},
    {.words = Step::silence,
     .shade = Step::Light,
     .touch = Step::AsBefore,
     .until = Step::DeedDone,
     .deed = [](PlayLayer& battle) { battle.guideOneCardSelf(); }},
    {.words = 3},
    {.words = 4},
    {.until = Step::DeedDone,
     .isUnmasked = true,
     .deed = [](PlayLayer& battle) { battle.guideOneCardEnemy(); }},
    {.words = 5},
    {.words = 6, .shade = Step::Light},
    missionPage(),

    // The board appears.
    {.number = Lesson::afterMission, .words = 7, .shade = Step::Light},
    {.until = Step::DeedDone,
     .isUnmasked = true,
     .deed =
         [](PlayLayer& battle) {
             battle.guideOneLastInit();
             battle.initPlayGuide(0);
         }},
    {.words = 8},

    // The first swap clears two groups of three gems, and three skulls fall from above.
    {.words = 9,
     .touch = Step::Through,
     .area = {585, 360, 160, 80},
     .gems = {{4, 1}, {4, 2}, {4, 3}, {4, 4}, {4, 5}, {4, 6}},
     .swap = {{{4, 3}, {4, 4}}},
     .until = Step::Swap},
    {.shade = Step::Light,
     .touch = Step::Nothing,
     .keepsHoles = true,
     .until = Step::Landing,
     .deed =
         [](PlayLayer& battle) {
             planTopRow(battle,
                        {{1, Purple}, {2, Green}, {3, Attack}, {4, Yellow}, {5, Attack}, {6, Attack}});
             startTick(battle);
         }},
    {.words = 10, .shade = Step::Dark},
    {.words = 11},
    {.words = 12, .shade = Step::Dark, .gemShape = skull, .gems = {{7, 3}, {7, 5}, {7, 6}}},
    {.words = 13,
     .holes = {ownCard(0)},
     .deed = [](PlayLayer& battle) { highlight(battle.ownArmy, 0, EffectKind::EnhanceAttack); }},

    // The second swap clears the skulls, so the hero attacks.
    {.words = 14,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {585, 600, 160, 80},
     .gemShape = skull,
     .gems = {{7, 3}, {7, 4}, {7, 5}, {7, 6}},
     .swap = {{{7, 3}, {7, 4}}},
     .until = Step::Swap,
     .deed =
         [](PlayLayer& battle) {
             endHighlight(battle.ownArmy, 0, EffectKind::EnhanceAttack);
             planTopRow(battle, {{4, Yellow}, {5, Attack}, {6, Purple}});
         }},
    {.touch = Step::Nothing, .gems = {{7, 3}, {7, 4}, {7, 5}, {7, 6}}, .until = Step::Landing},

    // The attack has reduced the enemy's armour and life.
    {.words = 15, .holes = {enemyCard()}},
    {.words = 16,
     .keepsHoles = true,
     .deed = [](PlayLayer& battle) { highlight(battle.enemyMaster->army, 0, EffectKind::EnhanceArror); }},
    {.words = 17,
     .keepsHoles = true,
     .deed =
         [](PlayLayer& battle) {
             endHighlight(battle.enemyMaster->army, 0, EffectKind::EnhanceArror);
             highlight(battle.enemyMaster->army, 0, EffectKind::EnhanceHp);
             startTick(battle);
         }},
    {.touch = Step::Nothing, .until = Step::BattleOver, .deed = defeatEnemy},

    {.words = 18},
    {.words = 19},
    {.words = 20},
    victoryScreen(),
    {.number = Lesson::afterTaught, .isUnmasked = true, .deed = finishLesson},
};

}  // namespace

const Lesson firstLesson{.steps = inOrder(script),
                         .stage = -7,
                         .isTaught = true,
                         .isStaged = true,
                         .mayEndAtOnce = true,
                         .computer = AiType::Patient};

NewBieFightOne::NewBieFightOne() : BattleGuide(firstLesson) {
    startsPaused = true;
}
