#pragma once

#include <array>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// The state of one fight, from the moment the player chooses it to the story after it. Every screen that has
// nothing to do with fights resets it (`CGameData::leaveFight`), so no code has to clear single members.
struct FightState {
    FightState();
    FightState(FightState&&) noexcept;
    FightState& operator=(FightState&&) noexcept;
    ~FightState();

    // --- Set before the battle starts
    int fightType = 0;  // a `FightType`
    RefPtr<Master>
        specialMaster;  // the team that a challenge room lends the player; null: the player's own fights
    std::vector<int> lockedTeamSlots;
    std::vector<std::string> presetCardIds;
    std::vector<std::string> fightCardIds;  // by slot: the team that a challenge room prescribes
    std::string challengeFloor, challengeRoom;
    std::vector<std::string> roomConditions;  // for the room's bonus award, one line each
    int challengeStamina = 0;
    bool challengeFromRoom = false;
    bool replayPending = false;
    bool arenaFightReady = false;  // the player fights with the arena's team
    bool cityTeamOpen = false;
    bool returnToCityWar = false;    // back from the team screen, while the tutorial of the city war runs
    bool cityWarSearchDone = false;  // true while the box that searches for an opponent is open
    bool isTestFight = false;
    bool loadingToBattle = false;
    std::string savedReplyText;  // the server's reply that started the fight
    int battleNumber = 0;        // the server's number for the fight; 0 if it has none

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
    int expGained = 0;  // the player's total experience after the fight
    std::vector<itemMap> fightRewardItems;
    int ladderNewGrade = 0, ladderNewLightStar = 0, ladderNewShadeStar = 0;
    int ladderCityJeton = 0;  // tokens won in this duel; at the end, the number that the server grants
    std::string ladderAwardName, ladderAwardQuality;
};
