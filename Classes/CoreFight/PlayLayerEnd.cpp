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
#include "engine/ui/Button.h"

// The end of a battle: determines the winner, reports the result to the server and shows it.

namespace {

bool hasCards(const Army* army) {
    return army && !army->cards.empty();
}

// After a mistake in a lesson, the battle starts over, so it has no result.
bool isStartingOver() {
    return isNoviceBattle() && MaskLayer::getInstance()->guideStep >= Lesson::mistakes;
}

void commentOnEnd() {
    MaskLayer::getInstance()->guideStep = Lesson::defeat;
    MaskLayer::getInstance()->MaskCallbackTarget();
}

void closeSettings() {
    auto* system = SystemManager::getInstance();
    if (system->settingsLayer) system->settingsLayer->removeFromParent();
    system->settingsLayer = nullptr;
}

}  // namespace

// A side without cards has lost. If both have none, the player has lost.
PlayLayer::Outcome PlayLayer::outcome() const {
    if (!hasCards(ownArmy)) return Outcome::Lost;
    return hasCards(enemyMaster->army) ? Outcome::Undecided : Outcome::Won;
}

// Ends the battle if it is decided.
void PlayLayer::getCurrentFgihtStage() {
    if (outcome() == Outcome::Undecided) return;
    const bool won = outcome() == Outcome::Won;
    IsOpenUpdateLogic(false);
    if (CGameData::getInstance()->isTestFight) {
        CGameData::getInstance()->isFightWin = won;
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        return;
    }
    decideFight(won);
}

// Does nothing if the battle has already been decided.
void PlayLayer::decideFight(bool won) {
    IsOpenUpdateLogic(false);
    if (!isFightActive) return;
    isFightActive = false;
    reportResult(won);
}

// Sends the result to the server, or to the duel server in a duel.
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
            } else {
                won ? winLayerShow(nullptr) : loseLayerShow(nullptr);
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
            if (!won && !lesson().mayBeLost) return commentOnEnd();
            if (isStartingOver()) break;
            GuankaManager::getInstance()->Pass_EndCheck();  // the bonus condition is part of the report
            requests->send_fightEnd(won, false);
            break;
        default: break;
    }
}

void PlayLayer::EndGame(Ref*) {
    if (isPaused()) {  // a line of the story is on the screen, so try again after it
        runAction(call({this, &PlayLayer::EndGame}));
        return;
    }
    auto* game = CGameData::getInstance();
    auto* mask = MaskLayer::getInstance();
    if (isNoviceBattle() && (lesson().isTaught || game->guideMod == 1)) {
        if (game->guideMod == 1 && lesson().mayEndAtOnce) return GuideOverGameNext();
        mask->DetachMoveHand();
        return mask->MaskCallbackTarget();
    }
    if (mask->tutorialMaster) {
        SceneManager::getInctanse()->m_isNewBie = false;
        mask->dropScriptedTeam();
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        return;
    }
    bool lost = false;
    switch (game->fightType) {
        case FightType::CityWar: lost = !game->cityWarInfo->fightWon; break;
        case FightType::Arena: lost = !game->arenaFightWon; break;
        case FightType::Ladder:
            break;  // `RequestData` shows the result of ladder duels after the server's reply
        default: lost = !game->isFightWin; break;
    }
    post(lost ? "cmd_fightLoseLayer" : "cmd_fightWinLayer");
}

void PlayLayer::winLayerShow(Ref*) {
    if (CGameData::getInstance()->fightType == FightType::Arena) ++CGameData::getInstance()->arenaWin;
    endBattle();
    addChild(WinLayer::create(), 20000);
}

void PlayLayer::loseLayerShow(Ref*) {
    if (CGameData::getInstance()->fightType == FightType::Arena) ++CGameData::getInstance()->arenaLose;
    endBattle();
    addChild(LoseLayer::create(), 20000);
}

