#pragma once

#include <rapidjson/fwd.h>

#include <string>
#include <vector>

#include "Forward.h"
#include "NetWork/RequestKind.h"
#include "Parse/ConfigTable.h"
#include "Prelude.h"

class RequestText;

// The requests to the game server: a `send_` function for every kind of request, and a function that reads
// its reply.
//
// The table in `RequestKinds.cpp` contains the path and the reader of every kind. A reply may contain changes
// of the player's data, which are applied first. After that, the reader writes the rest to the game state and
// posts the message that the screen is waiting for. There is one source file per subject.
class RequestData {
public:
    static RequestData* getInstance();
    virtual ~RequestData() = default;

    virtual enum_Interface getcurrentIF() const { return currentIF; }
    virtual void setcurrentIF(enum_Interface kind) { currentIF = kind; }

    void PareJson(const std::string& text);  // a whole reply
    void createValueData(const rapidjson::Document& document);

    // --- Login and loading
    void send_getConfig();
    void takeLoginReply(Json json);  // `loadingDisplyLogic` processes it step by step
    void loadingDisplyLogic();
    void LoadingUpadteData(int progress, const std::string& text);
    void gotoMianOrNewBie();
    void pare_userinfo(Master* master, Json json, bool isUpdate);
    void pare_cardinfo(CardBase* card, Json json);
    void pare_guideFlag(Json json);
    void pare_getloginAware(Json json);
    void parse_chestData(Json json);
    void pare_activityInfo(Json json);
    void sortNowCard();
    void refushArmyCard();
    void send_GetNotice();
    void parse_ActivtyData(const std::string& text);

    // --- Configuration tables
    void parse_signJson(const std::string& text);
    void parse_UserLvData(const std::string& text);
    void parse_aniData(const std::string& text);
    void parse_cityData(const std::string& text);
    void parse_commonData(const std::string& text);
    void parse_cardupData(const std::string& text);
    void parse_cityWarShopData(const std::string& text);

    // --- Player, cards and teams
    void send_rename();
    void pare_rename(Json json);
    void send_getNameRam();
    void pare_getNameRamBack(Json json);
    void send_chooseRoleOk(const std::string& name, int picture);
    void pare_chooseRoleOkBack(Json json);
    void send_OneElementPointUp(const std::string& index);
    void send_UserElement(const std::vector<int>& six);
    void send_callCard(const std::string& id);
    void send_carflevelup(const std::string& id, int levels);
    void send_descompeCard(const std::string& type, const std::string& id);
    void send_checkCardNew(const std::string& cardId);
    void pare_checkCardNewBack(Json json);
    void send_newArmflag(int teamIndex, const std::string& flagId, const std::vector<std::string>& four);

    // --- Fights
    void send_fightStart(int teamIndex, const std::string& flagId);
    void pare_enemyinfo(Master* master, Json json);
    void send_fightEnd(bool win, bool quit);
    void send_CityWarFightEnd();
    void takeFightEnd(Json json);
    void parse_endFightData(Json json);

    // --- Card draws and stamina
    void send_DrawCards(const std::string& coinOrDiamond);
    void pare_GetGacha(Json json);
    void send_DrawCardsBag(const std::string& coinOrDiamond);
    void takeGachaItem(Json json);
    void send_getGachaReward(int step);
    void parse_getGachaReward(Json json);
    void send_BuyStamina(Callback callback);
    void SomeThingCallBack(Ref* sender);

    // --- Arena. Kind: "pve" or "pvp".
    void send_checkArena(const std::string& kind);
    void pare_checkArenaBack(Json json);
    void send_newArena(const std::string& kind);
    void pare_newArenaBack(Json json);
    void send_selectCard(int step, const std::string& cardId, const std::string& kind);
    void pare_selectCardBack(Json json);
    void send_cancleArena(const std::string& kind);
    void pare_cancleArenaBack(Json json);
    void send_ArenaAware(const std::string& kind);
    void pare_ArenaAwareBack(Json json);
    void send_viewArenaAware();
    void pare_viewArenaAwareBack(Json json);
    void send_ArenaFightStart(const std::vector<std::string>& four, const std::string& flagId);
    void pare_ArenaFightStartBack(Master* master, Json json);
    void send_ArenaFightEnd(bool win);
    void pare_ArenaFightEndBack(Json json);
    void send_ArenaSetArm(const std::vector<std::string>& four, const std::string& flagId,
                          const std::string& kind);
    void pare_ArenaSetArmBack(Json json);
    void send_ArenaSetPvpArm(const std::vector<std::string>& four, const std::string& flagId,
                             const std::string& kind);
    void pare_ArenaSetPvpArmBack(Json json);
    void send_ArenaGetDiscountCards();
    void pare_ArenaGetDiscountCardsBack(Json json);

