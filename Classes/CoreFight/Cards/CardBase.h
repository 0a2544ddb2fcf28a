#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// A card as the card table describes it, with the values of the player's copy: level, favour, number of
// copies and experience. The game state has one definition of each card, and every card in play copies it.
class CardBase {
public:
    CardBase();
    CardBase(const CardBase&);  // shares the skills
    virtual ~CardBase();

    virtual bool ISHaveType(int colour);
    virtual void setCardBase(const CardBase* definition);  // copies all but `smpicture_vector`
    virtual CardBase* clone() const;                       // the caller owns the copy
    virtual void createSkillDataArray();
    virtual void setmyselfData(CardBase* record);  // copies only the player's values, like `lv`
    void InitTestSkillEffectData() {}

    std::string id;
    int lv = 0, favor = 0, num = 0, exp = 0;
    int attack_type = 0;
    std::vector<std::string> attack_ani;
    bool is_new = false;
    std::string dead_sound, join_voice;
    std::string lvup_consume_id = "1";
    std::string change_id;  // the card that this one turns into

    // The animations of its skill and its attack: their length, their steps and when each step starts, in
    // seconds
    float skillAniTime = 5, attackAniTime = 5;
    std::vector<SkillEffectData*> skillEffectArray, attackEffectArray;  // owned by the game state
    std::vector<float> skillEffectTimes, attackEffectTimes;

    std::string name;
    int quality = -2;
    int myth = 0, camp = 0, race = -1;
    std::vector<int> type;  // colours of the gems that charge it
    int f_maxmp = 0;        // energy that its skill costs
    std::string picture;
    std::vector<int> attack, defense, hp, maxmp;  // by level; `maxmp` is magic, not energy
    std::vector<std::string> skill;
    RefVector<SkillData> skillDataArray;
    Vec2 smpicture_vector;
    int poison_defense = 0, burn_defense = 0, frozen_defense = 0, silence_defense = 0, wrap_defense = 0,
        stun_defense = 0;
    std::string words_1, words_2, description;

protected:
    CardBase& operator=(const CardBase&);
};
