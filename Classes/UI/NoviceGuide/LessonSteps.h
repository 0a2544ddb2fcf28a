#pragma once

#include <vector>

#include "CoreFight/Novice.h"

// The building blocks of the lessons' scripts. A script is a list of `LessonStep`s. For example:
//
//     say(10),                             // the guide says text 10; a tap continues
//     {.words = 12, .gems = {{7, 3}}},     // says text 12 and highlights only this gem
//     forceSwap({{7, 3}, {7, 4}}, {...}),  // waits until the player swaps these two gems
//
// Gems are written as {row, column}, counted from 0 in the lower left corner of the board.

// Numbers the steps, so that each step leads to the next one in the list. Steps that explain a mistake set
// their own number, because they only start after that mistake.
std::vector<LessonStep> numbered(std::vector<LessonStep> steps);

// --- Places on the screen

// Parts of the screen that stay bright: a card of the player, the enemy's card, or the skill text of an open
// card.
LessonStep::Hole ownCard(int slot);
LessonStep::Hole enemyCard();
const LessonStep::Hole skillText{"", {430, 200}, {1, 1}, {665, 270}};
// Returns the touch area of one of the player's cards.
Rect areaOfOwnCard(int slot);
// A hand that taps on a place over and over.
LessonStep::Hand tapAt(Vec2 place);

// --- Steps

// The guide says something. A tap continues.
LessonStep say(int words);         // while the screen is dark
LessonStep sayInLight(int words);  // while the player sees the whole battle
// The player has to make this swap. `step` contains what the guide says, the bright gems, and the event that
// ends the step.
LessonStep forceSwap(GemSwap swap, LessonStep step);
// Removes the words and the dark layer, and lets the player watch the battle until this event.
LessonStep watchUntil(LessonStep::Event event, void (*action)(PlayLayer&) = nullptr);
// The player has to tap one of their cards. `step` contains what the guide says, and the event that ends the
// step.
LessonStep tapOwnCard(int slot, LessonStep step);
// The player has to press the button "Cast" of the open card. `stone` is the picture on the button.
LessonStep pressCast(const char* stone, float secondsToWatch);
// Opens a page with the goal of the battle. When the player closes it, the next step in the list follows.
LessonStep missionPage();
// Opens the victory screen as soon as the server has replied. After it, a page sums up what has been taught.
// When the player closes this page, the next step in the list follows.
LessonStep victoryScreen();

// --- Actions

void startNextStep();
void restartPuzzle();  // forgets the player's earlier moves

// Sets the colours of the next new gems, in the order in which they appear. Later gems are random again.
void planColours(const std::vector<int>& colours);
// Sets the colours of the next new gems in the top row.
struct PlannedGem {
    int column, colour;
};
void planTopRow(PlayLayer& battle, std::initializer_list<PlannedGem> gems);

void finishLesson(PlayLayer& battle);  // leaves the battle; the next lesson follows
// The board and the cards only change while the battle runs.
void resumeBattle(PlayLayer& battle);
void pauseBattle(PlayLayer& battle);
// Sets how much energy a card still needs for its skill.
void setMissingEnergy(PlayLayer& battle, int ownSlot, int missing);
void setMissingEnergyOfEnemy(PlayLayer& battle, int slot, int missing);
void chargeAllEnemies(PlayLayer& battle);
// Makes one of a card's values glow until `endHighlight` is called.
void highlight(const Army* army, size_t slot, EffectcyType effect);
void endHighlight(const Army* army, size_t slot, EffectcyType effect);
