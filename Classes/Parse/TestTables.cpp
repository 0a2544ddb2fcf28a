// The cards, skills and texts of the built-in test battle. `TestAnimations.cpp` contains its animations.
//
// The tables are JSON texts like those from the server, so the test battle also tests the code that reads
// them.
#include "Parse/TestTables.h"

#include <array>
#include <cmath>

#include "Numbers.h"
#include "Parse/TestAnimations.h"
#include "engine/base/Format.h"

namespace {

using engine::format;
using Texts = std::vector<std::string>;

std::string quoted(const std::string& text) {
    return '"' + text + '"';
}

// Return the member of a JSON object: "name":value
std::string member(const std::string& name, const std::string& json) {
    return quoted(name) + ":" + json;
}
std::string member(const std::string& name, int value) {
    return member(name, std::to_string(value));
}

std::string objectOf(const Texts& members) {
    return "{" + joined(members) + "}";
}
std::string listOf(const Texts& values) {
    return "[" + joined(values) + "]";
}

// --- Skills

// The effects that a row of a skill can have, with their numbers in the skill table. The comments explain the
// four values in `SkillRow::codes`.
enum Effect {
    Damage = 0,       // a `DamageKind`, unused, `fixedAmount`, unused
    ClearGems = 3,    // a `GemGroup`, a `GemChoice`, unused, unused
    Heal = 8,         // all unused
    Raise = 9,        // a `CardValue`, `fixedAmount`, unused, unused
    AddStatus = 11,   // a `Status`, unused, unused, unused
    GrantBonus = 22,  // unused, unused, unused, a `CardValue`
};
constexpr int unused = -1;
constexpr std::array<int, 4> noCodes{unused, unused, unused, unused};
constexpr int fixedAmount = 0;  // the amount is the same for all targets

// A row of a skill in the skill table. An amount such as "6m" grows with the caster's magic.
struct SkillRow {
    Effect effect;
    int side = unused, choice = unused;  // the target cards: a `TargetSide` and a `CardChoice`
    std::array<int, 4> codes = noCodes;  // their meaning depends on the effect
    const char* amount = "0";
    const char* secondAmount = "0";  // for `Damage`, the number of random targets
    int kind = RowKind::Cast;
};

SkillRow damageTo(int choice, const char* amount, const char* targetCount = "0") {
    return {.effect = Damage,
            .side = TargetSide::Enemies,
            .choice = choice,
            .codes = {DamageKind::ArmourThenHp, unused, fixedAmount, unused},
            .amount = amount,
            .secondAmount = targetCount};
}

SkillRow trueDamageTo(int choice, const char* amount) {
    SkillRow row = damageTo(choice, amount);
    row.codes[0] = DamageKind::HpOnly;
    return row;
}

SkillRow forAllFriends(Effect effect, const char* amount, std::array<int, 4> codes = noCodes) {
    return {.effect = effect,
            .side = TargetSide::Friends,
            .choice = CardChoice::Everybody,
            .codes = codes,
            .amount = amount};
}

// A bonus that a card has during the whole battle.
SkillRow bonus(int value, const char* amount) {
    return {.effect = GrantBonus,
            .codes = {unused, unused, unused, value},
            .amount = amount,
            .kind = RowKind::Silent};
}

// In a description, "#" follows each amount that grows with magic.
struct TestSkill {
    const char* description;
    std::vector<SkillRow> rows;

