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

// What the game knows at this moment. Where a member stands says how long it lives: with one login
// (`PlayerState`), with one fight (`FightState`), or as long as the program (here).
//
// Server replies write it, every screen and the battle read it, all on the main thread. The members are
// public and plain; the functions are look-ups in them. A look-up that finds nothing answers null, 0 or "".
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

    // Somebody has logged in: nothing is left of who was here before, but for the uid, a guest's only key.
    void beginPlayer();
    void leaveFight();

    void initdata();
    void initTestData();   // both sides of the built-in test battle
    void leaveTestData();  // the player has his own cards, teams and tables again, and no others

    // --- The server's clock, in seconds, and the stamina that grows with it
    long getTimeStamp();
    long getTimeStampStr() { return getTimeStamp(); }
    void setServerNow(long serverTime);
    long getServerNow() { return serverNow; }        // of the last reply
    int getNowStaminaRev();                          // points regained since the last reply
    int getNowStaminaRevTime();                      // seconds until it is full
    int getNowOneStaminaRevTime();                   // seconds until the next point
    void takeRegainedStamina();                      // the points are the player's now
    std::span<const int> staminaPricesLeft() const;  // of today's further purchases, the next one first
    // Midnight at the server has passed: what is there once a day is there again. True once for each.
    bool beginNewDay();

    // --- Guides and features
    int valueOfNewBieType(const std::string& flag);
    void setValueOfNewBieType(const std::string& flag, int value);  // 0 removes it, others do nothing
    bool isThisFlagClose(const std::string& feature);
    bool isThisFlagNowClose(const std::string& feature);  // at login
    bool isThisFlagNewOpen(const std::string& feature);   // opened since login; true once

    // --- Cards
    void createAllCardData();
    CardBase* getTargetIndexCardBase(const std::string& id);
    CardBase* getCardBaseById(const std::string& id);
    CardBase* getCardBaseById(const std::string& id, int* index);
    CardBase* getCardBaseByIndex(int index);
    SkillEffectData* getTargetSkillEffectData(const std::string& name);
    void initMyteamCardData();
    void tryDestoryCard();  // frees the cards that armies have given up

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
    CityBuff* getCityBuff(const std::string& cityId, int level);  // the caller's
    bool ISOPenCityArmyBuff();
    bool ISOPenCityEnemyBuff();

    // --- Look-ups in the tables
    RefVector<TalkDialogue> getTalkStringFromData(const std::string& cityId, int stage, bool before);
    RefVector<TalkDialogue> getTZTalkStringFromData(const std::string& city, const std::string& floor,
                                                    const std::string& room,
                                                    int which);  // 0 before, 1 in, else after the fight
    std::string getConquerTeachTip(const std::string& cityId, int stage);
    std::string getConquerMission(const std::string& cityId, int stage);
    std::string getConquerEneryPic(const std::string& cityId, int stage);
    std::string getCurrentConquerName(const std::string& cityId, int stage);
    int getCurrentConquerAILevel(const std::string& cityId, int stage);
    int getCurrentConquerStamina(const std::string& cityId, int stage);
    int getCurrentCityConquerNUm(const std::string& cityId);
    std::vector<int> getCurrentConquerBoxAward(const std::string& cityId);  // stages with a box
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
    void getAllDailyTasksData(Json array, bool daily);  // false fills remindTaskList
    itemMap getImageFromName(const itemMap& item);      // the picture's name is in .name
    itemMap getItemEffectNameFromName(const itemMap& item);
    std::string getNameFromItemMap(const itemMap& item);
    std::string getEffectFromItemMap(const itemMap& item);

    // The player's is `myMaster`.
    RefPtr<Master> enemyMaster;
    std::vector<CardBase*> allCardBase;
    std::map<std::string, SkillEffectData*> skillEffectMap;
    RefVector<CardSprite> releaseCardList;  // given up by their armies, gone with tryDestoryCard
    WeakPtr<Node> battleEffectNode;
    Vec2* effectOffset = nullptr;  // where the battle's board stands
    RanSeedArray* ranSeedArray = nullptr;

    // --- The server's clock
    int serverTimeOffset = 0;
    long serverNow = 0;

    // --- The common table
    int gachaCoin = 0, gachaDiamond = 0;
    int openArenaCoin = 0, openArenaLv = 0, openPvpLv = 0, openInvadeLv = 0, openTaskLv = 0,
        openCharactorLv = 0;
    int pvpMaxRound = 0, arenaCardFavor = 0, arenaCardLv = 0;
    int arenaFightStamina = 0, pvpStamina = 0, invadeFightStamina = 0, invadeDefenseStamina = 0;
    int maxCardLv = 0, maxUserLv = 0, cityNum = 0;
    int pvpBotWaitSeconds = 0;
    int guideMod = 0;
    int staminaRecoverGapMin = 0;
    int buyStaminaReturnStamina = 0;
    std::vector<int> buyStaminaCostDiamond;
    int openTimingboxDiamondCoe = 0, unlockLadderBoxDiamond = 0, unlockExladderboxNeedGrade = 0;
    int refreshChallengeFloorDiamond = 0, unlockChallengeFloorDiamond = 0, unlockChallengeFloorCoin = 0;
    int refreshChallengeRoomDiamond = 0, challengeAwardCnt = 0, refreshChallengeAwardCntHour = 0;
    float pvpCityjetonDropRate = 1;
    std::vector<int> openCityCostCoin, cityReputation, getTeamLv, dismissProductHeroSoul, summonCoe;
    std::vector<int> favourWins;  // won battles that open a hero's favour 1, 2 and 3
    std::vector<CardUpCost> cardUpCosts;
    std::vector<InvadeShopConfig> invadeShopGoods;
    std::vector<SignData> signList;

    // --- The program
    bool loginShown = false;
    bool exitDialogShown = false;

    // --- Updates
    float updateSize = 0;
    std::vector<std::string> updateFiles;
    std::string downloadUrlHead, latestResourceVersion, newVersionPath;
    bool openInBrowser = true;

    std::string pvpUrl, chatUrl;
    static int last_update_time;  // version of the tables

    // --- The tables as the server sent them. The seventeenth is SystemManager's.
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

    // --- What the last look-up found
    RefVector<TalkDialogue> talkDialogues;
    std::vector<itemMap> awardItems;
    std::vector<int> boxAwardStages;
    std::vector<ReputationShopConfig> reputationShopGoods;

private:
    // What the test battle has put aside, or added.
    struct TestData {
        std::string cards, skills, language;  // the tables
        int teamIndex = 0;                    // the player's own
        RefVector<CardSprite> lent{};         // among his cards
        const Army* team = nullptr;           // among his teams
    };
    std::optional<TestData> testData;

    CGameData();
    ~CGameData();

    Json conquerStage(const std::string& cityId, int stage, const char* asking = __builtin_FUNCTION());
    RefVector<TalkDialogue> readTalk(Json rows);
    void readTasks(Json array, RefVector<TaskInfo>& list);
};
