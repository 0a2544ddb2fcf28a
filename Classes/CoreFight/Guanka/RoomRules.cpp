#include <algorithm>
#include <map>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Guanka/Rooms.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"

// Chooses the script of each challenge room, and implements the rooms with a simple bonus condition.

namespace {

// The bonus condition of a room: a rule for the player's team or for the number of turns.
struct Rule {
    enum Kind { BringCard, AvoidColour, OnlyColour, OnlyCamp, OnlyRace, MostTurns } kind;
    int value;  // the card, the colour, the camp (the id of a city), the race, or the number of turns
};

constexpr int humans = 0, spirits = 7;  // races

// The rules by floor ("2_1", for all its rooms) or by room ("1_2_3").
const std::map<std::string, Rule> rules{
    {"1_2_3", {Rule::MostTurns, 50}},
    {"1_3_2", {Rule::MostTurns, 40}},
    {"1_3_3", {Rule::AvoidColour, GemColour::Brown}},
    {"1_4_1", {Rule::OnlyRace, humans}},
    {"2_1", {Rule::BringCard, 1}},
    {"2_2", {Rule::AvoidColour, GemColour::Brown}},
    {"2_3", {Rule::OnlyColour, GemColour::Yellow}},
    {"2_4", {Rule::OnlyCamp, 1}},
    {"3_1", {Rule::BringCard, 7}},
    {"3_2", {Rule::AvoidColour, GemColour::Green}},
    {"3_3", {Rule::OnlyCamp, 2}},
    {"3_4_1", {Rule::MostTurns, 50}},
    {"3_4_2", {Rule::MostTurns, 70}},
    {"3_4_3", {Rule::MostTurns, 80}},
    {"3_4_4", {Rule::MostTurns, 90}},
    {"3_4_5", {Rule::MostTurns, 100}},
    {"4_1", {Rule::BringCard, 4}},
    {"4_2", {Rule::BringCard, 7}},
    {"4_3", {Rule::AvoidColour, GemColour::Red}},
    {"4_4", {Rule::OnlyCamp, 3}},
    {"5_1_1", {Rule::MostTurns, 30}},
    {"5_1_2", {Rule::MostTurns, 45}},
    {"5_1_3", {Rule::MostTurns, 60}},
    {"5_1_4", {Rule::MostTurns, 75}},
    {"5_1_5", {Rule::MostTurns, 90}},
    {"5_2", {Rule::OnlyRace, spirits}},
    {"5_3", {Rule::AvoidColour, GemColour::Brown}},
    {"5_4", {Rule::OnlyCamp, 4}},
};

bool isRoom(const std::string& id) {
    const auto upTo = [&id](char last, size_t place) { return id[place] >= '1' && id[place] <= last; };
    const bool hasForm = id.size() == 5 && id[1] == '_' && id[3] == '_';
    return hasForm && upTo('5', 0) && upTo('4', 2) && upTo('5', 4);  // 5 cities, 4 floors, 5 rooms
}

const Rule* ruleOf(const std::string& room) {
    for (const std::string& place : {room, room.substr(0, 3)}) {
        if (const auto found = rules.find(place); found != rules.end()) return &found->second;
    }
    return nullptr;
}

// Checks the team at the start of the battle, and the number of turns at its end.
class RuledRoom : public GuankaBase {
public:
    explicit RuledRoom(Rule rule) : rule(rule) {}

    void Pass_InitCheck() override {
        if (rule.kind != Rule::MostTurns) isSatisfy = suits(CGameData::getInstance()->myMaster->army);
    }
    void Pass_EndCheck() override {
        if (rule.kind == Rule::MostTurns) isSatisfy = CGameData::getInstance()->roundCount <= rule.value;
    }

private:
    bool suits(const Army* team) const {
        const auto cards = cardsOf(team);
        const auto isWanted = [this](CardSprite* card) { return suits(*card); };
        return rule.kind == Rule::BringCard ? std::any_of(cards.begin(), cards.end(), isWanted)
                                            : std::all_of(cards.begin(), cards.end(), isWanted);
    }
    bool suits(const CardSprite& card) const {
        const auto hasColour = [&] { return std::ranges::count(card.type, rule.value) > 0; };
        switch (rule.kind) {
            case Rule::BringCard: return card.id == std::to_string(rule.value) + "_card";
            case Rule::AvoidColour: return !hasColour();
            case Rule::OnlyColour: return hasColour();
            case Rule::OnlyCamp: return card.camp == rule.value;
            // Cards without a colour count as members of every race.
            case Rule::OnlyRace: return card.race == rule.value || card.type.empty();
            case Rule::MostTurns: break;  // does not depend on the team
        }
        return true;
    }

    Rule rule;
};

}  // namespace

std::unique_ptr<GuankaBase> scriptOfRoom(const std::string& id) {
    if (!isRoom(id)) return nullptr;
    if (auto story = storyOfRoom(id)) return story;
    if (const Rule* rule = ruleOf(id)) return std::make_unique<RuledRoom>(*rule);
    return std::make_unique<GuankaBase>();  // no condition, so every victory gets the bonus
}
