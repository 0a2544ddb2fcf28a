// The second lesson: charging a card with gems, and casting its skill.
#include "CoreFight/Cards/Army.h"
#include "CoreFight/PlayLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"

namespace {

using Step = LessonStep;
using enum GemColour::Value;

const std::vector<Step> script{
    {.touch = Step::Nothing,
     .until = Step::DeedDone,
     .deed = [](PlayLayer& battle) { battle.guideTwoLastStart(); }},
    missionPage(),
    {.number = Lesson::afterMission, .words = 21},
    {.words = 22},
    {.words = 23},
    {.words = 59,
     .shade = Step::Dark,
     .holes = {ownCard(0)},
     .deed = [](PlayLayer& battle) { highlight(battle.ownArmy, 0, EffectKind::EnhanceMagic); }},

    // A swap starts a chain reaction, which charges two cards. The battle pauses twice to explain it.
    {.words = 24,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {585, 200, 80, 160},
     .gems = {{2, 2}, {3, 3}, {2, 4}, {2, 3}},
     .holes = {ownCard(1)},
     .swap = {{{3, 3}, {2, 3}}},
     .until = Step::Swap,
     .deed = [](PlayLayer& battle) { endHighlight(battle.ownArmy, 0, EffectKind::EnhanceMagic); }},
    {.shade = Step::Light,
     .touch = Step::Nothing,
     .keepsHoles = true,
     .until = Step::Landing,
     .deed = startTick},
    {.words = 25, .shade = Step::Light, .deed = stopTick},
    {.words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .until = Step::BoardRests,
     .deed = startTick},
    {.words = 26, .shade = Step::Light, .deed = stopTick},
    {.words = 27, .shade = Step::Light},

    // The second card is charged, but the player has already made their move.
    {.words = 28, .shade = Step::Light},
    {.words = 29, .deed = [](PlayLayer& battle) { highlight(battle.ownArmy, 1, EffectKind::FullMagic); }},
    {.words = 30,
     .shade = Step::Light,
     .deed = [](PlayLayer& battle) { endHighlight(battle.ownArmy, 1, EffectKind::FullMagic); }},
    {.words = 31, .shade = Step::Light},
    {.words = 32, .shade = Step::Light, .touch = Step::Nothing, .until = Step::EnemyTurn, .deed = startTick},
    {.words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .until = Step::OwnTurn,
     .enemySwap = {{{7, 4}, {7, 3}}},
     .deed = [](PlayLayer& battle) { battle.presetColours.clear(); }},

    // The player casts the skill of the charged card. It defeats the last enemy.
    {.words = 33, .shade = Step::Light},
    {.words = 34,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {21, 335, 300, 180},
     .holes = {ownCard(1)},
     .hand = tapAt({171, 425}),
     .until = Step::CardOpened},
    {.words = 35, .shade = Step::Dark, .holes = {skillText}},
    pressCast("stone_6.png", 1.5f),
    {.words = 36, .shade = Step::Light, .touch = Step::Nothing, .until = Step::BattleOver},

    {.words = 37, .shade = Step::Dark},
    {.words = 38, .shade = Step::Dark},
    victoryScreen(),
    {.number = Lesson::afterTaught, .isUnmasked = true, .deed = finishLesson},
};

}  // namespace

const Lesson secondLesson{.steps = inOrder(script),
                          .stage = -6,
                          .isTaught = true,
                          .mayEndAtOnce = true,
                          .colours = {Brown, Yellow, Attack, Purple, Blue, Yellow, Brown, Brown, Brown,
                                      Attack, Attack, Blue, Brown, Yellow, Attack}};