    bool isHelpful() const { return rows.front().side == TargetSide::Friends; }
};

// The cards use these skills in turn, so a new one changes the skills of most cards.
const std::vector<TestSkill> cardSkills{
    {"Deal 6# damage to one enemy.", {damageTo(CardChoice::Picked, "6m")}},
    {"Deal 3# damage to every enemy.", {damageTo(CardChoice::Everybody, "3m")}},
    {"Deal 5# true damage to the weakest enemy.", {trueDamageTo(CardChoice::Weakest, "5m")}},
    {"Heal all your cards by 3#.", {forAllFriends(Heal, "3m")}},
    {"Deal 4# damage to two random enemies.", {damageTo(CardChoice::Random, "4m", "2")}},
    {"All your cards gain 2 attack.",
     {forAllFriends(Raise, "2", {CardValue::Attack, fixedAmount, unused, unused})}},
    {"Clear 10 random gems.",
     {{.effect = ClearGems,
       .codes = {GemGroup::AnyColour, GemChoice::Some, unused, unused},
       .amount = "10"}}},
    {"Set the last enemy on fire and deal 3# damage to it.",
     {{.effect = AddStatus,
       .side = TargetSide::Enemies,
       .choice = CardChoice::Last,
       .codes = {Status::Firing, unused, unused, unused}},
      damageTo(CardChoice::Last, "3m")}},
};

constexpr int attackBonus = 300, armourBonus = 301, hpBonus = 302;
constexpr int extraSkill = 5000;  // belongs to no card
const std::vector<std::pair<int, TestSkill>> otherSkills{
    {attackBonus, {"+2 attack.", {bonus(CardValue::Attack, "2")}}},
    {armourBonus, {"+3 armour.", {bonus(CardValue::Armour, "3")}}},
    {hpBonus, {"+3 hp.", {bonus(CardValue::Hp, "3")}}},
    {extraSkill, {"Deal 1 damage to every enemy.", {damageTo(CardChoice::Everybody, "1")}}},
};

// Returns the columns of the row, in the order of the skill table.
std::string jsonOf(const SkillRow& row) {
    const std::string targets = format("%d,%d", row.side, row.choice);
    const std::string noFilters = "-1,-1,-1,-1,-1,-1,-1,-1";  // these columns also choose the targets
    const bool wantsPick = row.choice == CardChoice::Picked;
    const std::string use = format("%d,%d", row.kind, wantsPick);
    const std::string effect = std::to_string(row.effect);
    const std::string codes = format("%d,%d,%d,%d", row.codes[0], row.codes[1], row.codes[2], row.codes[3]);
    const std::string amounts = quoted(row.amount) + "," + quoted(row.secondAmount);
    const std::string sharesTargets = "0";
    return listOf({targets, noFilters, use, effect, codes, amounts, sharesTargets});
}

std::string skillId(int number) {
    return format("%d_skill", number);
}

// Returns a member of the skill table: "1_skill":{...}
std::string memberFor(int number, const TestSkill& skill) {
    Texts rows;
    for (const SkillRow& row : skill.rows) rows.push_back(jsonOf(row));
    return member(skillId(number), objectOf({member("parms", listOf(rows)),
                                             member("description", quoted(skill.description))}));
}

// --- Cards

// The position in this list determines the weapon, colour and skill of a card, so add new cards only at the
// end.
struct TestCard {
    int number;  // the number in its id, for example "41_card"
    const char* name;
};
const TestCard cards[] = {
    {1, "Rowan Gatewarden"}, {2, "Sela Greenbow"},    {3, "Osric Lampkeeper"},   {4, "Nerine Tidecaller"},
    {5, "Iven Twinshot"},    {6, "Torr Hireling"},    {7, "Calder Nightwick"},   {8, "Rask Emberthroat"},
    {9, "Basim the Pedlar"}, {10, "Lirra Bloomhand"}, {11, "Corrin Dragnet"},    {41, "Straw Knight"},
    {42, "Straw Archer"},    {43, "Straw Mage"},      {44, "Straw Nurse"},       {45, "Straw Hunter"},
    {46, "Straw Drummer"},   {47, "Straw Juggler"},   {48, "Straw Torchbearer"}, {49, "Oak Knight"},
    {50, "Oak Archer"},      {51, "Oak Mage"},        {52, "Oak Nurse"},         {81, "Tin Knight"},
    {82, "Tin Archer"},      {83, "Tin Mage"},        {84, "Tin Nurse"},         {85, "Tin Hunter"},
    {86, "Tin Drummer"},     {87, "Tin Juggler"},     {88, "Tin Torchbearer"},   {89, "Clay Knight"},
    {90, "Clay Archer"},     {91, "Clay Mage"},       {121, "Wax Knight"},       {122, "Wax Archer"},
    {123, "Wax Mage"},       {124, "Wax Nurse"},      {125, "Wax Hunter"},       {126, "Wax Drummer"},
    {127, "Wax Juggler"},
};
constexpr int cardCount = std::size(cards);

// The voice that fits each picture. The test cards use the pictures of other cards.
const char* const voices[] = {"man",   "woman",  "man",    "woman",  "man",   "stone", "man",   "dragon",
                              "man",   "woman",  "man",    "woman",  "stone", "stone", "woman", "dragon",
                              "woman", "spirit", "spirit", "dragon", "beast", "beast", "stone", "woman",
                              "woman", "dragon", "man",    "spirit", "man",   "stone"};
constexpr int pictures = std::size(voices);

const Texts raceNames{"Human", "Elf", "Dwarf", "Orc", "Undead", "Beast", "Dragon", "Spirit"};
constexpr int qualities = 5;

// Returns one value for each level. The values rise evenly.
std::string byLevel(int first, int last) {
    constexpr int levels = 15;
    Texts values;
    for (int i = 0; i < levels; ++i) {
        values.push_back(std::to_string(std::lround(first + (last - first) * i / double(levels - 1))));
    }
    return listOf(values);
}

const TestSkill& skillOfCard(int index) {
    return cardSkills[static_cast<size_t>(index) % cardSkills.size()];
}

// Derives the properties of the card from its position in the list, so that all kinds occur.
std::string jsonOf(const TestCard& card, int index) {
    const int weapon = index % static_cast<int>(std::size(weapons)),
              colour = (index + 1) % GemColour::energies;
    const int race = index % static_cast<int>(raceNames.size()), quality = index % qualities;
    const int picture = index % pictures;
    const std::string colourName = GemColour::names[colour];
    return objectOf({
        member("id", quoted(format("%d_card", card.number))),
        member("name", quoted(card.name)),
        member("description", quoted("Stands in the practice yard.")),
        member("words_1", quoted("Begin when you like.")),
        member("words_2", quoted("Again?")),
        member("picture", quoted(std::to_string(picture + 1))),
        member("dead_sound", quoted(std::string("dead_") + voices[picture])),
        member("quality", quality),
        member("race", race),
        member("myth", 0),
        member("camp", colour),
        member("type", listOf({std::to_string(colour)})),
        member("lv", 1),
        member("favor", 0),

        member("attack_type", weapon),
        member("attack_ani", weapons[weapon].shoots ? R"(["shoot"])" : "[]"),
        member("new_attack_ani", attackAnimation(weapon, colourName)),
        member("new_skill_ani", skillAnimation(skillOfCard(index).isHelpful(), colourName)),
        member("skill", listOf({quoted(skillId(card.number)), quoted(skillId(attackBonus)),
                                quoted(skillId(armourBonus)), quoted(skillId(hpBonus))})),

        member("attack", byLevel(4 + index % 3, 10 + index % 5)),
        member("defense", byLevel(2 + index % 3, 6)),
        member("hp", byLevel(13 + index % 5, 25)),
        member("maxmp", byLevel(index % 2, 6)),  // magic
        member("f_maxmp", 5 + index % 4),        // the energy for a cast
        member("burn_defense", 0),
        member("frozen_defense", 0),
        member("poison_defense", 0),
        member("silence_defense", 0),
        member("stun_defense", 0),
        member("wrap_defense", 0),
    });
}

}  // namespace

std::string testCardTable() {
    Texts rows;
    for (int i = 0; i < cardCount; ++i) rows.push_back(jsonOf(cards[i], i));
    return "[" + joined(rows, ",\n") + "]";
}

std::string testSkillTable() {
    Texts rows;
    for (int i = 0; i < cardCount; ++i) rows.push_back(memberFor(cards[i].number, skillOfCard(i)));
    for (const auto& [number, skill] : otherSkills) rows.push_back(memberFor(number, skill));
    return "{" + joined(rows, ",\n") + "}";
}

std::string testLanguageTable() {
    Texts races, attackTypes;
    for (const std::string& name : raceNames) races.push_back(quoted(name));
    for (const Weapon& weapon : weapons) attackTypes.push_back(quoted(weapon.name));
    return objectOf({member("race_name", listOf(races)), member("attack_types", listOf(attackTypes))});
}
