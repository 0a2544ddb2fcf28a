// The team screen in the arena. The player drafts a team once and fights with it until the run ends. They can
// move its cards and change its flag, but not replace cards.
#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "UI/Team/armyflaglayer.h"

namespace {

constexpr int lossesThatEndRun = 2, winsThatEndRun = 10;

bool isAgainstPlayer() {
    return CGameData::getInstance()->arenaSubMode == ArenaOpponent::Player;
}

const char* arenaKind() {
    return ArenaOpponent::arenaKind(CGameData::getInstance()->arenaSubMode);
}

}  // namespace

bool armyflaglayer::isArenaRunOver() const {
    const auto* game = CGameData::getInstance();
    return hasGivenUp || game->arenaStep > ArenaStep::Fights || game->arenaLose >= lossesThatEndRun ||
           game->arenaWin >= winsThatEndRun;
}

// --- The team and the panel with the buttons

void armyflaglayer::initPvpNonRealTimeCsb() {
    const auto* game = CGameData::getInstance();
    getPvpArenaArm();
    Node* backdrop = addFrame("FileNode_JJzhong");
    Node* panel = addRightPanel(backdrop, "FileNode_JJyou", "JJCYB.csb");
    setText(panel, "Text_CS", std::to_string(game->arenaWin));
    setShown(panel, "Image_SSZG1", game->arenaLose >= 1);  // a mark for each defeat
    setShown(panel, "Image_SSZG2", game->arenaLose >= 2);
    setText(panel, "Text_SL", textOf("key47"));   // "Fight!"
    setText(panel, "Text_SL1", textOf("key47"));  // "Fight!"
    setText(panel, "Text_QD", textOf("key517"));  // "Claim"

    const bool isFree = isAgainstPlayer();
    const char *buttonWithPrice = "btn_KSZD", *buttonWithoutPrice = "btn_KSZD1";
    hide(panel, isFree ? buttonWithPrice : buttonWithoutPrice);
    arenaFightButton = addStartButton(panel, isFree ? buttonWithoutPrice : buttonWithPrice, ArenaFight);
    staminaCost = isFree ? 0 : game->arenaFightStamina;
    setText(panel, "Text_XHTL", std::to_string(staminaCost));
    arenaClaimButton = bindAction(panel, "btn_LQJL", ArenaClaim);
    showArenaButtons();
}

// Builds the team from the drafted cards and shows it in the slots. The arena sets the level of the cards.
void armyflaglayer::getPvpArenaArm() {
    auto* game = CGameData::getInstance();
    Master* player = game->myMaster;
    if (!player->arenaArmy) player->arenaArmy = owned(new Army);
    player->createArenaArmy(game->arenaSelectedCards, player->arenaArmy);
    for (CardSprite* card : player->arenaArmy->cards) {
        card->lv = game->arenaCardLv;
        card->favor = game->arenaCardFavor;
    }
    showTeam();
    for (size_t slot = 0; slot < std::min(TeamSlots::count, game->arenaSelectedCards.size()); ++slot) {
        const bool isUnknown = !slots.cardIn(slot);  // the tables do not contain this card
        if (isUnknown) slots.putUnknown(game->arenaSelectedCards[slot], slot);
    }
}

// Shows the buttons "Fight!" and "Give up" during a run, and "Claim" after it.
void armyflaglayer::showArenaButtons() {
    const bool isOver = isArenaRunOver();
    if (arenaClaimButton) arenaClaimButton->setVisible(isOver);
    if (arenaFightButton) arenaFightButton->setVisible(!isOver);
    if (arenaGiveUpButton) arenaGiveUpButton->setVisible(!isOver);
}

void armyflaglayer::arenaBtncallback(Ref* sender) {
    if (ignoresTaps()) return;
    playClick();
    switch (static_cast<Node*>(sender)->getTag()) {
        case ArenaFight: startArenaFight(); break;
        case ArenaBack:
            beginRequest(ArenaBack);
            exitLayer({this, &armyflaglayer::saveArena});
            break;
        case ArenaClaim: claimRewards(); break;
        case ArenaGiveUp: askToGiveUp(); break;
        default: break;
    }
}

// --- Fighting

// The reply calls `StartGame` or, before a duel, `arenaPvpBack`.
void armyflaglayer::startArenaFight() {
    if (staminaCost > CGameData::getInstance()->myMaster->stamina) {
        // "You need more stamina. It comes back with time."
        return CreateTIPLayer(LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L19"));
    }
    beginRequest(ArenaFight);
    storeTeam();
    const SavedTeam& team = rememberAsSent();  // both requests also save the team
    if (isAgainstPlayer()) {
        RequestData::getInstance()->send_ArenaSetPvpArm(team.ids, team.flag, arenaKind());
    } else {
        RequestData::getInstance()->send_ArenaFightStart(team.ids, team.flag);
    }
}

// The server has stored the team for a duel.
void armyflaglayer::arenaPvpBack(Ref*) {
    if (mode != ArmyMode::Arena || !isAgainstPlayer()) return;
    endRequest();
    waitForOpponent();
}

// --- Leaving
//
// After a tap on the back button, the panels slide out. Then `saveArena` sends the team, and `arenaSaved`
// leaves the screen when the reply arrives.

void armyflaglayer::saveArena(Ref*) {
    const SavedTeam& team = rememberAsSent();
    RequestData::getInstance()->send_ArenaSetArm(team.ids, team.flag, arenaKind());
}

// The server has saved the team.
void armyflaglayer::arenaSaved(Ref*) {
    if (request.action != ArenaBack) return;
    if (isCurrentGuide("team_index_special")) SceneManager::getInctanse()->endThisNewBieGuide();
    SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
}

// --- The end of a run

void armyflaglayer::claimRewards() {
    if (!isArenaRunOver()) return;
    beginRequest(ArenaClaim);
    RequestData::getInstance()->send_ArenaAware(arenaKind());
}

void armyflaglayer::askToGiveUp() {
    if (hasGivenUp) return;
    // "End this arena run? You keep the rewards for the wins you have."
    CreateTIPLayer(textOf("key829"), {this, &armyflaglayer::giveUp}, TIPLayer::CancelAndOk);
}

void armyflaglayer::giveUp(Ref*) {
    beginRequest(ArenaGiveUp);
    RequestData::getInstance()->send_cancleArena(arenaKind());
}

// The server has ended the run, so the player can claim its rewards.
void armyflaglayer::giveUpBack(Ref*) {
    endRequest();
    hasGivenUp = true;
    showArenaButtons();
}
