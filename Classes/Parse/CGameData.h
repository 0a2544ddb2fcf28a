#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/ConfigTable.h"
#include "Parse/FightState.h"
#include "Parse/GameRecords.h"
#include "Parse/PlayerState.h"
#include "Prelude.h"

// The game state. It has three parts with different lifetimes: `PlayerState` lasts for one login,
// `FightState` for one fight, and the members of this class for the whole run of the program.
//
// Server replies write the state; the screens and the battle read it, all on the main thread. The members are
// public, and most functions look something up in them. If a lookup finds nothing, it returns null, 0 or "".
class CGameData : public PlayerState, public FightState {
public:
    using itemMap = ::itemMap;
    using newBieMap = ::newBieMap;
    using AllItems = ::AllItems;
    using ChatContent = ::ChatContent;
    using LoginAward = ::LoginAward;
    using GachaReward = ::GachaReward;
    using ServerAward = ::ServerAward;
    using NewServerGift = ::NewServerGift;
    using CardUpCost = ::CardUpCost;
    using RankInfo = ::RankInfo;
    using TalkDialogue = ::TalkDialogue;
    using TaskInfo = ::TaskInfo;

    static CGameData* getInstance();
    static void forget();  // the next use starts with an empty state
    CGameData(const CGameData&) = delete;
    CGameData& operator=(const CGameData&) = delete;

    // Resets the player's state at a login. Only the uid stays, because a guest has no other key to their
    // account.
    void beginPlayer();

    void initdata();
    void initTestData();   // fills both sides of the built-in test battle
    void leaveTestData();  // restores the player's own cards, teams and tables

    // --- The server's clock, in seconds, and the stamina that grows with it
    long getTimeStamp();
    long getTimeStampStr() { return getTimeStamp(); }
    void setServerNow(long serverTime);
    long getServerNow() { return serverNow; }  // the time of the last reply
    int getNowStaminaRev();                    // points regained since the last reply
    int getNowStaminaRevTime();                // seconds until the stamina is full
    int getNowOneStaminaRevTime();             // seconds until the next point
    void takeRegainedStamina();                // adds the regained points to the player's stamina
    // The prices of today's remaining purchases of stamina, in the order of the purchases.
    std::span<const int> staminaPricesLeft() const;
    // If midnight has passed on the server, makes the daily offers available again. Returns true once for
    // each midnight.
    bool beginNewDay();

    // --- Guides and features
    int valueOfNewBieType(const std::string& flag);
    void setValueOfNewBieType(const std::string& flag, int value);  // 0 removes the flag; others are ignored
    bool isThisFlagClose(const std::string& feature);
    bool isThisFlagNowClose(const std::string& feature);  // locked at login, not yet announced as unlocked
    bool isThisFlagNewOpen(const std::string& feature);   // unlocked since the login; true only once

    // --- Cards
    void createAllCardData();
    CardBase* getTargetIndexCardBase(const std::string& id);
    CardBase* getCardBaseById(const std::string& id);
    CardBase* getCardBaseById(const std::string& id, int* index);
    CardBase* getCardBaseByIndex(int index);
    SkillEffectData* getTargetSkillEffectData(const std::string& name);
    void initMyteamCardData();
    void tryDestoryCard();  // frees the cards in `releaseCardList`

    void resetSushiCount();
    int sushiAllCount();

    // --- Cities
    CurentCityData* getTargetIndexCurentCityData(const std::string& id);
    CurentCityData* getTargetIndexCurentCityData(int id);
    std::string getTargetNameCurentCityData(const std::string& id);
    bool IsCityConquered(const std::string& id);
    std::vector<CurentCityData*> getTargetHasConquered();
    std::vector<CurentCityData*> SortCity(std::vector<CurentCityData*> cities);
    int OpenCityCostCoin(CurentCityData* city);
    CityBuff* getCityBuff(const std::string& cityId, int level);  // the caller owns the result
    bool ISOPenCityArmyBuff();
    bool ISOPenCityEnemyBuff();

    // --- Look-ups in the tables
    RefVector<TalkDialogue> getTalkStringFromData(const std::string& cityId, int stage, bool before);
    // `which` is a `CityTalkChallenge` moment: 0 before the fight, 1 during the fight, 2 after it.
    RefVector<TalkDialogue> getTZTalkStringFromData(const std::string& city, const std::string& floor,
                                                    const std::string& room, int which);
    std::string getConquerTeachTip(const std::string& cityId, int stage);
    std::string getConquerMission(const std::string& cityId, int stage);
    std::string getConquerEneryPic(const std::string& cityId, int stage);
    std::string getCurrentConquerName(const std::string& cityId, int stage);
    int getCurrentConquerAILevel(const std::string& cityId, int stage);
    int getCurrentConquerStamina(const std::string& cityId, int stage);
    int getCurrentCityConquerNUm(const std::string& cityId);
    std::vector<int> getCurrentConquerBoxAward(const std::string& cityId);  // the stages that award a box
    std::vector<itemMap> getCurrentConquerBoxAwardList(const std::string& cityId, int stage);
    std::string getLanguageFromConfig(const std::string& key, int index, const std::string& sub);
    std::string getLanguageFromConfigRandom(const std::string& key);
    std::string getItemFromConfig(const std::string& itemId, bool desc);
    std::string getSkillTextFromConfig(const std::string& skillId);
    std::vector<ReputationShopConfig> GetReputationShopItemMap(const std::string& cityId);
    int getCurrentUserMaxExp(int level);
    int getCurrentUserMaxNum(int level, const std::string& name);

