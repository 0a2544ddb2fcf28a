#include "Parse/TestTables.h"

#include <array>
#include <cmath>

#include "Numbers.h"
#include "engine/base/Format.h"

// The tables are JSON texts like those from the server, so the test battle also tests the code that reads
// them.

namespace {

using engine::format;
using Texts = std::vector<std::string>;

std::string joined(const Texts& parts, const char* separator = ",") {
    std::string all;
    for (const std::string& part : parts) all += (all.empty() ? "" : separator) + part;
    return all;
}

// --- Skills

enum { Damage = 0, ClearGems = 3, Heal = 8, Raise = 9, AddStatus = 11, GrantBonus = 22 };  // as in `Logic`
constexpr int unused = -1;

// A row of a skill. An amount such as "6m" grows with the caster's magic.
struct SkillRow {
    int logic;
    int side = unused, choice = unused;  // the target cards: a `TargetSide` and a `CardChoice`
    std::array<int, 4> codes{unused, unused, unused, unused};  // their meaning depends on the logic
    const char* amount = "0";
    const char* secondAmount = "0";
    int kind = RowKind::Cast;
};

SkillRow damageTo(int choice, const char* amount, const char* targetCount = "0") {
    constexpr int fixedAmount = 0;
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
    bool isHelpful = false;  // decides on the animation
};

const std::vector<TestSkill> cardSkills{
    {"Deal 6# damage to one enemy.", {damageTo(CardChoice::Picked, "6m")}},
    {"Deal 3# damage to every enemy.", {damageTo(CardChoice::Everybody, "3m")}},
    {"Deal 5# true damage to the weakest enemy.", {trueDamageTo(CardChoice::Weakest, "5m")}},
    {"Heal all your cards by 3#.", {forAllFriends(Heal, {unused, unused, unused, unused}, "3m")}, true},
    {"Deal 4# damage to two random enemies.", {damageTo(CardChoice::Random, "4m", "2")}},
    {"All your cards gain 2 attack.",
     {forAllFriends(Raise, {CardValue::Attack, 0, unused, unused}, "2")},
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

constexpr int attackBonus = 300, armourBonus = 301, hpBonus = 302, followingSkill = 5000;
const std::vector<std::pair<int, TestSkill>> otherSkills{
    {attackBonus, {"+2 attack.", {bonus(CardValue::Attack, "2")}}},
    {armourBonus, {"+3 armour.", {bonus(CardValue::Armour, "3")}}},
    {hpBonus, {"+3 hp.", {bonus(CardValue::Hp, "3")}}},
    {followingSkill, {"Deal 1 damage to every enemy.", {damageTo(CardChoice::Everybody, "1")}}},
};

std::string jsonOf(const SkillRow& row) {
    const bool wantsPick = row.choice == CardChoice::Picked;
    constexpr const char* noFilters = "-1,-1,-1,-1,-1,-1,-1,-1";
    return format(R"([%d,%d,%s,%d,%d,%d,%d,%d,%d,%d,"%s","%s",0])", row.side, row.choice, noFilters, row.kind,
                  wantsPick, row.logic, row.codes[0], row.codes[1], row.codes[2], row.codes[3], row.amount,
                  row.secondAmount);
}

std::string jsonOf(int number, const TestSkill& skill) {
    Texts rows;
    for (const SkillRow& row : skill.rows) rows.push_back(jsonOf(row));
    return format(R"("%d_skill":{"parms":[%s],"description":"%s"})", number, joined(rows), skill.description);
}

// --- Animations

enum Weapon { Sword, Bow, Staff, Spear, Claw, weaponCount };
constexpr const char* weaponNames[] = {"sword", "bow", "staff", "spear", "claw"};
constexpr const char* weaponEffects[] = {"sword", "arrow", "staff", "spear", "claw"};
constexpr int mostTargets = 4;

struct AnimationStep {
    std::string name;  // the id of a step in `testAnimations`
    double startSeconds;
};

std::string jsonOf(const std::vector<AnimationStep>& steps, double totalSeconds) {
    Texts names, times;
    for (const auto& [name, startSeconds] : steps) {
        names.push_back('"' + name + '"');
        times.push_back(format("%.2f", startSeconds));
    }
    return format("[[%s],[%s],%.1f]", joined(names), joined(times), totalSeconds);
}

bool shoots(int weapon) {
    return weapon == Bow || weapon == Staff;
}

// Cards with a melee weapon fly to their target.
std::string attackAnimation(int weapon, const std::string& colour) {
    const std::string effect = weaponEffects[weapon], blow = "blow_" + effect, sound = "sound_" + effect;
    if (shoots(weapon)) {
        const std::string shot = weapon == Bow ? "arrow" : "bolt_" + colour;
        return jsonOf({{shot, 0}, {sound, 0}, {blow, 0.3}, {"hit", 0.3}}, 0.7);
    }
    return jsonOf({{"fly", 0}, {blow, 0.33}, {sound, 0.33}, {"hit", 0.35}, {"shake", 0.35}}, 0.8);
}

std::string skillAnimation(bool isHelpful, const std::string& colour) {
    const std::string effect = isHelpful ? "mend" : "strike_" + colour;
    std::vector<AnimationStep> steps{{"cast_" + colour, 0}, {"sound_" + effect, 0.35}};
    for (int target = 0; target < mostTargets; ++target) {
        steps.push_back({effect + format("_%d", target), 0.45 + 0.05 * target});
        steps.push_back({format("hit_%d", target), 0.8});
    }
    return jsonOf(steps, 1.8);
}

// --- Cards

struct TestCard {
    int number;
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

// The voice that fits each picture. The test cards use the pictures of other cards.
const char* const voices[] = {"man",   "woman",  "man",    "woman",  "man",   "stone", "man",   "dragon",
                              "man",   "woman",  "man",    "woman",  "stone", "stone", "woman", "dragon",
                              "woman", "spirit", "spirit", "dragon", "beast", "beast", "stone", "woman",
                              "woman", "dragon", "man",    "spirit", "man",   "stone"};
const int pictures = sizeof(voices) / sizeof(voices[0]);

// Returns one value for each of the 15 levels. The values rise evenly.
std::string byLevel(int first, int last) {
    Texts values;
    for (int level = 0; level < 15; ++level) {
        values.push_back(std::to_string(std::lround(first + (last - first) * level / 14.0)));
    }
    return "[" + joined(values) + "]";
}

const TestSkill& skillOfCard(size_t index) {
    return cardSkills[index % cardSkills.size()];
}

// The index in the list determines the properties of the card, so that all kinds occur.
std::string jsonOf(const TestCard& card, int index) {
    const int weapon = index % weaponCount, colour = (index + 1) % GemColour::energies;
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

               format(R"("attack_type":%d,"attack_ani":[%s])", weapon, shoots(weapon) ? R"("shoot")" : ""),
               R"("new_attack_ani":)" + attackAnimation(weapon, colourName),
               R"("new_skill_ani":)" + skillAnimation(skillOfCard(size_t(index)).isHelpful, colourName),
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
    for (const TestCard& card : cards) rows.push_back(jsonOf(card, int(rows.size())));
    return "[" + joined(rows, ",\n") + "]";
}

std::string testSkillTable() {
    Texts rows;
    for (const TestCard& card : cards) rows.push_back(jsonOf(card.number, skillOfCard(rows.size())));
    for (const auto& [number, skill] : otherSkills) rows.push_back(jsonOf(number, skill));
    return "{" + joined(rows, ",\n") + "}";
}

std::string testLanguageTable() {
    Texts weapons;
    for (const std::string name : weaponNames) weapons.push_back('"' + name + '"');
    return R"({"race_name":["Human","Elf","Dwarf","Orc","Undead","Beast","Dragon","Spirit"],)"
           R"("attack_types":[)" +
           joined(weapons) + "]}";
}

std::vector<SkillEffectData> testAnimations() {
    enum { Picture, Sound, Flight, Hit, Shake };  // as in `SkillEffectManager`
    enum { AtAttacker = 1, AtTarget = 2 };
    constexpr float inPlace = -1, flightSeconds = 0.3f;
    std::vector<SkillEffectData> steps{
        {.effectId = "fly",
         .type = Flight,
         .name = "",
         .time = 0.35f,
         .startP = AtAttacker,
         .endP = AtTarget},
        {.effectId = "hit", .type = Hit, .name = ""},
        {.effectId = "shake",
         .type = Shake,
         .name = "",
         .startP = 5,
         .endP = 3},  // this many points to the side and up
    };
    auto addSound = [&](const std::string& id, const std::string& file) {
        steps.push_back({.effectId = "sound_" + id, .type = Sound, .name = "card_" + file + ".mp3"});
    };
    auto addPicture = [&](const std::string& id, const std::string& name, int place) {
        steps.push_back({id, Picture, name, inPlace, place, place});
    };
    auto addShot = [&](const std::string& id, const std::string& name) {
        steps.push_back({id, Picture, name, flightSeconds, AtAttacker, AtTarget});
    };
    // Adds one step for each card that a skill can hit, for example "mend_0" to "mend_3".
    auto addForTargets = [&](const std::string& id, int type, const std::string& name) {
        for (int target = 0; target < mostTargets; ++target) {
            const std::string index = std::to_string(target);
            steps.push_back({.effectId = id + "_" + index,
                             .type = type,
                             .name = name,
                             .time = inPlace,
                             .startP = AtTarget,
                             .endP = AtTarget,
                             .targetID = "0_" + index});
        }
    };

    addShot("arrow", "card_arrow");
    addForTargets("hit", Hit, "");
    addForTargets("mend", Picture, "card_mend_1");
    addSound("mend", "mend");
    for (const std::string weapon : weaponEffects) {
        addPicture("blow_" + weapon, "card_blow_" + weapon + "_1", AtTarget);
        addSound(weapon, "blow_" + weapon);
    }
    for (const std::string colour : GemColour::names) {
        addPicture("cast_" + colour, "card_cast_" + colour + "_1", AtAttacker);
        addShot("bolt_" + colour, "card_bolt_" + colour + "_1");
        addForTargets("strike_" + colour, Picture, "card_strike_" + colour + "_1");
        addSound("strike_" + colour, "strike_" + colour);
    }
    return steps;
}
