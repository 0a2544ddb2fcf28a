// Lessons 4 to 8: battles that the player fights alone, with a story before and after them.
#include "CoreFight/PlayLayer.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Tools/StringTools.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/scene/Actions.h"

namespace {

using Step = LessonStep;

// Lets all touches reach the battle. If the battle has already ended during the dialogue, the guide continues
// instead, because the battle will not call it again.
void letPlay(PlayLayer& battle) {
    MaskLayer::getInstance()->SetMaskSwallowTouches(false);
    if (battle.isFightActive || !CGameData::getInstance()->isNoviceEndBack) return startTick(battle);
    battle.runAction(sequence(wait(0), call([] { MaskLayer::getInstance()->MaskCallbackTarget(); })));
}

void restart(PlayLayer& battle) {
    battle.GuideOverGameReset();
}

std::vector<Step> storyAround(int before, int after) {
    return {
        {.number = 1, .next = 2, .words = before, .shade = Step::Dark},
        {.number = 2,
         .next = 3,
         .words = Step::silence,
         .shade = Step::Light,
         .touch = Step::Nothing,
         .deed = letPlay},
        {.number = 3, .next = 4, .words = after, .shade = Step::Dark},
        {.number = 4, .next = 5, .isUnmasked = true, .deed = finishLesson},
    };
}

// Adds the steps that explain a wrong move and restart the battle.
void addFailure(std::vector<Step>& steps, int number, int words) {
    steps.push_back({.number = number, .next = number + 1, .words = words, .shade = Step::Dark});
    steps.push_back({.number = number + 1, .next = number + 2, .isUnmasked = true, .deed = restart});
}

// The gems that change their colour when a skill is cast in a riddle.
const std::vector<GemCell> recoloured{{4, 0}, {5, 0}, {6, 0}, {6, 2}, {7, 2}, {2, 3},
                                      {1, 4}, {5, 5}, {6, 5}, {7, 5}, {6, 6}, {7, 6}};

struct RiddleWords {
    int opening, swapped, cast, won, wrongSwap, secondSwap, tooSoon;
};

// Creates the steps of a riddle. After the right swap, it continues on `afterSwap` or when a skill is cast.
std::vector<Step> riddle(const RiddleWords& words, Step::Event afterSwap, void (*opening)(PlayLayer&)) {
    auto play = [](int number, Step::Event until = Step::None) {
        return Step{.number = number,
                    .next = number + 1,
                    .words = Step::silence,
                    .shade = Step::Light,
                    .touch = Step::Nothing,
                    .until = until,
                    .deed = letPlay};
    };
    std::vector<Step> steps{
        {.number = 1, .next = 2, .words = words.opening, .shade = Step::Dark, .deed = opening},
        play(2),
        {.number = 3, .next = 4, .words = words.swapped, .shade = Step::Dark},
        play(4, afterSwap),
        {.number = 5, .next = 6, .words = words.cast, .shade = Step::Dark},
        play(6),
        {.number = 7, .next = 8, .words = words.won, .shade = Step::Dark},
        {.number = 8, .next = 9, .isUnmasked = true, .deed = finishLesson},
    };
    addFailure(steps, Lesson::wrong, words.wrongSwap);
    addFailure(steps, Lesson::secondSwap, words.secondSwap);
    addFailure(steps, Lesson::lateSwap, words.tooSoon);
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
    auto parts = StringTools::splitString(storyText(words), "|");
    parts.resize(3);
    mask->SetDialogueContent(parts[0], parts[1], parts[2]);
}

// --- The lessons

const Lesson fourthLesson{.steps = storyAround(27, 28), .firstColours = GemColour::energies};

const Lesson fifthLesson{
    .steps = riddle({.opening = 29,
                     .swapped = 30,
                     .cast = 35,
                     .won = 31,
                     .wrongSwap = 32,
                     .secondSwap = 33,
                     .tooSoon = 34},
                    Step::None,
                    [](PlayLayer& battle) {
                        battle.initAllSushiVec();
                        battle.changeMapByIndex(1, 0);
                        for (int slot = 0; slot < 4; ++slot) battle.changeMapEnemyIndex(slot, 0);
                    }),
    .colours = {5, 5, 2, 0, 1, 5, 1, 0, 4, 1, 2, 3, 5, 5, 1, 2, 3, 1, 2, 5, 1, 5},
    .recoloured = recoloured,
    .riddle = Lesson::Riddle{.swap = {{3, 3}, {3, 4}}, .tooSoon = 2, .wrongCaster = nullptr}};

const Lesson sixthLesson{.steps = storyAround(36, 37)};

const Lesson seventhLesson{
    .steps = riddle({.opening = 38,
                     .swapped = 41,
                     .cast = 47,
                     .won = 39,
                     .wrongSwap = 40,
                     .secondSwap = 42,
                     .tooSoon = 43},
                    Step::OwnTurn,
                    [](PlayLayer& battle) {
                        battle.initAllSushiVec();
                        battle.changeMapByIndex(0, 4);
                        battle.changeMapByIndex(1, 0);
                        battle.changeMapEnemyIndex(0, 3);
                    }),
    .mayBeLeft = false,
    .colours = {1, 1, 2, 5},
    .recoloured = recoloured,
    .riddle = Lesson::Riddle{
        .swap = {{4, 4}, {3, 4}}, .tooSoon = 3, .wrongCaster = "2_card", .enemySwap = {{{0, 0}, {1, 0}}}}};

const Lesson eighthLesson{.steps =
                              [] {
                                  auto steps = storyAround(44, 45);
                                  addFailure(steps, Lesson::wrong, 46);
                                  return steps;
                              }(),
                          .mayBeLost = false,
                          .computer = AiType::LovesAttackGems};
