/*
 * Turns a guide's id into a new guide object and remembers the id. A plain switch picks the class
 * and touches no state; the shared manager calls it and records the id. Nothing here calls `Init`,
 * so creating a guide and attaching it to a screen stay separate steps.
 */
#include "UI/NoviceGuide/NoviceGuideManager.h"

#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/base/Log.h"

namespace {

// The switch has no default: an id without a case, such as the -1 that `currentState` starts with,
// falls through to the null at the end. A new guide therefore needs its own case.
FunctionGuide* createGuide(enum_Guider_State id) {
    switch (id) {
        case GuiderId::FightOne: return new NewBieFightOne;
        case GuiderId::FightTwo: return new NewBieFightTwo;
        case GuiderId::FightThree: return new NewBieFightThree;
        case GuiderId::FightFour: return new NewBieFightFour;
        case GuiderId::FightFive: return new NewBieFightFive;
        case GuiderId::FightSix: return new NewBieFightSix;
        case GuiderId::FightSeven: return new NewBieFightSeven;
        case GuiderId::FightEight: return new NewBieFightEight;
        case GuiderId::HandBook: return new NewBieHandBook;
        case GuiderId::TaskLayer: return new NewBieTaskLayer;
        case GuiderId::MainUser: return new NewBieMainUser;
        case GuiderId::GachaCard: return new NewBieGachaCard;
        case GuiderId::Conquer: return new NewBieConquer;
        case GuiderId::Fight: return new NewBieFight;
        case GuiderId::Arena: return new NewBieArena;
        case GuiderId::ArenaPvp: return new NewBieArenaPvp;
        case GuiderId::Pvp: return new NewBiePvp;
        case GuiderId::CityFight: return new NewBieCityFight;
        case GuiderId::Challenge: return new NewBieChallenge;
        case GuiderId::ArenaFlag: return new NewBieArenaFlag;
        case GuiderId::NormalFlag: return new NewBieNormalFlag;
        case GuiderId::City: return new NewBieCity;
        case GuiderId::OpenCity: return new NewBieOpenCity;
    }
    return nullptr;
}

}  // namespace

NoviceGuideManager* NoviceGuideManager::getInstance() {
    // Built on the first call and never deleted, so the pointer stays valid until the program
    // exits.
    static auto* manager = new NoviceGuideManager;
    return manager;
}

FunctionGuide* NoviceGuideManager::CreateNewBieGuider(enum_Guider_State id) {
    FunctionGuide* guide = createGuide(id);
    if (guide) {
        // Set only on success, and after the guide's constructor has run. If `FightTwo` was
        // created and -1 is then requested, `currentState` remains `FightTwo`.
        currentState = id;
    } else {
        log("there is no guide %d", static_cast<int>(id));
    }
    return guide;
}
