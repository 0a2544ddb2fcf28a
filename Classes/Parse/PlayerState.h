#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// What belongs to one login: the account, and whatever the game has learnt or kept for this player. Who logs
// in next begins with a new one (`CGameData::beginPlayer`), so nothing here has to be cleared by hand.
struct PlayerState {
    PlayerState();
    PlayerState(PlayerState&&) noexcept;
    PlayerState& operator=(PlayerState&&) noexcept;
    ~PlayerState();

    RefPtr<Master> myMaster;
    RefVector<CurentCityData> allCityData;
    RefVector<CurentCityData> conqueredCities;
    RefVector<CardSprite> teamCardSprites;  // cards of the player that he has not looked at
    std::string capitalCity;
    int nextRecoverStaminaTime = 0;
    bool isNewPlayer = false;

    // --- Where he is, and what the last fight leaves for the next screen
    std::string currentCityId = "0";
    int currentStage = 0;
    std::string challengeCustomId, challengeRoomId;
    bool challengeLastRoomWon = false;
    bool challengeNextRoomOpen = false;
    std::string challengeNextRoomId;
    int hubPageIndex = 0;  // in front: 0 ladder, 1 conquest, 2 city war, 3 arena
    int storeTab = 1;
    bool cityMapScaleFirst = true;
    bool cityMapBack = true;
    Vec2 mapPosition{812, 258};
    itemMap buyingItem;
    std::string openOrder;                    // of his payment that the phone's store has not answered
    std::vector<std::string> reportedOrders;  // of those that the game server was told of since the login
    std::vector<itemMap> boughtItems;         // what the purchase under way brings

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
    std::string guideFlagName;     // the guide that runs, or has just ended
    bool guideEndBlocked = false;  // it has come to its last step
    bool isNoviceContinue = true;  // the next fight that the server grants is a scripted battle
    bool isNoviceEnd = true;       // no end of a scripted battle is under way
    bool isNoviceEndBack = true;   // it has been answered
    std::vector<std::string> freeCitiesAtLogin;
    std::vector<std::string> closedFlagsAtLogin;
    bool closedFlagsTaken = false;

    // --- Lists for the screens
    AllItems allItems;
    std::vector<MailData> mailList;
    std::vector<itemMap> challengeBoxAward, challengeBoxExtAward;  // what a floor's box would give
    std::vector<itemMap> openedBoxItems;                           // what the last box gave
    std::vector<RechargeGoods> rechargeGoods;
    std::vector<CardPackage> cardPackages;
    std::vector<SuperValuePackage> valuePackages;
    std::vector<ChestData> chestList;
    UserSignValue signValue;
    std::vector<std::string> gachaCards;
    std::vector<std::string> randomNames;
    RefVector<TaskInfo> taskList, dailyTaskList, remindTaskList;
    std::vector<LoginAward> loginAwards;  // open by themselves, one after the other
    NewServerGift newServerGift;
    bool firstChargeAward = true;
    std::vector<GachaReward> gachaRewards;
    std::vector<itemMap> gachaRewardItems;
    int gachaRewardEndTime = 0;
    std::vector<ChatContent> chatList;
    bool capitalAwardPending = false;
};
