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

// --- Skills

// A skill consists of rows, each with one effect.
enum { Damage = 0, ClearGems = 3, Heal = 8, Raise = 9, AddStatus = 11, GrantBonus = 22 };
constexpr int unused = -1;
constexpr int fixedAmount = 0;  // the amount is the same for all targets

// A row of a skill in the skill table. An amount such as "6m" grows with the caster's magic.
struct SkillRow {
    int logic;
    int side = unused, choice = unused;  // the target cards: a `TargetSide` and a `CardChoice`
    std::array<int, 4> codes{unused, unused, unused, unused};  // their meaning depends on `logic`
    const char* amount = "0";
    const char* secondAmount = "0";  // for `Damage`, the number of random targets
    int kind = RowKind::Cast;
};

SkillRow damageTo(int choice, const char* amount, const char* targetCount = "0") {
    return {.logic = Damage,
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

SkillRow forAllFriends(int logic, std::array<int, 4> codes, const char* amount) {
    return {.logic = logic,
            .side = TargetSide::Friends,
            .choice = CardChoice::Everybody,
            .codes = codes,
            .amount = amount};
}

// A bonus that a card has during the whole battle.
SkillRow bonus(int value, const char* amount) {
    return {.logic = GrantBonus,
            .codes = {unused, unused, unused, value},
            .amount = amount,
            .kind = RowKind::Silent};
}

// In a description, "#" follows each amount that grows with magic.
struct TestSkill {
    const char* description;
    std::vector<SkillRow> rows;
    bool isHelpful = false;  // determines which animation is played
};

const std::vector<TestSkill> cardSkills{
    {"Deal 6# damage to one enemy.", {damageTo(CardChoice::Picked, "6m")}},
    {"Deal 3# damage to every enemy.", {damageTo(CardChoice::Everybody, "3m")}},
    {"Deal 5# true damage to the weakest enemy.", {trueDamageTo(CardChoice::Weakest, "5m")}},
    {"Heal all your cards by 3#.", {forAllFriends(Heal, {unused, unused, unused, unused}, "3m")}, true},
    {"Deal 4# damage to two random enemies.", {damageTo(CardChoice::Random, "4m", "2")}},
    {"All your cards gain 2 attack.",
     {forAllFriends(Raise, {CardValue::Attack, fixedAmount, unused, unused}, "2")},
     true},
    {"Clear 10 random gems.",
     {{.logic = ClearGems, .codes = {GemGroup::AnyColour, GemChoice::Some, unused, unused}, .amount = "10"}}},
    {"Set the last enemy on fire and deal 3# damage to it.",
     {{.logic = AddStatus,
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

// `ParseData` reads these columns: ten that choose the targets, then the kind, the pick, the logic, four
// codes and two amounts, and finally whether all rows share their targets.
std::string jsonOf(const SkillRow& row) {
    const bool wantsPick = row.choice == CardChoice::Picked;
    constexpr const char* noFilters = "-1,-1,-1,-1,-1,-1,-1,-1";
    return format(R"([%d,%d,%s,%d,%d,%d,%d,%d,%d,%d,"%s","%s",0])", row.side, row.choice, noFilters, row.kind,
                  wantsPick, row.logic, row.codes[0], row.codes[1], row.codes[2], row.codes[3], row.amount,
                  row.secondAmount);
}

// Returns a member of the skill table: "1_skill":{...}
std::string memberFor(int number, const TestSkill& skill) {
    Texts rows;
    for (const SkillRow& row : skill.rows) rows.push_back(jsonOf(row));
    return format(R"("%d_skill":{"parms":[%s],"description":"%s"})", number, joined(rows), skill.description);
}

// --- Cards

// The position in this list determines the weapon, colour and skill of a card, so add new cards only at the
// end.
struct TestCard {
    int number;  // of its id, for example "41_card"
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

// Returns one value for each level. The values rise evenly.
std::string byLevel(int first, int last) {
    constexpr int levels = 15;
    Texts values;
    for (int i = 0; i < levels; ++i) {
        values.push_back(std::to_string(std::lround(first + (last - first) * i / double(levels - 1))));
    }
    return "[" + joined(values) + "]";
}

const TestSkill& skillOfCard(int index) {
    return cardSkills[static_cast<size_t>(index) % cardSkills.size()];
}

// Derives the properties of the card from its position in the list, so that all kinds occur.
std::string jsonOf(const TestCard& card, int index) {
    const int weapon = index % static_cast<int>(std::size(weapons)),
              colour = (index + 1) % GemColour::energies;
    const int race = index % 8, quality = index % 5, picture = index % pictures;
    const std::string colourName = GemColour::names[colour];
    return "{" +
           joined({
               format(R"("id":"%d_card","name":"%s")", card.number, card.name),
               R"("description":"Stands in the practice yard.")",
               R"("words_1":"Begin when you like.","words_2":"Again?")",
               format(R"("picture":"%d","dead_sound":"dead_%s")", picture + 1, voices[picture]),
               format(R"("quality":%d,"race":%d,"myth":0)", quality, race),
               format(R"("camp":%d,"type":[%d])", colour, colour),
               R"("lv":1,"favor":0)",

               format(R"("attack_type":%d,"attack_ani":[%s])", weapon,
                      weapons[weapon].shoots ? R"("shoot")" : ""),
               R"("new_attack_ani":)" + attackAnimation(weapon, colourName),
               R"("new_skill_ani":)" + skillAnimation(skillOfCard(index).isHelpful, colourName),
               format(R"("skill":["%d_skill","%d_skill","%d_skill","%d_skill"])", card.number, attackBonus,
                      armourBonus, hpBonus),

               R"("attack":)" + byLevel(4 + index % 3, 10 + index % 5),
               R"("defense":)" + byLevel(2 + index % 3, 6),
               R"("hp":)" + byLevel(13 + index % 5, 25),
               R"("maxmp":)" + byLevel(index % 2, 6),     // magic
               format(R"("f_maxmp":%d)", 5 + index % 4),  // the energy for a cast
               R"("burn_defense":0,"frozen_defense":0,"poison_defense":0)",
               R"("silence_defense":0,"stun_defense":0,"wrap_defense":0)",
           }) +
           "}";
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
    Texts weaponNames;
    for (const Weapon& weapon : weapons) weaponNames.push_back(format(R"("%s")", weapon.name));
    return R"({"race_name":["Human","Elf","Dwarf","Orc","Undead","Beast","Dragon","Spirit"],)"
           R"("attack_types":[)" +
           joined(weaponNames) + "]}";
}
