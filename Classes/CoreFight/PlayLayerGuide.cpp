#include <algorithm>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

// The steps that the lessons of the tutorial call: their boards, their cards, their start and their end. A
// step that takes time ends with `goOnAfter`, which continues the lesson.

namespace {

// The colours of a board (`GemColour`), one text per row, starting with the lowest row.
using Rows = std::array<const char*, board::side>;
constexpr Rows firstBoard{"22332543", "01135325", "25252114", "13210414",
                          "14454550", "04030132", "02512340", "32025520"};
constexpr Rows secondBoard{"54021001", "54051015", "02323244", "45430101",
                           "25042145", "21103230", "54321554", "54321040"};
constexpr Rows thirdBoard{"54124201", "54251215", "02302005", "45340441",
                          "24121535", "21040150", "54213244", "54414011"};
constexpr Rows fifthBoard{"34052134", "35245430", "10414214", "22354551",
                          "20015302", "33135313", "20541240", "41010132"};
constexpr Rows seventhBoard{"10052313", "01245431", "10410214", "62654550",
                            "20015302", "36130613", "20541240", "41060132"};

constexpr float entranceSeconds = 1.5f;  // the time in which new cards take their places

// Gives a card the energy for its skill, except for `missing` points.
void chargeCard(Army* army, int slot, int missing) {
    if (!army) return;
    if (slot >= 0 && slot < std::ssize(army->cards)) {
        CardSprite* card = army->cards[static_cast<size_t>(slot)];
        card->mp = card->f_maxmp - missing;
    }
    army->updateALLCardColor();
}

}  // namespace

void PlayLayer::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

// --- Boards

void PlayLayer::layOut(const std::array<const char*, 8>& rows) {
    for (int cell = 0; cell < board::cells; ++cell) {
        const char colour = rows[static_cast<size_t>(board::rowOf(cell))][board::colOf(cell)];
        boardColours[static_cast<size_t>(cell)] = colour - '0';
    }
}

void PlayLayer::SetNewBieBallOne() {
    layOut(firstBoard);
}
void PlayLayer::SetNewBieBallTwo() {
    layOut(secondBoard);
}
void PlayLayer::SetNewBieBallThree() {
    layOut(thirdBoard);
}
void PlayLayer::SetNewBieBallFive() {
    layOut(fifthBoard);
}
void PlayLayer::SetNewBieBallSeven() {
    layOut(seventhBoard);
}

// Starts one of the first three lessons, which are the stages -2 to 0 of the first city.
void PlayLayer::initPlayGuide(int lessonIndex) {
    if (lessonIndex < 0 || lessonIndex > 2) return;
    CGameData::getInstance()->currentStage = lessonIndex - 2;
    StartGameGuider(lessonIndex);
}

// Creates the fixed board of a lesson. The ticks start later, when the tutorial lets the player move.
void PlayLayer::StartGameGuider(int lessonIndex) {
    switch (lessonIndex) {
        case 0: SetNewBieBallOne(); break;
        case 1: SetNewBieBallTwo(); break;
        case 2: SetNewBieBallThree(); break;
        case 4: SetNewBieBallFive(); break;
        case 6: SetNewBieBallSeven(); break;
        default: break;  // lessons with a random board call `FirstInitNewBie` instead
    }
    AudioManager::getInstance()->setAudioTipsState(true);
    IsOpenUpdateLogic(false);
    tipStopLogic();
    boardNode->removeAllChildren();
    std::fill_n(sushiMatrix, board::cells, nullptr);
    enterStage(BattleStage::OwnStart);
    callAfter(1, [this] {
        createTable(boardColours.data());
        isFirstTable = false;
    });
    DisplayTurn();
    const bool enemyStarts = lessonIndex == 2;
    if (enemyStarts && turnBanner) turnBanner->setVisible(false);
}

// Creates a random board.
void PlayLayer::FirstInitNewBie() {
    enterStage(BattleStage::OwnStart);
    rebuildcallback();
    isFirstTable = false;
    callAfter(0.8f, [this] { IsOpenUpdateLogic(true); });
}