    // --- Ladder
    void send_checkPvp();
    void pare_checkPvpBack(Json json);
    void send_PvpEnd(int cityJeton, bool isBot, bool win);
    void pare_PvpEndBack(Json json);
    void send_checkPvpRank();
    void pare_checkPvpRankBack(Json json);
    void send_GetPVPAIPlayer();
    void pare_GetPVPAIPlayerBack(Json json);

    // --- Cities and their shops
    void send_WillConquerCityName(const std::string& cityId);
    void send_RefreshCity(const std::string& cityId);
    void send_SetMainCity(const std::string& cityId);
    void send_getMainCityAward();
    void pare_getMainCityAwardBack(Json json);
    void send_reputation_shopping(const std::string& cityId, const std::string& key);
    void para_reputation_shoppingBack(Json json);
    void send_invade_shopping(const std::string& id);
    void pare_invade_shoppingBack(Json json);

    // --- Challenge floors
    void send_unlockCustom(const std::string& cityId, const std::string& floor,
                           const std::string& coinOrDiamond);
    void send_showChallengeAward(const std::string& cityId, const std::string& floor);
    void parse_showChallengeBox(Json json);
    void send_refreshChallengeRoom(const std::string& cityId, const std::string& floor,
                                   const std::string& room);
    void send_openChallengeBox(const std::string& cityId, const std::string& floor);
    void takeFloorAward(Json json);

    // --- City war
    void send_CityWarInfo();
    void send_SearchOppentInfo();
    void pare_CityWarInfo(Json json);
    void send_DefendLogInfo();
    void pare_DefendLogInfo(Json json);
    void send_CityWarNewTeam(const std::vector<std::string>& four, const std::string& flagId);
    void send_CityWarFightStart(int teamIndex, const std::string& flagId, int historyIndex);
    void pare_CityFightStartBack(Master* master, Json json);

    // --- Tasks
    void send_taskInfo(bool opensScreen = true);  // false: only updates the lists
    void pare_taskInfoBack(Json json);
    void send_getTaskReward(const std::string& taskId);
    void pare_getTaskRewardBack(Json json);
    void send_taskRefush(int row);
    void pare_taskRefushBack(Json json);

    // --- Shop, chests, gifts and mail
    void send_getStoreConfig();
    void pare_storeConfig(Json json);
    void send_storeShopping(const std::string& shopType, const std::string& index, const std::string& payway,
                            const std::string& orderid);
    void pare_storeShoppingCallBack(Json json);
    void send_openTimeBox(int index);
    void parse_OpenTimeBoxResult(Json json);
    void send_unlockTimeBox();
    void parse_UnLockTimeBoxResult(Json json);
    void send_startTimeBox(int index);
    void parse_StartTimeBox(Json json);
    void send_getLaunchgift();
    void pare_getLaunchgiftBack(Json json);
    void send_signDailyGetOne();
    void send_queryMailList();
    void parse_MailList(Json json);
    void send_getMail(int index);
    void parse_getMail(Json json);
    void send_readMail(int index);

    // --- A new player's guide
    void send_NewBieStep(int step);
    void gotoNextNewBiestep();
    void send_NewBieEndFlag(const std::string& flag);  // without the wait overlay
    void pare_NewBieEndFlagBack(Json json);
    void SetNewBieArmyTwo();  // the player's team in the scripted battles
    void SetNewBieArmyThree();
    void SetNewBieArmyFour();
    void SetNewBieArmyFive();
    void SetNewBieArmySix();
    void SetNewBieArmySeven();
    void SetNewBieArmyEight();

    void keepForResult();  // saves the player's level and experience before a fight, for the result screen

    Callback staminaCallback;  // called when stamina has been bought
    bool isSendLogin = false;  // the next tick of the loading screen sends the login
    bool isLoginReply = false;
    ConfigTable loginReplyText{"login reply"};  // the whole text; `loadingDisplyLogic` reads it
    int loadingStep = 0, loadingProgress = 0;   // both in percent
    std::string loadingText;
    bool isLoaded = false;   // from the end of the loading until the return to the login screen
    bool opensTasks = true;  // the next reply that contains tasks opens the task screen
    enum_Interface currentIF = RequestKind::None;

    static RequestData* m_pInstance;

private:
    // `path` replaces the path in the table of requests.
    void send(enum_Interface kind, const RequestText& text, const char* path = nullptr);

    void readCards(Master* master, Json json, bool isUpdate);
    void readTeams(Master* master, Json json, bool isUpdate);
    void readGachaReward(Json json);
    void enterScriptedBattle();
};
