#pragma once

#include <memory>
#include <string>
#include <vector>

#include "CoreFight/Cards/BeBuffData.h"
#include "CoreFight/Cards/CardBase.h"

// The values of a card in battle: its energy, what it is allowed to do, and its attack, armour, magic and hit
// points without bonuses. A new object has no name and a random colour. `setCardBase` turns it into a
// specific card, and `initDatafromLv` sets its values for its level.
class CardData : public CardBase {
public:
    CardData();
    explicit CardData(CardBase* record);  // the definition with this id, at the player's level
    ~CardData() override;

    virtual void initData();
    virtual void initDatafromLv(bool withCityBonus);
    void addHurtNum(int amount);

    void createBBD();  // grants the bonuses of the card's own skills; `favor` limits how many skills count
    // Adds the bonuses of an army flag, if the card belongs to the flag's city. The level of the flag is the
    // player's reputation level in this city if `fromCity` is true, and otherwise `level`.
    void createArmBBD(const std::string& flagId, bool fromCity, int level);

    std::vector<int> hurtNumArray;  // damage numbers that are not shown yet
    int mp = 0;                     // energy
    bool isCanAttack = true, isCanSkill = true, isCanAddMp = true, isNotStun = true;
    bool isWrap = false;          // bound by vines
    bool isDivineShield = false;  // absorbs the next hit
    bool isSignHero = false;      // taunts: attracts the enemy's attacks
    bool isLive = true;
    int initAttack = 7;  // attack of its level
    int currentAttack = 7, currentArror = 5, currentMagic = 0, currentHp = 10;
    int maxHp = 0;
    int maxArror = 0;  // only room scripts use it
    std::unique_ptr<Message_BeBuffData> beBuffData;

    // --- For apps that use the game as a library
    virtual void initCurrentStrong();  // sets `currentStrong` to armour plus hit points
    int currentStrong = 0;             // reduced by 1 for each hit of the last `RandomWithRepeats` row
    std::unique_ptr<Message_Data> lastHurtData;

private:
    void addCityBonus();
    void runBonusSkill(SkillData* skill);
};
