// The story before or after the fight in a challenge room.
#include "UI/CityConstruction/CityTalkChallenge.h"

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityTools.h"

// Gives `StoryLines` one part of a room's dialogue and opens the screen that follows it. City,
// floor and room are read from `CGameData`, so they must be set before `create`.
CityTalkChallenge* CityTalkChallenge::create(int list, int firstLine) {
    return make<CityTalkChallenge>(list, firstLine);
}

bool CityTalkChallenge::init(int chosenList, int firstLine) {
    if (!Layer::init()) return false;
    list = chosenList;
    auto* game = CGameData::getInstance();
    const Json floor = game->challengeConfig.json()[game->currentCityId][game->challengeFloor];
    tell(game->getTZTalkStringFromData(game->currentCityId, game->challengeFloor, game->challengeRoom, list),
         firstLine, floor["rooms"][game->challengeRoom]["name"].text());
    return true;
}

void CityTalkChallenge::goOn() {
    // `InFight` and `AfterFight` both lead back to the challenge screen.
    if (list == BeforeFight) return openTeamScreen();
    SceneManager::getInctanse()->RunScece(Stage::Challenge);
}
