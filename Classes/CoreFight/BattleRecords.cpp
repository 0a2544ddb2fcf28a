/*
 * Adds a city's bonus per colour to the counts of cleared gems.
 */
#include "CoreFight/BattleRecords.h"

#include <memory>

#include "Numbers.h"
#include "Parse/CGameData.h"

// Cleared gems of the capital's colours give more energy.
void FightMessage::addCityNatureBuff(const std::string& cityId, int level) {
    if (cityId.empty()) return;
    std::unique_ptr<CityBuff> bonus(CGameData::getInstance()->getCityBuff(cityId, level));
    if (!bonus) return;
    for (size_t colour = 0; colour < GemColour::energies; ++colour) {
        // Colours without cleared gems get nothing: with a bonus of 2, counts 3 and 0 become 5 and
        // 0.
        if (counts[colour] > 0) counts[colour] += bonus->natureFlag[colour];
    }
}
