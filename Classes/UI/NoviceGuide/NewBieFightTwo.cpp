// The second lesson: charging a card with gems, and casting its skill.
#include "CoreFight/Cards/Army.h"
#include "CoreFight/PlayLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"

namespace {

using Step = LessonStep;
using enum GemColour::Value;

constexpr float secondsToWatch = 1.5f;  // the time for a skill's effect before the lesson continues

// `LessonStep` and `LessonSteps.h` explain how to read and write these steps.
const std::vector<Step> script{
    // The prepared board appears.
    {.touch = Step::NoTouches,
     .until = Step::ActionDone,
     .action = [](PlayLayer& battle) { battle.guideTwoLastStart(); }},  // creates the board
    missionPage(),
    say(21),       // "Striking is half of it. Every card also has a skill."
    say(22),       // "A skill needs energy, and energy comes from gems."
    say(23),       // "Every card has a stone, and the stone has a colour."
    {.words = 59,  // "This is Sela. Green gems charge her; the number counts ..."
     .holes = {ownCard(0)},
     .action = [](PlayLayer& battle) { highlight(battle.ownArmy, 0, EffectKind::EnhanceMagic); }},

    // A swap starts a chain reaction, which charges two cards. The battle pauses twice to explain it.
    forceSwap(
        {{3, 3}, {2, 3}},
        {.words = 24,  // "My stone is brown. Drag this gem down, and three ..."
         .gems = {{2, 2}, {3, 3}, {2, 4}, {2, 3}},
         .holes = {ownCard(1)},
         .until = Step::Swap,
         .action = [](PlayLayer& battle) { endHighlight(battle.ownArmy, 0, EffectKind::EnhanceMagic); }}),
    {.shade = Step::Light, .touch = Step::NoTouches, .until = Step::Landing, .action = resumeBattle},
    {.words = 25, .shade = Step::Light, .action = pauseBattle},  // "See? The energy flies to my stone."
    watchUntil(Step::BoardRests, resumeBattle),
    {.words = 26,  // "And that was a combo: falling gems made ..."
     .shade = Step::Light,
     .action = pauseBattle},
    sayInLight(27),  // "Every row of a combo charges, too. I only had to stand ..."

    // The second card is charged, but the player has already made their move.
    sayInLight(28),  // "Now look at the second card. Yes, that is me."
    {.words = 29,    // "I glow: my energy is full. The number is now my ..."
     .shade = Step::Light,
     .action = [](PlayLayer& battle) { highlight(battle.ownArmy, 1, EffectKind::FullMagic); }},
    {.words = 30,  // "A card that glows can cast its skill in place of a move."
     .shade = Step::Light,
     .action = [](PlayLayer& battle) { endHighlight(battle.ownArmy, 1, EffectKind::FullMagic); }},
    sayInLight(31),  // "But your move is made, and a move ends the turn ..."
    {.words = 32,    // "So now it is their turn. Chin up!"
     .shade = Step::Light,
     .touch = Step::NoTouches,
     .until = Step::EnemyTurn,
     .action = resumeBattle},
    {.words = Step::noWords,
     .shade = Step::Light,
     .touch = Step::NoTouches,
     .until = Step::OwnTurn,
     .enemySwap = {{{7, 4}, {7, 3}}}},

    // The player casts the skill of the charged card. It defeats the last enemy.
    sayInLight(33),                                           // "Ow! They can use the skulls as well!"
    tapOwnCard(1, {.words = 34, .until = Step::CardOpened}),  // "It is one board for everybody. Our ..."
    {.words = 35, .holes = {skillText}},                      // "Here you can read what the skill does ..."
    pressCast("stone_6.png", secondsToWatch),
    {.words = 36,  // "That was my skill, child."
     .shade = Step::Light,
     .touch = Step::NoTouches,
     .until = Step::BattleOver},

    say(37),  // "Nobody left. I had hoped for a longer fight."
    say(38),  // "Can all of them do that?"
    victoryScreen(),
    {.removesMask = true, .action = finishLesson},
};

}  // namespace

const Lesson secondLesson{.steps = numbered(script),
                          .stage = -6,  // the stage with the texts of this lesson's pages
                          .isTaught = true,
                          .mayEndAtOnce = true,  // skips the last steps if the server wants short tutorials
                          // New gems fall in this order. They make the chain reaction possible.
                          .colours = {Brown, Yellow, Attack, Purple, Blue, Yellow, Brown, Brown, Brown,
                                      Attack, Attack, Blue, Brown, Yellow, Attack}};
