// The team screen before a battle. This file opens the screen and chooses the team that the player edits. The
// other parts of the class are in these files:
// - ArmyFlagPanels.cpp: the panels and buttons around the team
// - ArmyFlagSlots.cpp: the cards of the team
// - ArmyFlagTouch.cpp: moving cards with the finger
// - ArmyFlagSaving.cpp: requests that save the team
// - ArmyFlagStart.cpp: the start of a battle, and leaving
// - ArmyFlagArena.cpp: everything that only the arena needs
#include "UI/Team/armyflaglayer.h"

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/ScreenTools.h"
#include "UI/Tasks/TaskRemindLayer.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Text.h"

armyflaglayer* armyflaglayer::create(int mode) {
    return make<armyflaglayer>(mode);
}

bool armyflaglayer::init(int teamMode) {
    if (!Layer::init()) return false;
    mode = teamMode;
    chooseFightType();
    chooseTeam();
    listenToMessages();
    addPanels();
    rememberAsSent();  // the server already has this team
    const bool showsReminder = !CGameData::getInstance()->remindTaskList.empty();
    if (showsReminder) {
        dimStartButton(TaskRemindLayer::secondsShown);  // the reminder covers the button
        showDailyTask(nullptr);
    }
    schedule(&armyflaglayer::showStamina, 1);
    return true;
}

// In the normal mode, the previous screen has already chosen the kind of battle.
void armyflaglayer::chooseFightType() {
    auto* game = CGameData::getInstance();
    if (mode == ArmyMode::Ladder) game->fightType = FightType::Ladder;
    if (mode == ArmyMode::Arena) game->fightType = FightType::Arena;
}

void armyflaglayer::chooseTeam() {
    auto* game = CGameData::getInstance();
    game->initMyteamCardData();
    SkillManage::getInstance()->skillAllClear();  // removes the skills of the last battle
    teamIndex = game->myMaster->curTeamIndex;
    readFlag();
    const bool isChallenge = mode == ArmyMode::Normal && game->fightType == FightType::ChallengeRoom;
    isTeamFromRoom = isChallenge && game->specialMaster;  // `specialMaster` owns the cards that a room lends
}

void armyflaglayer::listenToMessages() {
    const std::pair<const char*, void (armyflaglayer::*)(Ref*)> messages[] = {
        // Replies of the server
        {"UpdatanewArmFlag", &armyflaglayer::sendNewArmflagcallback},  // the team has been saved
        {"cmd_arenateamsaved", &armyflaglayer::arenaSaved},
        {"cmd_arenapvpback", &armyflaglayer::arenaPvpBack},    // the team for a duel has been saved
        {"cmd_startfight", &armyflaglayer::StartGame},         // the battle is ready
        {"cmd_pvparenagetaware", &armyflaglayer::giveUpBack},  // the arena run is over
        {"cmd_rankshow", &armyflaglayer::rankShow},            // the ranking has been loaded or closed
        // Other events
        {"cmd_sleep", &armyflaglayer::appSleeps},
        {"afterdesupdatearm", &armyflaglayer::afterDesCallBack},  // the player has changed one of their cards
        {"cmd_connecterrornotback", &armyflaglayer::refused}};
    for (const auto& [message, handler] : messages) {
        NotificationCenter::getInstance()->addObserver(this, handler, message);
    }
}

void armyflaglayer::addPanels() {
    initHeroCsb();
    switch (mode) {
        case ArmyMode::Normal:
            initPveCsb();
            initarmflag();
            break;
        case ArmyMode::Ladder:
            initPvpRealTimeCsb();
            initarmflag();
            break;
        case ArmyMode::Arena: initPvpNonRealTimeCsb(); break;  // also shows the drafted team
        default: log("there is no such mode of the team screen: %d", mode);
    }
    midShow(slots.getPanel());
}

void armyflaglayer::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    auto* listener = swallowTouches(this);
    listener->onTouchBegan = [this](Touch* touch, Event*) { return touchBegan(touch->getLocation()); };
    listener->onTouchMoved = [this](Touch* touch, Event*) { touchMoved(touch->getLocation()); };
    listener->onTouchEnded = [this](Touch* touch, Event*) { touchEnded(touch->getLocation()); };
    listener->onTouchCancelled = [this](Touch*, Event*) { putBack(); };
}

void armyflaglayer::onExit() {
    saveWithoutWaiting();
    UIBaseLayer::onExit();
    CGameData::getInstance()->tryDestoryCard();  // frees the cards that have left the team
}

// Saves the team when the app goes to the background, because the player may not come back.
void armyflaglayer::appSleeps(Ref*) {
    saveWithoutWaiting();
}

void armyflaglayer::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

// --- The team

Army* armyflaglayer::shownArmy() const {
    auto* game = CGameData::getInstance();
    if (mode == ArmyMode::Arena) return game->myMaster->arenaArmy;
    if (!isTeamFromRoom) return game->myMaster->army;
    if (!game->specialMaster) return nullptr;  // the screen is closing, and the room's cards are already gone
    return game->specialMaster->army;
}

// Returns where the game stores the flag of the team, or null if the player has no army. Teams that a
// challenge room lends use the flag of the player's own team. Despite their names, `arenaTeamIndex` and
// `name` contain the id of the city whose flag the team carries, or "0" for no flag.
std::string* armyflaglayer::storedFlag() const {
    auto* game = CGameData::getInstance();
    if (mode == ArmyMode::Arena) return &game->arenaTeamIndex;
    Army* own = game->myMaster->army;
    return own ? &own->name : nullptr;
}

void armyflaglayer::readFlag() {
    const std::string* stored = storedFlag();
    flagId = stored ? *stored : "0";
}

void armyflaglayer::storeFlag() {
    if (std::string* stored = storedFlag()) *stored = flagId;
}

bool armyflaglayer::isSlotLocked(size_t slot) const {
    const auto& locks = CGameData::getInstance()->lockedTeamSlots;
    return isTeamFromRoom && slot < locks.size() && locks[slot] == 1;
}

// --- Stamina

// Updates the stamina once a second, because the player regains some while they look at their team.
void armyflaglayer::showStamina(float) {
    auto* game = CGameData::getInstance();
    game->takeRegainedStamina();
    const Master* player = game->myMaster;
    if (staminaText) staminaText->setString(format("%d/%d", player->stamina, player->maxStamina));
}

// `UIBaseLayer` calls this when the player has bought stamina.
void armyflaglayer::UpdeStaminaText(Ref*) {
    showStamina();
    endRequest();  // any reply makes the screen usable again
}
