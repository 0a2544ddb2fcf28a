#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "Numbers.h"
#include "Prelude.h"

class Json;

// Small records that are filled from server replies and tables and shown on the screens. Their initial values
// mean "not sent".

// --- Awards, players, talk

// One entry of an award list. `name` is the id of a card or item, or the name of a currency. `kind` is "card"
// or "item", or repeats the name of the currency; some lists leave it empty.
struct itemMap {
    std::string name;
    int count = 0;
    std::string kind;

    bool operator==(const itemMap&) const = default;
};

// The flag of a tutorial. The server only sends the flags of unfinished tutorials, so a missing flag counts
// as 0, "finished".
struct newBieMap {
    std::string name;
    int value = 0;
};

struct AllItems {
    int gachaCoinItem = 0, gachaDiamondItem = 0, arenaTicketItem = 0, challengeRefreshItem = 0,
        elementRefreshItem = 0;
};

struct ChatContent {
    std::string uid, name;
    int lv = 0, picture = 0;
    std::string words;
    int time = 0;
};

struct LoginAward {
    std::string type, title, content1, content2;
    std::vector<itemMap> award;
};

struct GachaReward {
    bool hasGot = false;
    std::vector<itemMap> award;
    int value = 0, nowValue = 0;
};

struct ServerAward {
    int day = 1;
    std::vector<itemMap> award;
    itemMap extAward;
};

struct NewServerGift {
    bool hasGot = false;
    int remainDays = 0, giftIndex = 1;
    std::vector<ServerAward> days;
};

// The prices of a card's level-ups, one entry per level, for the cards of one quality.
struct CardUpCost {
    std::vector<int> heroSoul, cardNum;
};

struct RankInfo {
    int lv = 0, star = 0, grade = 0;
    std::string name;
    int rank = 0;  // position in the list + 1
};

// One line of a dialogue. The player's hero speaks the lines with side "0".
struct TalkDialogue : Ref {
    std::string side, cardId, text;
};

struct TaskInfo : Ref {
    std::string icon;
    bool canRefresh = false;
    std::string title, desc, taskId;
    int showType = 0, current = 0, total = 0;
    bool completed = false;
    std::vector<itemMap> award;
};

// --- Notices, shops, chests, sign-in, mail

struct NoticeType {
    std::string pageName, title, picture, heading, content;
};

struct ReputationShopConfig {
    int price = 0;
    std::string key;
    std::vector<itemMap> award;
    int needPrestigeLevel = 0;  // not used by the current tables
};

struct InvadeShopConfig {
    int costInvadeJeton = 0;
    std::string id;
    std::vector<itemMap> award;
};

struct RechargeGoods {
    int firstChargeDiamond = 0, costCNY = 0;
    std::string icon, shopId, goodsId;
    std::vector<itemMap> award, firstChargeAward;
};

// `nowDailyLimitCnt` and `nowForeverLimitCnt` are the numbers of REMAINING purchases. If the reply does not
// contain them, the player can still buy up to the full limits.
struct SuperValuePackage {
    int costDiamond = 0, foreverLimitCnt = 0, dailyLimitCnt = 0, nowDailyLimitCnt = 0, nowForeverLimitCnt = 0;
    double discountRate = 0;
    std::string desc, startSaleTime, endSaleTime, name, icon, goodsId;
    std::vector<itemMap> award;
};

struct CardPackage : SuperValuePackage {
    std::string iconAni;
};

struct ChestData {
    int canGetTime = 0;
    std::vector<itemMap> award;
    std::string awardName;
    int status = -1;   // a `ChestStatus`; -1 if unknown
    int isTimed = -1;  // 0 for the first chest, 1 for the others
    int waitTime = 0;
    std::string quality;
};

struct SignData {
    std::string day = "0";
    std::vector<itemMap> award;
};

struct UserSignValue {
    long refreshTime = 0;
    bool canSignToday = false;
    int nowSignDay = 0;
};

