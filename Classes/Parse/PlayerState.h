#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// The state of one login: the account and everything that the game knows about this player. The next login
// starts with a new `PlayerState` (`CGameData::beginPlayer`), so no code has to clear single members.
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
    int nextRecoverStaminaTime = 0;
    bool isNewPlayer = false;

    // --- The player's place in the game, and results of the last fight for the next screen
    std::string currentCityId = "0";
    int currentStage = 0;
    std::string challengeCustomId, challengeRoomId;
    bool challengeLastRoomWon = false;
    bool challengeNextRoomOpen = false;
    std::string challengeNextRoomId;
    int hubPageIndex = 0;  // the front card of the hub: a `HubRing::Function`
    int storeTab = 1;
    bool cityMapScaleFirst = true;
    bool cityMapBack = true;
    Vec2 mapPosition{812, 258};
    itemMap buyingItem;
    std::string openOrder;                    // the payment that the phone's store has not answered yet
    std::vector<std::string> reportedOrders;  // payments reported to the game server since the login
    std::vector<itemMap> boughtItems;         // the goods of the current purchase

    // --- Arena, ladder and war
    int arenaEntranceTab = 1;
    int arenaSubMode = 1;
    int arenaWin = 0, arenaLose = 0, arenaStep = 0;
    std::string arenaTeamIndex;
    std::vector<std::string> arenaSelectedCards;
    std::vector<std::vector<std::string>> arenaCardPool;
    int recommendCardPrice = -1;
    int ladderGrade = 0, ladderLightStar = 0, ladderShadeStar = 0;
    std::vector<RankInfo> rankList;
    int selfRank = 0, selfStar = 0, starGap = 0;
    std::unique_ptr<CityWarAttribute> cityWarInfo;

    // --- Guides and features
    std::vector<newBieMap> guideFlags;
    bool isFunctionGuide = false;
    std::string guideFlagName;     // the current tutorial, or the one that has just ended
    bool guideEndBlocked = false;  // the tutorial has reached its last step
    bool isNoviceContinue = true;  // the next fight that the server grants is a scripted battle
    bool isNoviceEnd = true;       // false while a scripted battle is ending
    bool isNoviceEndBack = true;   // the server has answered the report of that battle
    std::vector<std::string> freeCitiesAtLogin;
    std::vector<std::string> closedFlagsAtLogin;
    bool closedFlagsTaken = false;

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
    std::vector<LoginAward> loginAwards;  // shown automatically, one after the other
    NewServerGift newServerGift;
    bool firstChargeAward = true;
    std::vector<GachaReward> gachaRewards;
    std::vector<itemMap> gachaRewardItems;
    int gachaRewardEndTime = 0;
    std::vector<ChatContent> chatList;
    bool capitalAwardPending = false;
};
