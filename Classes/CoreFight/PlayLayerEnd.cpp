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

namespace {

bool hasCards(const Army* army) {
    return army && !army->cards.empty();
}

bool isGuideEnding() {
    return isNoviceBattle() && MaskLayer::getInstance()->guideStep >= Lesson::wrong;
}

void commentOnEnd() {
    MaskLayer::getInstance()->guideStep = Lesson::wrong;
    MaskLayer::getInstance()->MaskCallbackTarget();
}

void closeSettings() {
    auto* system = SystemManager::getInstance();
    if (system->settingsLayer) system->settingsLayer->removeFromParent();
    system->settingsLayer = nullptr;
}

}  // namespace

void PlayLayer::getCurrentFgihtStage() {
    const bool hasOwn = hasCards(ownArmy);
    if (hasOwn && hasCards(enemyMaster->army)) return;
    IsOpenUpdateLogic(false);
    if (CGameData::getInstance()->isTestFight) {
        CGameData::getInstance()->isFightWin = hasOwn;
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        return;
    }
    decideFight(hasOwn);
}

// The first to decide has decided.
void PlayLayer::decideFight(bool won) {
    IsOpenUpdateLogic(false);
    if (std::exchange(isFightActive, false)) reportResult(won);
}

// Tells whoever decides about this kind of battle how it went.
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
            if (isGuideEnding()) break;
            GuankaManager::getInstance()->Pass_EndCheck();  // the report tells whether more is due
            requests->send_fightEnd(won, false);
            break;
        default: break;
    }
}

void PlayLayer::EndGame(Ref*) {
    if (isPaused()) {  // somebody speaks: the result comes when he has finished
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
        case FightType::Ladder: break;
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

// Awards wait for the end of the battle, and open over its result.
bool PlayLayer::isShowingGain() const {
    for (const Node* child : getChildren()) {
        if (const auto* result = dynamic_cast<const ResultLayer*>(child)) return result->isShowingGain();
    }
    return true;
}

// From here on the battle hears and does nothing more.
void PlayLayer::endBattle() {
    unschedule(&PlayLayer::updateTimer);
    auto* audio = AudioManager::getInstance();
    const std::string playing = audio->getAudioCurrentPath();
    audio->StopOneAudio(playing.substr(playing.rfind('/') + 1));
    isInputLocked = true;
    IsOpenUpdateLogic(false);
    NotificationCenter::getInstance()->removeAllObservers(this);
    // Nothing that was open shines through the result.
    closeSettings();
    if (coinToss) coinToss->removeFromParent();
    skillback(nullptr);
    SkillManage::getInstance()->resetLockStage();
}

// A duel has a server of its own. It hears of the end when the last blow has been seen.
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
    // The last blow is still being shown: nobody loses what he has won.
    const bool isNewWave = GuankaManager::getInstance()->isNewWave;
    if (isFightActive && hasCards(enemyMaster->army) && isOver(enemyMaster->army) && !isNewWave) return;
    if (settingButton) settingButton->setTouchEnabled(false);
    IsOpenUpdateLogic(false);
    const bool hasWon = !hasCards(enemyMaster->army) && !isNewWave;
    if (hasWon || !hasCards(ownArmy)) return getCurrentFgihtStage();
    if (!std::exchange(isFightActive, false)) return;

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

// The server does not take the report. The battle goes on from where it was left; from one that is decided
// the touch that closes the box leads out, with the report sent anew.
void PlayLayer::reportRefused(Ref*) {
    if (std::exchange(isFightActive, true)) return;
    if (settingButton) settingButton->setTouchEnabled(true);
    if (hasCards(ownArmy) && hasCards(enemyMaster->army)) IsOpenUpdateLogic(true);
}

void PlayLayer::refusalRead(Ref*) {
    if (isFightActive) getCurrentFgihtStage();
}

void PlayLayer::enenyQuitFight(Ref* object) {
    WeakPtr<CardSprite> card = static_cast<CardSprite*>(object);
    if (!card) return;
    card->runAction(sequence(moveBy(0.5f, {400, 0}), call([this, card] {
                                 // It may have died on its way out: then its death takes it off.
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