struct MailData {
    std::vector<itemMap> award;
    std::string title, content, createTime;
    int expiredTime = 0;
    std::string type, sender;
    bool hasRead = false;
};

// --- Cities, their challenge rooms and wars

struct DefendHistory {
    int index = -1, status = -1, lv = 0, cup = 0, time = 0, loseCoin = 0, winInvadeJeton = 0;
    std::string name, capitalCity;
    bool isAnswered = false;  // the player cannot make a counter-attack
    int shieldTime = 0;       // when the protection of the attacker's own city ends
};

// The bonuses that a city gives to the cards under its flag. The last two members have one entry per gem
// colour: the bonus for the city's level, and the number of extra gems when gems of this colour are cleared.
struct CityBuff {
    int attack = 0, defense = 0, hp = 0, maxmp = 0;
    std::array<int, 6> natureValue{}, natureFlag{};
};

struct TypeNUM {
    int num = 0;
    std::string type;
};

struct ChallengeAward {
    int reputation = 0, exp = 0, coin = 0, diamond = 0, heroSoul = 0;
    std::vector<TypeNUM> cards, items;
};

// The definition of a challenge room.
struct ChallengeAttribute {
    int stamina = 0, enemyNature = 0, enemyFavor = 0;
    std::string roomName, customName, cityId, customId;
    std::vector<std::string> extTermDesc;
    ChallengeAward award, extAward;
    std::vector<TypeNUM> enemy;
    std::vector<std::string> params;

    ChallengeAward getChallengeAwardByJson(Json json);
};

// A challenge floor with its five rooms. The server's name for a floor is "custom".
struct ChallengeCustom {
    std::string id, name, picture;
    std::map<std::string, ChallengeAttribute> rooms;
};

// The player's progress in a challenge room.
struct ChallengeRoom {
    int status = ChallengeStatus::Unknown, score = -1;
};

// The player's progress on a challenge floor.
struct ChallengeUserData {
    std::string id;
    int status = ChallengeStatus::Locked;
    std::map<std::string, ChallengeRoom> rooms;
    int remainAwardCnt = -1, freshAwardCntTime = -1;

    void buildSelfByJson(Json floor, const std::string& floorKey);
};

// The last challenge room that the player fought in a city.
struct effectNum {
    bool finished = false;
    std::string customId;
    int roomIndex = -1;
};

struct FightValue {
    int value = 0;
    std::string kind;
};

struct NatureValue {
    int value = 0;
    std::vector<int> natures;
};

// The definition of a city.
struct CityAttribute : Ref {
    int needUserLevel = 0;
    std::vector<int> types;
    std::vector<std::string> allies, teamSkills, buildings;
    std::string name, cityId, teamName;
    std::vector<int> sceneEffects;
    std::vector<std::string> cityMessages;
    std::array<FightValue, 5> fightValues;
    std::array<NatureValue, 5> natureValues;
};

// A city and the player's progress in it.
struct CurentCityData : CityAttribute {
    bool boxStageWon = false;
    int status = CityStatus::Unknown;
    int level = 0, reputation = 0, reputationLevel = 0, jeton = 0, curConquer = 0;
    std::map<std::string, ChallengeUserData> challenges;
    effectNum lastChallenge;
};

struct Opponent {
    int level = 0, loseCup = 0, winCup = 0, winJeton = 0, winReputation = 0, expireTime = 0;
    std::string capitalCity, name;
};

// The state of the city war in the server's last reply.
struct CityWarAttribute {
    bool hasNewHistory = false;
    int cup = 0, cupRank = 0, shieldTime = 0, refreshCoin = 0, invadeJeton = 0, awardTime = 0;
    std::string watchTeamIndex;
    std::vector<std::string> watchTeam;
    Opponent opponent;
    std::vector<DefendHistory> defenceLog;
    bool fightWon = false;
    int historyIndex = -1;
    int warMode = WarMode::Attack;
};