// New awards wait until the result is on the screen, and open on top of it.
bool PlayLayer::isShowingGain() const {
    for (const Node* child : getChildren()) {
        if (const auto* result = dynamic_cast<const ResultLayer*>(child)) return result->isShowingGain();
    }
    return true;
}

// Stops the battle. From here on, it ignores all messages.
void PlayLayer::endBattle() {
    unschedule(&PlayLayer::updateTimer);
    auto* audio = AudioManager::getInstance();
    const std::string playing = audio->getAudioCurrentPath();
    audio->StopOneAudio(playing.substr(playing.rfind('/') + 1));
    isInputLocked = true;
    IsOpenUpdateLogic(false);
    NotificationCenter::getInstance()->removeAllObservers(this);
    // Close everything that would cover the result or shine through it.
    closeSettings();
    if (coinToss) coinToss->removeFromParent();
    skillback(nullptr);
    SkillManage::getInstance()->resetLockStage();
}

// Sends the result to the duel server, after the last attack has been shown.
void PlayLayer::endDuel(bool won, const char* reason) {
    runAction(sequence(wait(1), call([won, reason] {
                           HelperPVP::getInstance()->m_isEndRequested = true;
                           HelperPVP::getInstance()->reqFightEnd(won, reason);
                       })));
}

void PlayLayer::QuitGame(Ref*) {
    auto* game = CGameData::getInstance();
    if (!lesson().mayBeLeft && !game->isFightWin) return commentOnEnd();
    closeSettings();
    // If the last enemies are just dying, the battle is won, and leaving it must not turn that into a defeat.
    const bool isLastWave = !GuankaManager::getInstance()->isNewWave;
    const bool areLastEnemiesDying = isLastWave && hasCards(enemyMaster->army) && isOver(enemyMaster->army);
    if (isFightActive && areLastEnemiesDying) return;
    if (settingButton) settingButton->setTouchEnabled(false);
    IsOpenUpdateLogic(false);
    const bool hasWon = outcome() == Outcome::Won && isLastWave;
    if (hasWon || outcome() == Outcome::Lost) return getCurrentFgihtStage();
    if (!isFightActive) return;
    isFightActive = false;

    if (game->isRealPvp) return quitDuel();
    if (!game->isTestFight && game->fightType >= FightType::Conquest && game->fightType <= FightType::Replay)
        return reportResult(false);
    game->isFightWin = false;
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

void PlayLayer::quitDuel() {
    CGameData::getInstance()->isRealPvp = false;
    CGameData::getInstance()->ladderFightWon = false;
    runAction(sequence(wait(1), call([] {
                           HelperPVP::getInstance()->m_isEndRequested = true;
                           HelperPVP::getInstance()->reqFightCancal();
                       })));
}

// Called when the server rejects the report of the result. The battle continues where the player left it. If
// it had already been decided, closing the message box sends the report again (`refusalRead`).
void PlayLayer::reportRefused(Ref*) {
    if (isFightActive) return;
    isFightActive = true;
    if (settingButton) settingButton->setTouchEnabled(true);
    if (outcome() == Outcome::Undecided) IsOpenUpdateLogic(true);
}

void PlayLayer::refusalRead(Ref*) {
    if (isFightActive) getCurrentFgihtStage();
}

void PlayLayer::enenyQuitFight(Ref* object) {
    WeakPtr<CardSprite> card = static_cast<CardSprite*>(object);
    if (!card) return;
    card->runAction(sequence(moveBy(0.5f, {400, 0}), call([this, card] {
                                 // If the card has died on its way out, it has already left its army.
                                 if (card && leaveArmy(enemyMaster->army, card)) removeDeadCard(card);
                             })));
}

void PlayLayer::hasBreakNet(Ref*) {
    CreateTIPLayer(textOf("key828"), {this, &PlayLayer::hasBreakNetCb}, TIPLayer::Ok, nullptr);
}

void PlayLayer::hasBreakNetCb(Ref*) {
    post("cmd_fightLoseLayer");
}

void PlayLayer::pvpNonRealEnd(Ref*) {
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Arena;
    SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
}
