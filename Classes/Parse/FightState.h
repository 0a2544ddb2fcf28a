#pragma once

#include <array>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// What belongs to one fight, from choosing it to the story after it. Any screen that has nothing to do with a
// fight ends it (`CGameData::leaveFight`), whatever door led there, so nothing here has to be cleared by
// hand.
struct FightState {
    FightState();
    FightState(FightState&&) noexcept;
    FightState& operator=(FightState&&) noexcept;
    ~FightState();

    // --- Chosen before it begins
    int fightType = 0;
    RefPtr<Master> specialMaster;  // a room lends this team; while it stands here, it fights
    std::vector<int> lockedTeamSlots;
    std::vector<std::string> presetCardIds;
    std::vector<std::string> fightCardIds;  // by slot: the team that a room prescribes
    std::string challengeFloor, challengeRoom;
    std::vector<std::string> roomConditions;  // for its further award, a line each
    int challengeStamina = 0;
    bool challengeFromRoom = false;
    bool replayPending = false;
    bool arenaFightReady = false;  // the arena's team fights
    bool cityTeamOpen = false;
    bool returnToCityWar = false;    // out of a war's fight, while its guide runs
    bool cityWarSearchDone = false;  // true while the search for an opponent is open
    bool isTestFight = false;
    bool loadingToBattle = false;
    std::string savedReplyText;  // with which the server began it
    int battleNumber = 0;        // by which the server knows it; 0 where nobody has named one

    // --- The battle
    bool isMyTurn = true;
    bool isRealPvp = false;
    bool isPvpAiFight = false;
    bool skillUseOpen = true;
    bool hurtSign = false;
    int roundCount = 0;
    bool pvpWaiting = false;
    bool pvpEndReceived = false;
    std::array<int, 64> pvpInitBoard{};
    std::array<int, 7> sushiCount{};
    int lastButOneColour = -1, lastColour = 0, lastDrawnColour = 0;
    std::vector<std::string> summonCardIds;
    std::vector<int> summonCardLevels, summonCardSlots;
    bool summonFromGuide = true;

    // --- Its result
    bool isFightWin = false;
    bool arenaFightWon = false;
    bool ladderFightWon = true;
    int expBefore = 0, lvBefore = 0;
    int expGained = 0;  // the player's whole experience after the fight
    std::vector<itemMap> fightRewardItems;
    int ladderNewGrade = 0, ladderNewLightStar = 0, ladderNewShadeStar = 0;
    int ladderCityJeton = 0;  // won in this duel; in the end as many as the server grants
    std::string ladderAwardName, ladderAwardQuality;
};
