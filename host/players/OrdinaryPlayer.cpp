/*
 * Adds up the time that a dialogue or the battle has been waiting for the player, and acts once it
 * reaches two seconds; a frame without such a wait restarts the count.
 */
#include "host/players/OrdinaryPlayer.h"

#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "SystemManager.h"
#include "host/Finger.h"
#include "host/players/MoveChooser.h"

namespace {

constexpr float secondsPerMove = 2;
constexpr Vec2 besideTheBoard{20, 20};

}  // namespace

void OrdinaryPlayer::act(PlayLayer& battle, float seconds) {
    const bool isDialogueOpen = SystemManager::getInstance()->dialogue;
    const bool isGameWaiting = isDialogueOpen || canAct(battle);
    thinkingSeconds = isGameWaiting ? thinkingSeconds + seconds : 0;
    if (thinkingSeconds < secondsPerMove) return;
    thinkingSeconds = 0;
    if (isDialogueOpen) return Finger::flick({besideTheBoard, besideTheBoard});  // continues the dialogue
    // This may do nothing, because `canAct` can be true while the gems are still moving. The next
    // attempt then comes two seconds later.
    MoveChooser::perform(battle, MoveChooser::choose(battle));
}

bool OrdinaryPlayer::canAct(const PlayLayer& battle) {
    return battle.maySwap() || MoveChooser::mustPickTarget();
}
