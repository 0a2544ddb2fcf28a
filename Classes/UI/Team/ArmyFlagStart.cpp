// The buttons of the team screen that start the battle, leave the screen, or end an arena run.
#include <algorithm>

#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/DataAnalysis.h"
#include "SceneManager.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/Profile/RankUI.h"
#include "UI/ScreenTools.h"
#include "UI/Team/armyflaglayer.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"

namespace {

constexpr int popupZ = 100000;
constexpr int lastArenaStep = 5, maxArenaLosses = 1, maxArenaWins = 9;  // above these, an arena run is over
constexpr float timeoutSeconds = 24;
constexpr int timeoutTag = 24;

void reportMission() {
    constexpr int begins = 1;
    const auto* game = CGameData::getInstance();
    if (game->fightType == FightType::Conquest) {
        DataAnalysis::getInstance()->MissionState(
            begins, format("PVE_%s_%d", game->currentCityId, game->currentStage), "");
    } else if (game->fightType == FightType::Ladder) {
        DataAnalysis::getInstance()->MissionState(begins, "PVP", "");
    }
}

}  // namespace

void armyflaglayer::openRules(int page) {
    addChild(ExplainLayer::create(page), popupZ);
}

// --- Requests

// Blocks the buttons and slots. The reply ends this, or a refusal, or the timeout if neither arrives.
void armyflaglayer::beginRequest() {
    isRequesting = true;
    stopActionByTag(timeoutTag);
    auto* timeout = sequence(wait(timeoutSeconds), call([this] {
                                 isRequesting = false;
                                 requestedTab = teamIndex;
                             }));
    timeout->setTag(timeoutTag);
    runAction(timeout);
}

void armyflaglayer::endRequest() {
    stopActionByTag(timeoutTag);
    isRequesting = false;
    pending = Nothing;
}

// Undoes everything that was changed for the refused request, so that the player can try again.
void armyflaglayer::refused(Ref*) {
    endRequest();
    lastSaved = {};  // differs from every team, so the next save is not skipped
    requestedTab = teamIndex;
    chosenFlag.clear();
    if (flags) flags->confirm(flagId);
}

// Switches the lights of the start button off for a while.
void armyflaglayer::dimStartButton(float seconds) {
    auto light = [this](bool isLit) {
        if (!startButton) return;
        startButton->setBright(isLit);
        for (Node* glow : startButton->getChildren()) glow->setVisible(isLit);
    };
    light(false);
    runAction(sequence(wait(seconds), call([light] { light(true); })));
}

// --- Conquest, challenge rooms, city war and ladder

void armyflaglayer::httpButtonClickCallback(Ref* button) {
    if (isTracking || isRequesting) return;
    playClick();
    switch (static_cast<Node*>(button)->getTag()) {
        case Start: return startOrWarn();
        case Leave:
            beginRequest();
            pending = Leave;
            return save();
        case ShowRanking: beginRequest(); return RequestData::getInstance()->send_checkPvpRank();
        default: return;
    }
}

void armyflaglayer::startOrWarn() {
    reportMission();
    const Master* player = CGameData::getInstance()->myMaster;
    if (staminaCost > player->stamina) {
        // The guide only allows a tap on this button, so it has to end here. It starts over when the player
        // comes from the hub again.
        MaskLayer::getInstance()->DetachMaskLayer();
        CGameData::getInstance()->isFunctionGuide = false;
        return tellTooLittleStamina();
    }
    if (isGuideRunning("conquer") && isFirstGuidedStart) {
        isFirstGuidedStart = false;
        startAnyway(nullptr);  // before the guide reports its end, so that the battle need not wait for that
        return tellGuide("conquer");
    }
    if (couldAddCard()) {
        // "Your team has room for more cards. Fight anyway?"
        return CreateTIPLayer(textOf("key650"), {this, &armyflaglayer::startAnyway}, TIPLayer::CancelAndOk);
    }
    startAnyway(nullptr);
}

// True if a slot is empty although the player owns another card. False for an empty team, which cannot fight.
bool armyflaglayer::couldAddCard() const {
    int cards = 0, ownCards = 0;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (!slots[slot]) continue;
        ++cards;
        if (!isSlotLocked(slot)) ++ownCards;
    }
    int owned = 0;
    for (const CardSprite* card : CGameData::getInstance()->myMaster->cards) owned += card->num;
    return cards > 0 && cards < static_cast<int>(slotCount) && owned > ownCards;
}

void armyflaglayer::tellTooLittleStamina() {
    CreateTIPLayer(translated("体力不足！"));
}

void armyflaglayer::startAnyway(Ref*) {
    beginRequest();
    pending = Start;
    StartGameBtnCB();
}

