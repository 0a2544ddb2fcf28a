// The tables in the city hall: bonuses by city level, and ranks and team skills by reputation.
#include "UI/CityConstruction/CityHallTables.h"

#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr Color3B reachedColour{228, 150, 0}, lockedColour{91, 94, 108};

// The bonus that a city gains with a level. At most one of the two is set.
struct LevelBonus {
    const FightValue* forCards = nullptr;      // raises the attack, the health or another value of every card
    const NatureValue* forElements = nullptr;  // raises the power of some elements
};

// Returns the bonus of a level from 1 to 10: even levels strengthen all cards, odd ones some elements, and
// the first level brings nothing. `CGameData::getCityBuff` applies these bonuses in battle.
LevelBonus bonusOfLevel(const CityAttribute& city, int level) {
    if (level < 2) return {};
    const auto pair = static_cast<size_t>(level / 2 - 1);  // levels 2 and 3 are the first pair
    if (level % 2 == 0) return {.forCards = &city.fightValues.at(pair)};
    return {.forElements = &city.natureValues.at(pair)};
}

void showBonus(Node* place, const std::string& picture, const std::string& words, int value) {
    Node* bonus = addLayout(place, "City_Level_Right1.csb");
    setPicture(bonus, "Image_HJ", picture);
    setText(bonus, "Text_JGL2", words);
    setText(bonus, "Text_JGL0", format("+%d", value));
}

// The bonus is for all elements, for two or for one.
void addElementBonus(Node* column, const NatureValue& bonus) {
    const auto show = [&](const char* place, int stone) {
        const std::string words = textOf("key88");  // "Element power"
        showBonus(find(column, place), format("stone_%d.png", stone), words, bonus.value);
    };
    constexpr int stoneForAll = 8;
    const bool isForAll = bonus.natures.size() == GemColour::energies;
    show("FileNode_2", isForAll ? stoneForAll : bonus.natures[0]);
    if (bonus.natures.size() == 2) show("FileNode_3", bonus.natures[1]);
}

void addBonus(Node* column, const CurentCityData& city, int level) {
    const auto [forCards, forElements] = bonusOfLevel(city, level);
    if (forCards && !forCards->kind.empty()) {
        auto* game = CGameData::getInstance();
        // `CGameData` finds the name and picture of a bonus as if it were an item.
        const itemMap item{.name = forCards->kind, .count = forCards->value, .kind = forCards->kind};
        showBonus(find(column, "FileNode_1"), game->getImageFromName(item).name,
                  game->getNameFromItemMap(item), forCards->value);
    }
    if (forElements && !forElements->natures.empty()) addElementBonus(column, *forElements);
}

}  // namespace

Node* createLevelColumn(const CurentCityData& city, int level) {
    Node* column = Layouts::load("City_Level_Right.csb");
    const bool isReached = level <= city.level, isCurrent = level == city.level;
    setText(column, "Text_Lv", format("Lv.%d", level));
    // The first level shows the city's total bonus, the others what they add. Our layout hides this text, but
    // apps that use the game as a library can show it.
    setText(column, "Text_JGL0", format("%d%%", level == 1 ? city.level + 5 : 1));
    setShown(column, "Image_JLBG1", isCurrent);  // highlights the column
    // The frame and the marks of a level that the city has reached
    for (const char* part : {"Image_HBKG", "Image_JSBK0", "Image_JSBK1"}) setShown(column, part, isReached);
    if (isCurrent) setPicture(column, "Image_HBKG", "stretch_02.png");
    addBonus(column, city, level);
    return column;
}

Node* createRankColumn(const CurentCityData& city, int rank) {
    Node* column = Layouts::load("City_Prestige_Up.csb");
    column->setPosition(0, 220);
    setText(column, "Text_JGL2",
            CGameData::getInstance()->getLanguageFromConfig("reputation_name", rank, ""));
    setText(column, "Text_JGL0", format("Lv.%d", rank + 1));
    setPicture(column, "Image_JQ", flagOf(city));
    for (const char* unused : {"Text_DB", "Image_DB"}) hide(column, unused);
    for (const char* part : {"Image_HBKG", "Image_JLBG1"})
        setShown(column, part, rank == city.reputationLevel);
    return column;
}

void showTeamSkills(Node* parent, const CurentCityData& city) {
    Node* skills = addLayout(parent, "City_Prestige_Right.csb");
    setPicture(skills, "Image_JQ", flagOf(city));
    for (int rank = 0; rank < reputationRanks; ++rank) {
        const auto index = static_cast<size_t>(rank);
        if (index < city.teamSkills.size()) {
            const auto words = CGameData::getInstance()->getSkillTextFromConfig(city.teamSkills[index]);
            setText(skills, format("Text_SWLVNR%d", rank), words);
        }
        const bool isReached = rank <= city.reputationLevel;
        setShown(skills, format("Image_SW%d", rank), isReached);
        for (const char* text : {"Text_SWLV%d", "Text_SWLV_%d", "Text_SWLVNR%d"}) {
            if (Node* words = find(skills, format(text, rank)))
                words->setColor(isReached ? reachedColour : lockedColour);
        }
    }
}

std::string flagOf(const CurentCityData& city) {
    return format("tuteng_%s_qi.png", city.cityId);
}
