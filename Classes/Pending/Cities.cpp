/*
 * Tells the player that a city can be opened; closing the box runs the conquest map.
 */
#include "Pending/PlainPopup.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityConquer.h"

CityConquer* CityConquer::create() {
    return plainPopup<CityConquer>("A city can be opened",
                                   [] { SceneManager::getInctanse()->RunScece(Stage::ConquestMap); });
}