// Asks the server for the battle. The reply calls `StartGame` or, on the ladder, `sendNewArmflagcallback`.
void armyflaglayer::StartGameBtnCB() {
    auto* game = CGameData::getInstance();
    commitSlots();
    if (isSpecialTeam) {
        game->fightCardIds = slotIds();
    } else if (std::ranges::none_of(slots, [](const auto& card) { return card.get() != nullptr; })) {
        endRequest();
        return CreateTIPLayer(translated("请先选择英雄上阵!"));
    }
    auto* requests = RequestData::getInstance();
    if (mode == ArmyMode::Ladder) {  // after the reply, `sendNewArmflagcallback` searches for an opponent
        save();
        if (isGuided("pvp")) tellGuide("pvp");
        return;
    }
    if (!isSpecialTeam) lastSaved = ownTeam();  // the server saves the team when the battle starts
    game->isRealPvp = false;
    if (game->fightType == FightType::CityWar) {
        const int history = game->cityWarInfo ? game->cityWarInfo->historyIndex : 0;
        return requests->send_CityWarFightStart(teamIndex, flagId, history);
    }
    requests->send_fightStart(teamIndex, flagId);
}

// The server has prepared the battle.
void armyflaglayer::StartGame(Ref*) {
    if (pending == Leave) return returnToPreviousScreen();  // the reply was late, and the player has given up
    if (pending != Start && pending != ArenaFight) return;
    const bool isGuidedFight = pending == Start ? isGuided("conquer") || isGuided("team_index_normal")
                                                : isGuided("team_index_special");
    if (isGuidedFight || isGuided("invade")) MaskLayer::getInstance()->MaskCallbackTarget();
    CGameData::getInstance()->loadingToBattle = true;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}

void armyflaglayer::waitForOpponent() {
    const bool isLadder = mode == ArmyMode::Ladder;
    HelperPVP::getInstance()->setUrlPath(isLadder);
    addChild(pvpWaitLayer::create(), popupZ + 1);
}

// Called when the ranking has arrived, and again when the player has closed it.
void armyflaglayer::rankShow(Ref*) {
    endRequest();
    if (!rankButton) return;
    const bool opens = rankButton->isVisible();
    rankButton->setVisible(!opens);
    if (opens) addChild(RankUI::create(), popupZ);
}

// --- The arena

const char* armyflaglayer::arenaKind() const {
    return CGameData::getInstance()->arenaSubMode == ArenaOpponent::Player ? "pvp" : "pve";
}

bool armyflaglayer::isArenaRunOver() const {
    const auto* game = CGameData::getInstance();
    return hasGivenUp || game->arenaStep > lastArenaStep || game->arenaLose > maxArenaLosses ||
           game->arenaWin > maxArenaWins;
}

void armyflaglayer::arenaBtncallback(Ref* sender) {
    if (isRequesting || isTracking) return;
    playClick();
    auto* game = CGameData::getInstance();
    switch (static_cast<Node*>(sender)->getTag()) {
        case ArenaBack:
            beginRequest();
            pending = ArenaBack;
            exitLayer({this, &armyflaglayer::saveArena});
            break;
        case ArenaClaim:
            if (!isArenaRunOver()) break;
            beginRequest();
            RequestData::getInstance()->send_ArenaAware(arenaKind());
            break;
        case ArenaFight:
            if (staminaCost > game->myMaster->stamina) return tellTooLittleStamina();
            beginRequest();
            pending = ArenaFight;
            commitSlots();
            lastSaved = ownTeam();
            if (game->arenaSubMode == ArenaOpponent::Player) {
                RequestData::getInstance()->send_ArenaSetPvpArm(slotIds(), flagId, "pvp");
            } else {
                RequestData::getInstance()->send_ArenaFightStart(slotIds(), flagId);
            }
            break;
        case ArenaGiveUp:
            if (hasGivenUp) break;
            // "End this arena run? You keep the rewards for the wins you have."
            CreateTIPLayer(textOf("key829"), {this, &armyflaglayer::giveUp}, TIPLayer::CancelAndOk);
            break;
        default: break;
    }
}

void armyflaglayer::saveArena(Ref*) {
    lastSaved = ownTeam();
    RequestData::getInstance()->send_ArenaSetArm(lastSaved.ids, lastSaved.flag, arenaKind());
}

// The server has saved the arena's team. If the player did not tap the back button, there is nothing to do.
void armyflaglayer::arenaSaved(Ref*) {
    if (pending != ArenaBack) return;
    if (isGuided("team_index_special")) SceneManager::getInctanse()->endThisNewBieGuide();
    SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
}

void armyflaglayer::giveUp(Ref*) {
    beginRequest();
    RequestData::getInstance()->send_cancleArena(arenaKind());
}

// The server has ended the run, so the player can claim its rewards.
void armyflaglayer::giveUpBack(Ref*) {
    endRequest();
    hasGivenUp = true;
    showArenaButtons();
}

// The server has stored the team for a duel in the Elite Arena.
void armyflaglayer::arenaPvpBack(Ref*) {
    if (mode != ArmyMode::Arena || CGameData::getInstance()->arenaSubMode != ArenaOpponent::Player) return;
    endRequest();
    waitForOpponent();
}
