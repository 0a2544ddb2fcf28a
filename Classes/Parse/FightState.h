#pragma once

#include <array>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// The state of one fight, from the moment the player chooses it to the story after it. Every screen that has
// nothing to do with fights resets it (`SceneManager::RunScece`), so no code has to clear individual members.
struct FightState {
    FightState();
    FightState(FightState&&) noexcept;
    FightState& operator=(FightState&&) noexcept;
    ~FightState();

    // --- Set before the battle starts
    int fightType = 0;                 // a `FightType`
    RefPtr<Master> specialMaster;      // owns the team that a challenge room lends to the player, or null
    std::vector<int> lockedTeamSlots;  // by slot: 1 if the room prescribes this card
    std::vector<std::string> fightCardIds;  // by slot: the player's cards, as sent to the server
    // The parameters of the room's script: ids of cards, but also turns and numbers of gems (`RoomStories`).
    std::vector<std::string> presetCardIds;
    std::string challengeFloor, challengeRoom;
    std::vector<std::string> roomConditions;  // the texts of the conditions for the room's bonus award
    int challengeStamina = 0;
    bool challengeFromRoom = false;  // a victory opens the next room, or the floor's chest
    bool replayPending = false;      // the team screen returns to the list of replays
    bool arenaFightReady = false;    // the player fights with the team that they drafted in the arena
    bool cityTeamOpen = false;       // the player is editing the team that defends their city
    bool returnToCityWar = false;    // the next reply about the city war ends the tutorial
    bool cityWarSearchDone = false;  // despite its name, true while the player looks for an opponent
    bool isTestFight = false;        // the built-in test battle, which has tables of its own
    bool loadingToBattle = false;    // the loading screen leads into a battle, not out of one
    std::string savedReplyText;      // the server's reply that started the fight
    int battleNumber = 0;            // the server's number for the fight; 0 if it has none

    // --- The opponent. At most one of `isRealPvp` and `isPvpAiFight` is true. If both are false, this is not
    // a duel (`PlayLayer::isDuel`), and the opponent is the computer.
    bool isRealPvp = false;       // another player, over a connection between the two devices
    bool isPvpAiFight = false;    // the computer, which replaces a player on the ladder
    bool pvpWaiting = false;      // the search for an opponent is running, or its result is shown
    bool pvpEndReceived = false;  // despite its name, true from the end of the search until the battle starts
    std::array<int, 64> pvpInitBoard{};  // the colours of the first board, which both devices share

    // --- The battle
    bool isMyTurn = true;
    bool skillUseOpen = true;         // the current cast is the player's own, so a duel has to report it
    bool hurtSign = false;            // one of the player's cards has been hurt; some rooms forbid that
    int roundCount = 0;               // turns of both sides
    std::array<int, 7> sushiCount{};  // the number of new gems since the start, by colour
    int lastButOneColour = -1, lastColour = 0, lastDrawnColour = 0;  // the colours of the newest gems
    // Cards that a script calls into the running battle ("cmd_createCardIn").
    std::vector<std::string> summonCardIds;
    std::vector<int> summonCardLevels, summonCardSlots;
    bool summonFromGuide = true;  // the summoned cards join the player's side, not the enemy's

    // --- The result
    bool isFightWin = false;
    bool arenaFightWon = false;
    bool ladderFightWon = true;
    int expBefore = 0, lvBefore = 0;
    int expGained = 0;  // despite its name, the player's total experience after the fight
    std::vector<itemMap> fightRewardItems;
    int ladderNewGrade = 0, ladderNewLightStar = 0, ladderNewShadeStar = 0;
    int ladderCityJeton = 0;  // tokens won in this duel; at the end, the number that the server grants
    std::string ladderAwardName, ladderAwardQuality;
};
