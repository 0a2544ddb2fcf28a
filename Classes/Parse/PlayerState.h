#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// The state of one login: the account and everything that the game knows about this player. The next login
// starts with a new `PlayerState` (`CGameData::beginPlayer`), so no code has to clear individual members.
struct PlayerState {
    PlayerState();
    PlayerState(PlayerState&&) noexcept;
    PlayerState& operator=(PlayerState&&) noexcept;
    ~PlayerState();

    RefPtr<Master> myMaster;
    RefVector<CurentCityData> allCityData;
    RefVector<CurentCityData> conqueredCities;
    RefVector<CardSprite> teamCardSprites;  // new cards that the player has not looked at yet
    std::string capitalCity;
    int nextRecoverStaminaTime = 0;  // server time
    bool isNewPlayer = false;        // the player still has to choose a hero and a name

    // --- The player's place in the game, and results of the last fight for the next screen
    std::string currentCityId = "0";
    int currentStage = 0;
    std::string challengeCustomId, challengeRoomId;  // the floor and room of the last fight
    // Set by `WinLayer`. The challenge screen plays the matching animation and resets these members.
    bool challengeLastRoomWon = false;   // the victory has completed the floor
    bool challengeNextRoomOpen = false;  // the victory has opened the next room
    std::string challengeNextRoomId;
    int hubPageIndex = 0;           // the front card of the hub: a `HubRing::Mode`
    int storeTab = 1;               // a `ShopTab`
    bool cityMapScaleFirst = true;  // the city map has not zoomed in since the login
    bool cityMapBack = true;        // the city map is opened from the hub; only then can it zoom in
    Vec2 mapPosition{812, 258};     // the map's position when it opens
    itemMap buyingItem;
    std::string openOrder;                    // the payment that the app store has not confirmed yet
    std::vector<std::string> reportedOrders;  // payments reported to the game server since the login
    std::vector<itemMap> boughtItems;         // the goods of the current purchase

    // --- Arena, ladder and war
    int arenaEntranceTab = 1;  // which arena is in front at the entrance: an `ArenaOpponent`
    int arenaSubMode = 1;      // an `ArenaOpponent`; 0 on the ladder
    int arenaWin = 0, arenaLose = 0;
    int arenaStep = 0;           // an `ArenaStep`
    std::string arenaTeamIndex;  // the city whose flag the drafted team carries
    std::vector<std::string> arenaSelectedCards;
    std::vector<std::vector<std::string>> arenaCardPool;
    int recommendCardPrice = -1;  // for the cards that the arena offers after a run; 0 or less: no offer
    int ladderGrade = 0, ladderLightStar = 0, ladderShadeStar = 0;
    std::vector<RankInfo> rankList;
    int selfRank = 0, selfStar = 0, starGap = 0;
    std::unique_ptr<CityWarAttribute> cityWarInfo;

    // --- Guides and features
    std::vector<newBieMap> guideFlags;
    bool isFunctionGuide = false;                // the next screen may start its tutorial (`enableGuide`)
    std::string guideFlagName;                   // the current tutorial, or the one that has just ended
    bool guideEndBlocked = false;                // the tutorial has reached its last step
    bool isNoviceContinue = true;                // the next fight that the server grants is a scripted battle
    bool isNoviceEnd = true;                     // false while a scripted battle is ending
    bool isNoviceEndBack = true;                 // the server has answered the report of that battle
    std::vector<std::string> freeCitiesAtLogin;  // ids of the conquered cities
    std::vector<std::string> closedFlagsAtLogin;  // features that the player had not unlocked yet
    bool closedFlagsTaken = false;                // `closedFlagsAtLogin` has been filled

    // --- Lists for the screens
    AllItems allItems;
    std::vector<MailData> mailList;
    std::vector<itemMap> challengeBoxAward, challengeBoxExtAward;  // the contents of a floor's unopened chest
    std::vector<itemMap> openedBoxItems;                           // the contents of the last opened chest
    std::vector<RechargeGoods> rechargeGoods;
    std::vector<CardPackage> cardPackages;
    std::vector<SuperValuePackage> valuePackages;
    std::vector<ChestData> chestList;
    UserSignValue signValue;
    std::vector<std::string> gachaCards;
    std::vector<std::string> randomNames;
    RefVector<TaskInfo> taskList, dailyTaskList, remindTaskList;
    std::vector<LoginAward> loginAwards;  // all awards that open automatically, one by one
    NewServerGift newServerGift;
    bool firstChargeAward = true;  // the bonus for the first payment is still available
    std::vector<GachaReward> gachaRewards;
    std::vector<itemMap> gachaRewardItems;
    int gachaRewardEndTime = 0;
    std::vector<ChatContent> chatList;
    bool capitalAwardPending = false;  // the capital's daily award can be claimed
};
