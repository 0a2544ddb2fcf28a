// The buttons of the team screen that start the battle, leave the screen, or end an arena run.
#include <algorithm>
#include <numeric>

#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/DataAnalysis.h"
#include "SceneManager.h"
#include "Tools/LocalMultiLanguage.h"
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
    const auto* game = CGameData::getInstance();
    if (game->fightType == FightType::Conquest) {
        DataAnalysis::getInstance()->MissionState(
            1, format("PVE_%s_%d", game->currentCityId, game->currentStage), "");
    } else if (game->fightType == FightType::Ladder) {
        DataAnalysis::getInstance()->MissionState(1, "PVP", "");
    }
}

void goOnWithGuide() {
    MaskLayer::getInstance()->MaskCallbackTarget();
}

}  // namespace

void armyflaglayer::openRules(int page) {
    addChild(ExplainLayer::create(page), popupZ);
}

// --- Requests

void armyflaglayer::beginRequest() {
    isRequesting = true;
    stopActionByTag(timeoutTag);
    Action* timeout = sequence(wait(timeoutSeconds), call([this] {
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
    lastSaved = {};
    requestedTab = teamIndex;
    if (flags) flags->confirm(flagId);
}

// Switches the lights of the start button off while a reminder covers it.
void armyflaglayer::darkenStart(float seconds) {
    auto light = [this](bool isLit) {
        if (!startButton) return;
        startButton->setBright(isLit);
        for (Node* glow : startButton->getChildren()) glow->setVisible(isLit);
    };
    light(false);
    runAction(sequence(wait(seconds), call([light] { light(true); })));
}

// --- Conquest, challenge rooms, city war and ladder

void armyflaglayer::httpButtonClickCallback(Ref* sender) {
    if (isTracking || isRequesting) return;
    auto* button = static_cast<Node*>(sender);
    playClick();
    if (button == rankButton.get()) {
        beginRequest();
        return RequestData::getInstance()->send_checkPvpRank();
    }
    if (button->getTag() == Leave) {
        beginRequest();
        pending = Leave;
        return save();
    }
    startOrWarn();
}

void armyflaglayer::startOrWarn() {
    reportMission();
    const Master* player = CGameData::getInstance()->myMaster;
    if (staminaCost > player->stamina) {
        // The guide only allows a tap on this button, so it has to end here. It starts over when the player
        // comes from the hub again.
        MaskLayer::getInstance()->DetachMaskLayer();
        CGameData::getInstance()->isFunctionGuide = false;
        return CreateTIPLayer(translated("体力不足！"));
    }
    if (isGuideRunning("conquer") && isFirstGuidedStart) {
        isFirstGuidedStart = false;
        startAnyway(nullptr);  // before the guide reports its end, so that the battle need not wait for that
        return goOnWithGuide();
    }
    const auto filled = std::ranges::count_if(slots, [](const auto& card) { return card.get() != nullptr; });
    const int owned = std::accumulate(player->cards.begin(), player->cards.end(), 0,
                                      [](int sum, const CardSprite* card) { return sum + card->num; });
    const bool couldAddCard = filled < static_cast<int>(slotCount) && owned != filled;
    if (filled > 0 && couldAddCard) {
        return CreateTIPLayer(textOf("key650"), {this, &armyflaglayer::startAnyway}, TIPLayer::CancelAndOk,
                              nullptr);
    }
    startAnyway(nullptr);
}

void armyflaglayer::startAnyway(Ref*) {
    beginRequest();
    pending = Start;
    StartGameBtnCB();
}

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
    if (mode == ArmyMode::Ladder) {
        save();
        if (isGuided("pvp")) goOnWithGuide();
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

void armyflaglayer::StartGame(Ref*) {
    if (pending == Leave) return returnToPreviousScreen();  // the player has tapped "back" in the meantime
    if (pending != Start && pending != ArenaFight) return;
    if (isGuided("invade")) goOnWithGuide();
    if (pending == Start && isGuided("conquer")) {
        goOnWithGuide();
    } else if (isGuided(pending == Start ? "team_index_normal" : "team_index_special")) {
        goOnWithGuide();
    }
    CGameData::getInstance()->loadingToBattle = true;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}

void armyflaglayer::waitForOpponent(bool ladder) {
    HelperPVP::getInstance()->setUrlPath(ladder);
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
            if (staminaCost > game->myMaster->stamina) {
                CreateTIPLayer(LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L19"));
                break;
            }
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
            CreateTIPLayer(textOf("key829"), {this, &armyflaglayer::giveUp}, TIPLayer::CancelAndOk, nullptr);
            break;
        default: break;
    }
}

void armyflaglayer::saveArena(Ref*) {
    lastSaved = ownTeam();
    RequestData::getInstance()->send_ArenaSetArm(lastSaved.ids, lastSaved.flag, arenaKind());
}

void armyflaglayer::arenaSaved(Ref*) {
    if (pending != ArenaBack) return;
    if (isGuided("team_index_special")) SceneManager::getInctanse()->endThisNewBieGuide();
    SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
}

void armyflaglayer::giveUp(Ref*) {
    beginRequest();
    RequestData::getInstance()->send_cancleArena(arenaKind());
}

void armyflaglayer::giveUpBack(Ref*) {
    endRequest();
    hasGivenUp = true;
    if (fightButton) fightButton->setVisible(false);
    if (claimButton) claimButton->setVisible(true);
    if (giveUpButton) giveUpButton->setVisible(false);
}

void armyflaglayer::arenaPvpBack(Ref*) {
    if (mode != ArmyMode::Arena || CGameData::getInstance()->arenaSubMode != ArenaOpponent::Player) return;
    endRequest();
    waitForOpponent(false);
}
