/*
 * Stands in for the search for an opponent; closing the box runs the team formation.
 */
#include "Pending/PlainPopup.h"
#include "SceneManager.h"
#include "UI/Arena/pvpWaitLayer.h"

pvpWaitLayer* pvpWaitLayer::create() {
    return plainPopup<pvpWaitLayer>("Nobody can be found yet",
                                    [] { SceneManager::getInctanse()->RunScece(Stage::TeamFormation); });
}
