/*
 * Turns a card into a copy of its definition, builds its skills from their keys, and lets a record
 * of the player's copy fill in level, favour and the like.
 */
#include "CoreFight/Cards/CardBase.h"

#include <algorithm>

#include "CoreFight/Skills/SkillData.h"
#include "Tools/ParseData.h"

CardBase::CardBase() = default;
CardBase::CardBase(const CardBase&) = default;
CardBase::~CardBase() = default;
CardBase& CardBase::operator=(const CardBase&) = default;

bool CardBase::ISHaveType(int colour) {
    return std::find(type.begin(), type.end(), colour) != type.end();
}

void CardBase::setCardBase(const CardBase* definition) {
    Vec2 pictureOffset = smpicture_vector;
    *this = *definition;
    smpicture_vector = pictureOffset;

    // The assignment has copied the definition's skills, and `createSkillDataArray` only appends,
    // so without this each skill would be there twice.
    skillDataArray.clear();
    createSkillDataArray();
    InitTestSkillEffectData();
}

CardBase* CardBase::clone() const {
    return new CardBase(*this);
}

void CardBase::createSkillDataArray() {
    for (const std::string& key : skill) {
        SkillData* data = ParseData::getInstance()->getSkillData(key);
        // Unknown keys are skipped, so positions in `skillDataArray` can differ from those in
        // `skill`.
        if (!data) continue;
        skillDataArray.pushBack(data);
        data->release();
    }
}

void CardBase::setmyselfData(CardBase* record) {
    lv = record->lv;
    favor = record->favor;
    num = record->num;
    exp = record->exp;
    is_new = record->is_new;
}
