// Lessons 4 to 8: battles that the player fights alone, with a story before and after them. Lessons 5 and 7
// are riddles: the player has to find the right swap and then cast the right skill.
#include "CoreFight/PlayLayer.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Tools/StringTools.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/scene/Actions.h"

namespace {

using Step = LessonStep;
using enum GemColour::Value;

// Starts the battle, and lets all touches reach it, whatever the step says. If the battle has already ended
// during the dialogue, the guide continues instead, because the battle will not call it again.
void letPlay(PlayLayer& battle) {
    MaskLayer::getInstance()->SetMaskSwallowTouches(false);
    const bool hasEnded = !battle.isFightActive && CGameData::getInstance()->isNoviceEndBack;
    if (!hasEnded) return startTick(battle);
    auto goOn = [] { MaskLayer::getInstance()->MaskCallbackTarget(); };
    battle.runAction(sequence(wait(0), call(goOn)));  // in the next frame: this step is still starting
}

// The player fights freely until the battle reports this event.
Step freePlay(Step::Event until) {
    return {.words = Step::silence,
            .shade = Step::Light,
            .touch = Step::Nothing,
            .until = until,
            .deed = letPlay};
}

void restart(PlayLayer& battle) {
    battle.GuideOverGameReset();
}

// The numbers of texts in this file are rows of the table "Guide_Story".
std::vector<Step> storyAround(int before, int after) {
    return {
        {.words = before, .shade = Step::Dark},
        freePlay(Step::BattleOver),
        {.words = after, .shade = Step::Dark},
        {.isUnmasked = true, .deed = finishLesson},
    };
}

// Adds two steps: a comment on a mistake, and the restart of the battle. `Lessons.cpp` and the end of a lost
// battle jump to `number`.
void addMistake(std::vector<Step>& steps, int number, int words) {
    steps.push_back({.number = number, .words = words, .shade = Step::Dark});
    steps.push_back({.isUnmasked = true, .deed = restart});
}

// The gems that change their colour when a skill is cast in a riddle.
const std::vector<GemCell> recoloured{{4, 0}, {5, 0}, {6, 0}, {6, 2}, {7, 2}, {2, 3},
                                      {1, 4}, {5, 5}, {6, 5}, {7, 5}, {6, 6}, {7, 6}};

struct RiddleWords {
    int opening, afterFirstMove, afterSecondMove, afterVictory;
    int wrongFirstMove, wrongSecondMove, wrongThirdMove;
};

// Creates the steps of a riddle. The battle reports the player's moves with `riddleSeesSwap` and
// `riddleSeesCast`.
std::vector<Step> riddle(const RiddleWords& words, Step::Event secondMove, void (*prepareCards)(PlayLayer&)) {
    std::vector<Step> steps{
        {.words = words.opening, .shade = Step::Dark, .deed = prepareCards},
        freePlay(Step::RiddleMove),
        {.words = words.afterFirstMove, .shade = Step::Dark},
        freePlay(secondMove),
        {.words = words.afterSecondMove, .shade = Step::Dark},
        freePlay(Step::BattleOver),
        {.words = words.afterVictory, .shade = Step::Dark},
        {.isUnmasked = true, .deed = finishLesson},
    };
    addMistake(steps, Lesson::wrongFirstMove, words.wrongFirstMove);
    addMistake(steps, Lesson::wrongSecondMove, words.wrongSecondMove);
    addMistake(steps, Lesson::wrongThirdMove, words.wrongThirdMove);
    return steps;
}

std::vector<Step> storyWithDefeat(int before, int after, int defeat) {
    std::vector<Step> steps = storyAround(before, after);
    addMistake(steps, Lesson::defeat, defeat);
    return steps;
}

std::string storyText(int number) {
    auto* game = CGameData::getInstance();
    const std::string text = game->getLanguageFromConfig("Guide_Story", number, "");
    return text.empty() ? game->getLanguageFromConfig("Guide_Language", number, "") : text;
}

}  // namespace

