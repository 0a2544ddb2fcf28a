// The team at the server, and what follows when it has been saved.
#include <algorithm>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "UI/Team/armyflaglayer.h"

// His own cards, also while a room lends him others: the flag is his for both.
armyflaglayer::Team armyflaglayer::ownTeam() const {
    const Army* own = CGameData::getInstance()->myMaster->army;
    return {teamIndex, flagId, isSpecialTeam ? Master::slotIds(own) : slotIds()};
}

void armyflaglayer::save() {
    commitSlots();
    sent = ownTeam();
    RequestData::getInstance()->send_newArmflag(sent.number, sent.flag, sent.ids);
}

// Nothing here waits for the answer: the next screen may stand already, with an army of its own.
void armyflaglayer::keepTeam() {
    auto* requests = RequestData::getInstance();
    const Team wanted = ownTeam();
    if (wanted == sent || !requests->isLoaded) return;  // he is on his way to a new login
    if (mode == ArmyMode::Arena) {
        if (!isArenaRunOver()) saveArena(nullptr);
        return;
    }
    const auto& teams = CGameData::getInstance()->myMaster->teams;
    if (std::ranges::all_of(teams, [](const Army* one) { return one->cards.empty(); })) return;
    sent = wanted;
    requests->send_newArmflag(sent.number, sent.flag, sent.ids);
}

void armyflaglayer::chooseTeamcallback(Ref* tab) {
    const int wanted = static_cast<Node*>(tab)->getTag();
    if (isTracking || isAsking || wanted == requestedTab) return;
    ask();
    pending = Adopt;
    requestedTab = wanted;
    save();
}

// The old flag is saved with the old team; the new one counts from the answer on.
void armyflaglayer::showFlag(const std::string& cityId) {
    if (isAsking) {  // a second finger: what was asked for goes first
        if (flags) flags->confirm(flagId);
        return;
    }
    wantedFlag = cityId;
    if (mode == ArmyMode::Arena) return adoptFlag();
    pending = Adopt;
    save();
}

void armyflaglayer::adoptFlag() {
    flagId = std::exchange(wantedFlag, "");
    if (flags) flags->confirm(flagId);
    commitFlag();
    if (mode != ArmyMode::Arena) return;
    for (const auto& card : slots) {
        if (!card) continue;
        refreshForFlag(card);
        card->updateCardDataUI();
    }
}

void armyflaglayer::sendNewArmflagcallback(Ref*) {
    switch (pending) {
        case Adopt:
            isAsking = false;
            if (requestedTab != teamIndex) {
                switchTeam();
            } else if (slotIds() != sent.ids) {
                commitSlots();  // he has moved cards since
            }
            if (!wantedFlag.empty()) adoptFlag();
            showTeam();
            break;
        case Leave:
            if (CGameData::getInstance()->replayPending) {
                SceneManager::getInctanse()->RunScece(Stage::Replays);
            } else {
                exitLayer({this, &armyflaglayer::leaveSaved});
            }
            break;
        case Start:
            if (mode != ArmyMode::Ladder) break;
            answered();
            waitForOpponent(true);
            break;
        default: break;
    }
}

void armyflaglayer::switchTeam() {
    Master* player = CGameData::getInstance()->myMaster;
    teamIndex = player->curTeamIndex = requestedTab;
    player->fightWithCurrentTeam();
    tabs.choose(teamIndex);
    wantedFlag.clear();
    flagId = player->army ? player->army->name : "0";
    if (flags) flags->confirm(flagId);
}

void armyflaglayer::leaveSaved(Ref*) {
    toFightsScreen();
}

// Back to where the fight was chosen. Whoever leaves a guide here has done with it.
void armyflaglayer::toFightsScreen() {
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    const bool explainsFlags = game->valueOfNewBieType("team_index_normal") > 0;
    if (game->fightType != FightType::CityWar && explainsFlags) scenes->endThisNewBieGuide();
    switch (game->fightType) {
        case FightType::ChallengeRoom: scenes->RunScece(Stage::Challenge); break;
        case FightType::CityWar:
            if (isGuided("invade") || explainsFlags) game->returnToCityWar = true;
            RequestData::getInstance()->send_CityWarInfo();
            break;
        case FightType::Ladder:
            if (isGuided("pvp")) scenes->endThisNewBieGuide();
            scenes->RunScece(Stage::Hub);
            break;
        default: scenes->RunScece(Stage::ConquestMap); break;
    }
}
