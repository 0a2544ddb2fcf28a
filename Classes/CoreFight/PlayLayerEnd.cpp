#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SystemManager.h"
#include "Tools/AudioManager.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/Team/LoseLayer.h"
#include "UI/Team/WinLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"

// The end of a battle. The battle decides who has won and reports the result to the server. The reply
// ("cmd_endfight") opens the result screen. Players can also leave a battle, which counts as a defeat.
//
// Duels have two kinds of opponents. Another player (`isRealPvp`) is connected through the duel server, which
// decides the result. On the ladder, if no player is found, a computer takes their place (`isPvpAiFight`).

namespace {

constexpr int resultZ = 20000;

bool hasCards(const Army* army) {
    return army && !army->cards.empty();
}

// After a mistake in a lesson, the battle starts over, so it has no result.
bool isStartingOver() {
    return isNoviceBattle() && MaskLayer::getInstance()->guideStep >= Lesson::mistakes;
}

// Lets the tutorial comment on the player's mistake. After that, the battle starts over.
void commentOnMistake() {
    MaskLayer::getInstance()->guideStep = Lesson::defeat;
    MaskLayer::getInstance()->MaskCallbackTarget();
}

void closeSettings() {
    auto* system = SystemManager::getInstance();
    if (system->settingsLayer) system->settingsLayer->removeFromParent();
    system->settingsLayer = nullptr;
}

}  // namespace

// --- The battle is decided

// A side without cards has lost. If both have none, the player has lost.
PlayLayer::Outcome PlayLayer::outcome() const {
    if (!hasCards(ownArmy)) return Outcome::Lost;
    return hasCards(enemyMaster->army) ? Outcome::Undecided : Outcome::Won;
}

