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
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Text.h"

armyflaglayer* armyflaglayer::create(int mode) {
    return make<armyflaglayer>(mode);
}

bool armyflaglayer::init(int teamMode) {
    if (!Layer::init()) return false;
    mode = teamMode;
    auto* game = CGameData::getInstance();
    game->initMyteamCardData();
    SkillManage::getInstance()->skillAllClear();
    teamIndex = requestedTab = game->myMaster->curTeamIndex;
    flagId = game->myMaster->army ? game->myMaster->army->name : "0";  // an army is named after its flag
    const bool isChallenge = mode == ArmyMode::Normal && game->fightType == FightType::ChallengeRoom;
    isSpecialTeam = isChallenge && game->specialMaster;

    const std::pair<const char*, void (armyflaglayer::*)(Ref*)> messages[] = {
        // Replies of the server
        {"UpdatanewArmFlag", &armyflaglayer::sendNewArmflagcallback},  // the team has been saved
        {"cmd_arenateamsaved", &armyflaglayer::arenaSaved},
        {"cmd_arenapvpback", &armyflaglayer::arenaPvpBack},    // the team for a duel has been saved
        {"cmd_startfight", &armyflaglayer::StartGame},         // the battle is ready
        {"cmd_pvparenagetaware", &armyflaglayer::giveUpBack},  // the arena run is over
        {"cmd_rankshow", &armyflaglayer::rankShow},            // also when the player closes the ranking
        // Other events
        {"cmd_sleep", &armyflaglayer::appSleeps},
        {"afterdesupdatearm", &armyflaglayer::afterDesCallBack},  // the player has changed one of their cards
        {"cmd_connecterrornotback", &armyflaglayer::refused}};
    for (const auto& [message, handler] : messages) {
        NotificationCenter::getInstance()->addObserver(this, handler, message);
    }

    initHeroCsb();
    switch (mode) {
        case ArmyMode::Normal: initPveCsb(); break;
        case ArmyMode::Ladder:
            game->fightType = FightType::Ladder;
            initPvpRealTimeCsb();
            break;
        case ArmyMode::Arena:
            game->fightType = FightType::Arena;
            initPvpNonRealTimeCsb();
            break;
        default: break;
    }
    if (mode != ArmyMode::Arena) initarmflag();
    lastSaved = ownTeam();
    midShow(slotPanel);
    if (!game->remindTaskList.empty()) dimStartButton(TaskRemindLayer::stay);  // the reminder covers it
    showDailyTask(nullptr);
    schedule(&armyflaglayer::showStamina, 1);
    return true;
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
    CGameData::getInstance()->tryDestoryCard();
}

// Saves the team when the app goes to the background, because the player may not come back.
void armyflaglayer::appSleeps(Ref*) {
    saveWithoutWaiting();
}

void armyflaglayer::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

void armyflaglayer::UpdeStaminaText(Ref*) {
    showStamina(0);
    endRequest();  // any reply makes the screen usable again
}

// Updates the stamina once a second, because the player regains some while they look at their team.
void armyflaglayer::showStamina(float) {
    auto* game = CGameData::getInstance();
    game->takeRegainedStamina();
    const Master* player = game->myMaster;
    if (staminaText) staminaText->setString(format("%d/%d", player->stamina, player->maxStamina));
}

// --- The team

Army* armyflaglayer::team() const {
    auto* game = CGameData::getInstance();
    if (mode == ArmyMode::Arena) return game->myMaster->arenaArmy;
    if (isSpecialTeam)
        return game->specialMaster ? game->specialMaster->army
                                   : nullptr;  // null while this screen is closing
    return game->myMaster->army;
}

bool armyflaglayer::isSlotLocked(size_t slot) const {
    const auto& locks = CGameData::getInstance()->lockedTeamSlots;
    return isSpecialTeam && slot < locks.size() && locks[slot] == 1;
}