StoryBattle::StoryBattle(const Lesson& script, int board) : BattleGuide(script), board(board) {
    secondsUntilFirstStep = 2;
}

void StoryBattle::prepare(PlayLayer& battle) {
    auto* mask = MaskLayer::getInstance();
    mask->battleGuideCounter = 0;
    CGameData::getInstance()->currentStage = 0;
    if (board == randomBoard) {
        battle.FirstInitNewBie();
    } else {
        battle.StartGameGuider(board);
    }
}

void StoryBattle::say(int words) {
    auto* mask = MaskLayer::getInstance();
    if (!mask->storyDialogue) mask->AttachDialogue();
    if (words == Step::silence) return mask->SetDialogueContent("", "", "");
    // "words|id of the card that speaks on the left|id of the card on the right"
    auto parts = StringTools::splitString(storyText(words), "|");
    parts.resize(3);
    mask->SetDialogueContent(parts[0], parts[1], parts[2]);
}

// --- The lessons

const Lesson fourthLesson{.steps = numbered(storyAround(27, 28)),
                          .firstColours = GemColour::energies};  // no skulls on the first board

const Lesson fifthLesson{
    .steps =
        numbered(riddle({.opening = 29,          // "Look closely: one swap makes two rows at once. Find it!"
                         .afterFirstMove = 30,   // "That is the one! Now let your second card use its skill."
                         .afterSecondMove = 35,  // "See how the skill paints the board anew?"
                         .afterVictory = 31,     // "You read the board like a master."
                         .wrongFirstMove = 32,   // "That was not the move. Let us try again."
                         .wrongSecondMove = 33,  // "No second swap! First use the skill."
                         .wrongThirdMove = 34},  // "Too soon. Let us start over."
                        Step::RiddleMove,
                        [](PlayLayer& battle) {
                            battle.initAllSushiVec();
                            // The player's second card and all enemies are charged.
                            battle.changeMapByIndex(1, 0);
                            for (int slot = 0; slot < 4; ++slot) battle.changeMapEnemyIndex(slot, 0);
                        })),
    // New gems fall in this order.
    .colours = {Purple, Purple, Green,  Blue, Red,   Purple, Red, Blue,  Yellow, Red, Green,
                Brown,  Purple, Purple, Red,  Green, Brown,  Red, Green, Purple, Red, Purple},
    .recoloured = recoloured,
    .riddle = Lesson::Riddle{.swap = {{3, 3}, {3, 4}}, .wrongCaster = nullptr}};

const Lesson sixthLesson{.steps = numbered(storyAround(36, 37))};

const Lesson seventhLesson{
    .steps = numbered(riddle({.opening = 38,  // "Save the full card for later. First make a row of four."
                              .afterFirstMove = 41,   // "Four in a row: the turn is still yours."
                              .afterSecondMove = 47,  // "Now is the time for the second card."
                              .afterVictory = 39,     // "Patience wins battles. Remember that."
                              .wrongFirstMove = 40,   // "Not yet! The swap comes first."
                              .wrongSecondMove = 42,  // "Wait for the right card."
                              .wrongThirdMove = 43},  // "That moment has passed. Once more!"
                             Step::OwnTurn,
                             [](PlayLayer& battle) {
                                 battle.initAllSushiVec();
                                 battle.changeMapByIndex(0, 4);     // the first card lacks 4 energy
                                 battle.changeMapByIndex(1, 0);     // the second card is charged
                                 battle.changeMapEnemyIndex(0, 3);  // the first enemy lacks 3 energy
                             })),
    .mayBeLeft = false,
    .colours = {Red, Red, Green, Purple},
    .recoloured = recoloured,
    .riddle =
        Lesson::Riddle{.swap = {{4, 4}, {3, 4}}, .wrongCaster = "2_card", .enemySwap = {{{0, 0}, {1, 0}}}}};

const Lesson eighthLesson{
    .steps = numbered(storyWithDefeat(44, 45, 46)), .mayBeLost = false, .computer = AiType::LovesAttackGems};