// Ends the battle if one side has no cards left.
void PlayLayer::getCurrentFgihtStage() {
    if (outcome() == Outcome::Undecided) return;
    const bool won = outcome() == Outcome::Won;
    if (!CGameData::getInstance()->isTestFight) return decideFight(won);
    IsOpenUpdateLogic(false);
    CGameData::getInstance()->isFightWin = won;
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

// Stops the battle and reports the result, but only once. Challenge rooms also call this.
void PlayLayer::decideFight(bool won) {
    IsOpenUpdateLogic(false);
    if (!isFightActive) return;
    isFightActive = false;
    reportResult(won);
}

// Each game mode has its own report. A duel against another player ends on the duel server.
void PlayLayer::reportResult(bool won) {
    auto* game = CGameData::getInstance();
    auto* requests = RequestData::getInstance();
    switch (game->fightType) {
        case FightType::CityWar:
            game->cityWarInfo->fightWon = won;
            requests->send_CityWarFightEnd();
            break;
        case FightType::Arena:
            game->arenaFightWon = won;
            if (game->arenaSubMode == ArenaOpponent::Computer) {
                requests->send_ArenaFightEnd(won);
            } else if (!game->isPvpAiFight) {
                endDuel(won, "normal");
            } else if (won) {
                winLayerShow();
            } else {
                loseLayerShow();
            }
            break;
        case FightType::Ladder:
            if (!game->isPvpAiFight) return endDuel(won, "normal");
            game->ladderFightWon = won;
            requests->send_PvpEnd(game->ladderCityJeton, true, won);
            break;
        case FightType::Conquest:
        case FightType::ChallengeRoom:
        case FightType::Replay:
            game->isFightWin = won;
            if (!won && !lesson().mayBeLost) return commentOnMistake();
            if (isStartingOver()) break;
            GuankaManager::getInstance()->Pass_EndCheck();  // the bonus condition is part of the report
            requests->send_fightEnd(won, false);
            break;
        default: break;
    }
}

// Sends the result to the duel server, after the last attack has been shown.
void PlayLayer::endDuel(bool won, const char* reason) {
    callAfter(1, [won, reason] {
        HelperPVP::getInstance()->m_isEndRequested = true;
        HelperPVP::getInstance()->reqFightEnd(won, reason);
    });
}

// Ends a duel that has lasted for too many rounds. The duel server then decides who has won. Against a
// computer, which takes the place of a player only on the ladder, it is a defeat.
void PlayLayer::endAfterLastRound() {
    auto* game = CGameData::getInstance();
    IsOpenUpdateLogic(false);
    m_isTouchEnable = false;
    isFightActive = false;
    if (!game->isPvpAiFight) return endDuel(false, "reach_max_round");
    constexpr int noticeZ = 2000;                 // in the scene, so it is in front of the whole battle
    const std::string notice = textOf("key648");  // "That was the last turn. Your opponent wins this duel."
    Director::getInstance()->getRunningScene()->addChild(TIPLayer::create(notice, TIPLayer::Tip), noticeZ);
    game->ladderFightWon = false;
    RequestData::getInstance()->send_PvpEnd(game->ladderCityJeton, true, false);
}

// --- The result is shown

// Handles "cmd_endfight", the server's reply to the report.
void PlayLayer::EndGame(Ref*) {
    if (isPaused()) {  // a line of the story is on the screen, so try again in the next frame
        runAction(call({this, &PlayLayer::EndGame}));
        return;
    }
    auto* game = CGameData::getInstance();
    auto* tutorial = MaskLayer::getInstance();
    const bool isShortTutorial = game->guideMod == 1;
    if (isNoviceBattle() && (lesson().isTaught || isShortTutorial)) {
        if (isShortTutorial && lesson().mayEndAtOnce) return GuideOverGameNext();
        tutorial->DetachMoveHand();
        return tutorial->MaskCallbackTarget();
    }
    const bool hasScriptedTeam = tutorial->tutorialMaster;
    if (hasScriptedTeam) return overGuideMainLayer();
    bool lost = false;
    switch (game->fightType) {
        case FightType::CityWar: lost = !game->cityWarInfo->fightWon; break;
        case FightType::Arena: lost = !game->arenaFightWon; break;
        case FightType::Ladder:
            break;  // never happens: `pare_PvpEndBack` opens the result without this message
        default: lost = !game->isFightWin; break;
    }
    post(lost ? "cmd_fightLoseLayer" : "cmd_fightWinLayer");
}

void PlayLayer::winLayerShow(Ref*) {
    if (CGameData::getInstance()->fightType == FightType::Arena) ++CGameData::getInstance()->arenaWin;
    endBattle();
    addChild(WinLayer::create(), resultZ);
}

void PlayLayer::loseLayerShow(Ref*) {
    if (CGameData::getInstance()->fightType == FightType::Arena) ++CGameData::getInstance()->arenaLose;
    endBattle();
    addChild(LoseLayer::create(), resultZ);
}

// Stops the battle. From here on, it ignores all messages.
void PlayLayer::endBattle() {
    unschedule(&PlayLayer::updateTimer);
    auto* audio = AudioManager::getInstance();
    const std::string musicPath = audio->getAudioCurrentPath();
    audio->StopOneAudio(musicPath.substr(musicPath.rfind('/') + 1));  // the result screen has its own music
    isInputLocked = true;
    IsOpenUpdateLogic(false);
    NotificationCenter::getInstance()->removeAllObservers(this);
    // Close everything that would cover the result or shine through it.
    closeSettings();
    if (coinToss) coinToss->removeFromParent();
    skillback();
    SkillManage::getInstance()->resetLockStage();
}

// While this is true, new awards do not open. They wait for the result screen and open on top of it.
bool PlayLayer::delaysRewards() const {
    for (const Node* child : getChildren()) {
        if (const auto* result = dynamic_cast<const ResultLayer*>(child)) return result->delaysRewards();
    }
    return true;
}

// --- The player leaves

void PlayLayer::QuitGame(Ref*) {
    auto* game = CGameData::getInstance();
    const bool isLessonUnfinished = !lesson().mayBeLeft && !game->isFightWin;  // never outside lessons
    if (isLessonUnfinished) return commentOnMistake();
    closeSettings();
    // If the last enemies are just dying, the battle is won, and leaving it must not turn that into a defeat.
    const bool isLastWave = !GuankaManager::getInstance()->isNewWave;
    const bool areLastEnemiesDying =
        isLastWave && hasCards(enemyMaster->army) && isDefeated(enemyMaster->army);
    if (isFightActive && areLastEnemiesDying) return;
    if (settingButton) settingButton->setTouchEnabled(false);
    IsOpenUpdateLogic(false);
    const bool hasWon = outcome() == Outcome::Won && isLastWave;
    if (hasWon || outcome() == Outcome::Lost) return getCurrentFgihtStage();
    if (!isFightActive) return;
    isFightActive = false;

    if (game->isRealPvp) return quitDuel();
    const bool hasReport = game->fightType >= FightType::Conquest && game->fightType <= FightType::Replay;
    if (hasReport && !game->isTestFight) return reportResult(false);
    game->isFightWin = false;
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

void PlayLayer::quitDuel() {
    CGameData::getInstance()->isRealPvp = false;
    CGameData::getInstance()->ladderFightWon = false;
    callAfter(1, [] {
        HelperPVP::getInstance()->m_isEndRequested = true;
        HelperPVP::getInstance()->reqFightCancal();
    });
}

// True if no card has hit points left. The last cards may still be dying.
bool PlayLayer::isDefeated(Army* army) const {
    return !army ||
           std::ranges::none_of(army->cards, [](CardSprite* card) { return card->getCurrentHp(true) > 0; });
}

// --- The report fails

// The server has rejected the report, and the message box with the reason is open. If the player has left the
// battle, it continues. If it was decided, closing the message box sends the report again (`refusalRead`).
void PlayLayer::reportRefused(Ref*) {
    if (isFightActive) return;
    isFightActive = true;
    if (settingButton) settingButton->setTouchEnabled(true);
    if (outcome() == Outcome::Undecided) IsOpenUpdateLogic(true);
}

// The player has closed the message box.
void PlayLayer::refusalRead(Ref*) {
    if (isFightActive) getCurrentFgihtStage();
}

void PlayLayer::hasBreakNet(Ref*) {
    const std::string connectionLost = textOf("key828");  // "The connection to the duel was lost."
    CreateTIPLayer(connectionLost, {this, &PlayLayer::hasBreakNetCb}, TIPLayer::Ok, nullptr);
}

void PlayLayer::hasBreakNetCb(Ref*) {
    post("cmd_fightLoseLayer");
}

void PlayLayer::pvpNonRealEnd(Ref*) {
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Arena;
    SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
}