// Saves the positions of all cells on the board.
void PlayLayer::initAllSushiVec() {
    sushiPositions.clear();
    for (int cell = 0; cell < board::cells; ++cell) {
        sushiPositions.push_back(positionOfItem(board::rowOf(cell), board::colOf(cell)));
    }
}

Vec2 PlayLayer::GetBallPostion(int row, int col) {
    return positionOfItem(row, col) + boardOffset;
}

// Fills `colourPositions` with the positions of all gems of this colour.
void PlayLayer::GetBallImgIndexPostion(int colour) {
    colourPositions.clear();
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = sushiMatrix[cell];
        if (gem && gem->getImgIndex() == colour) colourPositions.push_back(gem->getPosition() + boardOffset);
    }
}

void PlayLayer::SetBallRemoveTag(int row, int col) {
    SushiSprite* gem = board::isInside(row, col) ? sushiMatrix[board::cellAt(row, col)] : nullptr;
    if (gem) gem->setIsNeedRemove(true);
}

// --- Cards

// The enemies stay invisible until the lesson introduces them.
void PlayLayer::guideOneCardSelf() {
    prepareArmies();
    bringInOwnCards();
    for (CardSprite* card : cardsOf(ownArmy)) shineOn(card, {"guide_cjbcx_1"});
    for (CardSprite* card : cardsOf(enemyMaster->army)) card->setVisible(false);
    runAction(goOnAfter(entranceSeconds));
}

void PlayLayer::guideOneCardEnemy() {
    for (CardSprite* card : cardsOf(enemyMaster->army)) card->setVisible(true);
    bringInEnemies();
    for (CardSprite* card : cardsOf(enemyMaster->army)) {
        shineOn(card, {"guide_lzxjtcx01_0", "guide_lzxjtcx02_1"});
    }
    runAction(goOnAfter(entranceSeconds));
}

void PlayLayer::guideThreeSummon() {
    auto* game = CGameData::getInstance();
    game->summonCardIds = {"204_card"};
    game->summonCardLevels = {15};
    game->summonCardSlots = {3};
    game->summonFromGuide = true;  // the card joins the player's side
    post("cmd_createCardIn");
    runAction(goOnAfter(entranceSeconds));
}

// Despite their names, the next two functions charge a card.
void PlayLayer::changeMapByIndex(int slot, int missing) {
    chargeCard(ownArmy, slot, missing);
}

void PlayLayer::changeMapEnemyIndex(int slot, int missing) {
    chargeCard(enemyMaster->army, slot, missing);
}

// --- Start

void PlayLayer::guideOneLastInit() {
    enterStage(BattleStage::OwnStart);
    initSkill();
    initState();
    runAction(goOnAfter(1));
}

void PlayLayer::guideTwoLastStart() {
    initPlayGuide(1);
    runAction(goOnAfter(1));
}

void PlayLayer::guideThreeLastStart() {
    initPlayGuide(2);
    runAction(goOnAfter(1));
}

void PlayLayer::waitForThreeNext() {
    runAction(goOnAfter(2.2f));
}

// --- End

// Leaves the battle. The next lesson follows.
void PlayLayer::GuideOverGameNext() {
    CGameData::getInstance()->isNoviceContinue = true;
    SceneManager::getInctanse()->DetachUI(this);
}

// Ends the tutorial and opens the hub.
void PlayLayer::overGuideMainLayer() {
    SceneManager::getInctanse()->m_isNewBie = false;
    MaskLayer::getInstance()->dropScriptedTeam();
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

// Prepares another attempt at the battle with the same enemies, which are in the saved reply of the server.
void PlayLayer::GuideOverGameReset() {
    SkillManage::getInstance()->isSkillEffectOver = true;
    isInputLocked = false;
    MaskLayer::getInstance()->SetCurrentStep(-1);
    auto* game = CGameData::getInstance();
    game->isNoviceContinue = true;
    const JsonDocument reply("fight", game->savedReplyText);
    RequestData::getInstance()->pare_enemyinfo(game->enemyMaster, reply["data"]);
}
