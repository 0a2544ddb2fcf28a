// The guide of lessons 4 to 8, which tell a story before and after a battle. The words appear in the story
// box, where a card speaks them. `StoryLessons.cpp` contains the scripts.

#include "CoreFight/PlayLayer.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/StringTools.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"

StoryBattle::StoryBattle() {
    secondsUntilFirstStep = 2;
}

// Creates the board. The puzzles have fixed boards.
void StoryBattle::prepare(PlayLayer& battle) {
    restartPuzzle();
    CGameData::getInstance()->currentStage = 0;
    if (lesson().puzzle) {
        battle.StartGameGuider(SceneManager::getInctanse()->m_newBieStep);
    } else {
        battle.FirstInitNewBie();
    }
}

// Shows a row of the table "Guide_Story", or the same row of "Guide_Language" if the first table does not
// contain it. The second table has the words of the first three lessons.
void StoryBattle::say(int words) {
    auto* mask = MaskLayer::getInstance();
    if (!mask->storyDialogue) mask->AttachDialogue();
    if (words == LessonStep::noWords) return mask->SetDialogueContent("", "", "");

    auto* game = CGameData::getInstance();
    std::string text = game->getLanguageFromConfig("Guide_Story", words, "");
    if (text.empty()) text = game->getLanguageFromConfig("Guide_Language", words, "");
    // "words|id of the card that speaks on the left|id of the card on the right"
    auto parts = StringTools::splitString(text, "|");
    parts.resize(3);
    mask->SetDialogueContent(parts[0], parts[1], parts[2]);
}
