// The ways out: into the fight, back, and what the arena offers instead.
#include <algorithm>
#include <numeric>
#include <utility>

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

constexpr int popupZ = 100000, lastDraft = 5, mostLosses = 1, mostWins = 9;
constexpr float patience = 24;  // seconds until a lost answer is given up
constexpr int patienceTag = 24;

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

// --- Asking the server

void armyflaglayer::ask() {
    isAsking = true;
    stopActionByTag(patienceTag);
    Action* end = sequence(wait(patience), call([this] {
                               isAsking = false;
                               requestedTab = teamIndex;
                           }));
    end->setTag(patienceTag);
    runAction(end);
}

void armyflaglayer::answered() {
    stopActionByTag(patienceTag);
    isAsking = false;
    pending = Nothing;
}

// The screen is his again, as it was before he asked.
void armyflaglayer::refused(Ref*) {
    answered();
    sent = {};
    requestedTab = teamIndex;
    if (flags) flags->confirm(flagId);
}

// As long as something lies over the button.
void armyflaglayer::unlightStart(float seconds) {
    auto light = [this](bool isLit) {
        if (!startButton) return;
        startButton->setBright(isLit);
        for (Node* glow : startButton->getChildren()) glow->setVisible(isLit);
    };
    light(false);
    runAction(sequence(wait(seconds), call([light] { light(true); })));
}

// --- Conquest, rooms, war and ladder

void armyflaglayer::httpButtonClickCallback(Ref* sender) {
    if (isTracking || isAsking) return;
    auto* button = static_cast<Node*>(sender);
    playClick();
    if (button == rankButton.get()) {
        ask();
        return RequestData::getInstance()->send_checkPvpRank();
    }
    if (button->getTag() == Leave) {
        ask();
        pending = Leave;
        return save();
    }
    startOrWarn();
}

void armyflaglayer::startOrWarn() {
    reportMission();
    const Master* player = CGameData::getInstance()->myMaster;
    if (staminaCost > player->stamina) {
        // A guide would hold him at this button: it begins anew when he comes from the hub.
        MaskLayer::getInstance()->DetachMaskLayer();
        CGameData::getInstance()->isFunctionGuide = false;
        return CreateTIPLayer(translated("体力不足！"));
    }
    if (isGuideRunning("conquer") && std::exchange(isFirstGuidedStart, false)) {
        startAnyway(nullptr);  // first: the report that the guide has ended holds nobody up
        return goOnWithGuide();
    }
    const auto filled = std::ranges::count_if(slots, [](const auto& card) { return card.get() != nullptr; });
    const int owned = std::accumulate(player->cards.begin(), player->cards.end(), 0,
                                      [](int sum, const CardSprite* card) { return sum + card->num; });
    if (filled > 0 && filled < static_cast<int>(slotCount) && owned != filled) {
        return CreateTIPLayer(textOf("key650"), {this, &armyflaglayer::startAnyway}, TIPLayer::CancelAndOk,
                              nullptr);
    }
    startAnyway(nullptr);
}

void armyflaglayer::startAnyway(Ref*) {
    ask();
    pending = Start;
    StartGameBtnCB();
}

void armyflaglayer::StartGameBtnCB() {
    auto* game = CGameData::getInstance();
    commitSlots();
    if (isSpecialTeam) {
        game->fightCardIds = slotIds();
    } else if (std::ranges::none_of(slots, [](const auto& card) { return card.get() != nullptr; })) {
        answered();
        return CreateTIPLayer(translated("请先选择英雄上阵!"));
    }
    auto* requests = RequestData::getInstance();
    if (mode == ArmyMode::Ladder) {
        save();
        if (isGuided("pvp")) goOnWithGuide();
        return;
    }
    if (!isSpecialTeam) sent = ownTeam();  // the fight saves it
    game->isRealPvp = false;
    if (game->fightType == FightType::CityWar) {
        const int history = game->cityWarInfo ? game->cityWarInfo->historyIndex : 0;
        return requests->send_CityWarFightStart(teamIndex, flagId, history);
    }
    requests->send_fightStart(teamIndex, flagId);
}

void armyflaglayer::StartGame(Ref*) {
    if (pending == Leave) return toFightsScreen();  // he has changed his mind meanwhile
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

// Comes when the ranking is here, and when it has been closed.
void armyflaglayer::rankShow(Ref*) {
    answered();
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
    return hasGivenUp || game->arenaStep > lastDraft || game->arenaLose > mostLosses ||
           game->arenaWin > mostWins;
}

void armyflaglayer::arenaBtncallback(Ref* sender) {
    if (isAsking || isTracking) return;
    playClick();
    auto* game = CGameData::getInstance();
    switch (static_cast<Node*>(sender)->getTag()) {
        case ArenaBack:
            ask();
            pending = ArenaBack;
            exitLayer({this, &armyflaglayer::saveArena});
            break;
        case ArenaClaim:
            if (!isArenaRunOver()) break;
            ask();
            RequestData::getInstance()->send_ArenaAware(arenaKind());
            break;
        case ArenaFight:
            if (staminaCost > game->myMaster->stamina) {
                CreateTIPLayer(LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L19"));
                break;
            }
            ask();
            pending = ArenaFight;
            commitSlots();
            sent = ownTeam();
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
    sent = ownTeam();
    RequestData::getInstance()->send_ArenaSetArm(sent.ids, sent.flag, arenaKind());
}

void armyflaglayer::arenaSaved(Ref*) {
    if (pending != ArenaBack) return;  // he stays, or has left in another way
    if (isGuided("team_index_special")) SceneManager::getInctanse()->endThisNewBieGuide();
    SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
}

void armyflaglayer::giveUp(Ref*) {
    ask();
    RequestData::getInstance()->send_cancleArena(arenaKind());
}

void armyflaglayer::giveUpBack(Ref*) {
    answered();
    hasGivenUp = true;
    if (fightButton) fightButton->setVisible(false);
    if (claimButton) claimButton->setVisible(true);
    if (giveUpButton) giveUpButton->setVisible(false);
}

void armyflaglayer::arenaPvpBack(Ref*) {
    if (mode != ArmyMode::Arena || CGameData::getInstance()->arenaSubMode != ArenaOpponent::Player) return;
    answered();
    waitForOpponent(false);
}
