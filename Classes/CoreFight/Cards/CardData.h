#pragma once

#include <memory>
#include <string>
#include <vector>

#include "CoreFight/Cards/BeBuffData.h"
#include "CoreFight/Cards/CardBase.h"

// A card's values in battle: energy, what a status keeps it from, and attack, armour, magic and hit points
// without their bonuses. It starts as a nameless card of a random colour; `setCardBase` makes it somebody,
// `initDatafromLv` gives it the values of its level.
class CardData : public CardBase {
public:
    CardData();
    explicit CardData(CardBase* record);  // of the player: the definition of its id with his level
    ~CardData() override;

    virtual void initData();
    virtual void initDatafromLv(bool withCityBonus);
    virtual void initCurrentStrong();
    void addHurtNum(int amount);

    void createBBD();  // runs the skills that grant bonuses while an army is built
    // The bonuses of an army flag. Its level is the player's own for his city, else `level`.
    void createArmBBD(const std::string& flagId, bool fromCity, int level);

    std::vector<int> hurtNumArray;  // damage that is still to be shown
    int mp = 0;                     // energy
    bool isCanAttack = true, isCanSkill = true, isCanAddMp = true, isNotStun = true;
    bool isWrap = false, isDivineShield = false, isSignHero = false;
    bool isLive = true;
    std::unique_ptr<Message_Data> lastHurtData;
    int currentStrong = 0;  // armour and hit points, while targets are chosen
    int initAttack = 7;     // as the level gives it
    int currentAttack = 7, currentArror = 5, currentMagic = 0, currentHp = 10;
    int maxHp = 0;
    int maxArror = 0;  // only room scripts use it
    std::unique_ptr<Message_BeBuffData> beBuffData;

private:
    void runBonusSkill(SkillData* skill);
};