    // --- Awards and tasks
    std::vector<itemMap> GetAwardJsonToItemMap(Json award);
    void getAllTasksData(Json array);
    void getAllDailyTasksData(Json array, bool daily);  // if `daily` is false, fills `remindTaskList` instead
    itemMap getImageFromName(const itemMap& item);      // returns the picture's file name as `name`
    itemMap getItemEffectNameFromName(const itemMap& item);
    std::string getNameFromItemMap(const itemMap& item);
    std::string getEffectFromItemMap(const itemMap& item);

    RefPtr<Master> enemyMaster;                              // the player's own side is `myMaster`
    std::vector<CardBase*> allCardBase;                      // owned; the definitions of all cards
    std::map<std::string, SkillEffectData*> skillEffectMap;  // owned; the steps of animations, by id
    RefVector<CardSprite> releaseCardList;  // cards that left their armies and wait for `tryDestoryCard`
    WeakPtr<Node> battleEffectNode;
    Vec2* effectOffset = nullptr;          // the position of the battle's board; null outside a battle
    RanSeedArray* ranSeedArray = nullptr;  // owned; the colours of new gems

    // --- The server's clock
    int serverTimeOffset = 0;  // the server's time minus the device's time
    long serverNow = 0;        // the server's time in its last reply

    // --- The common table: prices, costs in stamina ("Stamina") and the levels that unlock a feature
    // ("open...Lv")
    int gachaCoin = 0, gachaDiamond = 0;
    int openArenaCoin = 0, openArenaLv = 0, openPvpLv = 0, openInvadeLv = 0, openTaskLv = 0,
        openCharactorLv = 0;
    int pvpMaxRound = 0, arenaCardFavor = 0, arenaCardLv = 0;
    int arenaFightStamina = 0, pvpStamina = 0, invadeFightStamina = 0, invadeDefenseStamina = 0;
    int maxCardLv = 0, maxUserLv = 0, cityNum = 0;
    int pvpBotWaitSeconds = 0;
    int guideMod = 0;              // 1: the first two scripted battles end as soon as one side is defeated
    int staminaRecoverGapMin = 0;  // minutes until the player regains a point
    int buyStaminaReturnStamina = 0;
    std::vector<int> buyStaminaCostDiamond;
    int openTimingboxDiamondCoe = 0, unlockLadderBoxDiamond = 0, unlockExladderboxNeedGrade = 0;
    int refreshChallengeFloorDiamond = 0, unlockChallengeFloorDiamond = 0, unlockChallengeFloorCoin = 0;
    int refreshChallengeRoomDiamond = 0, challengeAwardCnt = 0, refreshChallengeAwardCntHour = 0;
    float pvpCityjetonDropRate = 1;
    std::vector<int> openCityCostCoin, cityReputation, getTeamLv, dismissProductHeroSoul, summonCoe;
    std::vector<int> favourWins;  // the battles that a card must win for favour levels 1, 2 and 3
    std::vector<CardUpCost> cardUpCosts;
    std::vector<InvadeShopConfig> invadeShopGoods;
    std::vector<SignData> signList;

    // --- The program
    bool loginShown = false;       // the login screen has been opened before
    bool exitDialogShown = false;  // the dialog that asks whether to leave the game is open

    // --- Updates
    float updateSize = 0;  // megabytes
    std::vector<std::string> updateFiles;
    std::string downloadUrlHead, latestResourceVersion, newVersionPath;
    bool openInBrowser = true;  // the button for a new version opens the browser, not the app store

    std::string pvpUrl, chatUrl;  // the addresses of the duel server and the chat server
    static int last_update_time;  // the version of the tables

    // --- The tables, unchanged from the server. `SystemManager` has one more.
    ConfigTable cardConfig{"card"};
    ConfigTable skillConfig{"skill"};
    ConfigTable cityConfig{"city"};
    ConfigTable commonConfig{"common"};
    ConfigTable conversationConfig{"Talk json"};
    ConfigTable conquerConfig{"conquer json"};
    ConfigTable userlvConfig{"UserLv json"};
    ConfigTable challengeConfig{"ChangeMode json"};
    ConfigTable languageConfig{"language json"};
    ConfigTable cardupConfig{"cardup"};
    ConfigTable reputationshopConfig{"reputationshopJson json"};
    ConfigTable invadeshopConfig{"invadeshop"};
    ConfigTable itemConfig{"itemJson json"};
    ConfigTable aniConfig{"ani"};
    ConfigTable challationConfig{"Talk json"};
    ConfigTable signConfig{"sign"};

    // --- Results of the last lookups. The functions above also return them; these copies are for apps that
    // use the library.
    RefVector<TalkDialogue> talkDialogues;
    std::vector<itemMap> awardItems;
    std::vector<int> boxAwardStages;
    std::vector<ReputationShopConfig> reputationShopGoods;

private:
    // The data that the test battle has replaced or added, for `leaveTestData`.
    struct TestData {
        std::string cards, skills, language;  // the original tables
        int teamIndex = 0;                    // the player's selected team
        RefVector<CardSprite> lent{};         // cards added to the player's cards
        const Army* team = nullptr;           // the team added to the player's teams
    };
    std::optional<TestData> testData;

    CGameData();
    ~CGameData();

    // `caller` is the calling function, for the log.
    Json conquerStage(const std::string& cityId, int stage, const char* caller = __builtin_FUNCTION());
    RefVector<TalkDialogue> readTalk(Json rows);
    void readTasks(Json array, RefVector<TaskInfo>& list);
};
