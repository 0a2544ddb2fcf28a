#include "Parse/TestTables.h"

#include <cmath>

#include "Numbers.h"
#include "engine/base/Format.h"

namespace {

using engine::format;

// A skill with its rows. A row consists of ten values that select the targets, the type, the pick, the logic
// and its four values, two amounts, and 1 if the rows share their targets.
struct TestSkill {
    const char* description;
    const char* rows;
};
const TestSkill cardSkills[] = {
    {"Deal 6# damage to one enemy.", R"([1,1,-1,-1,-1,-1,-1,-1,-1,-1,0,1,0,0,-1,0,-1,"6m","0",0])"},
    {"Deal 3# damage to every enemy.", R"([1,0,-1,-1,-1,-1,-1,-1,-1,-1,0,0,0,0,-1,0,-1,"3m","0",0])"},
    {"Deal 5# true damage to the weakest enemy.",
     R"([1,9,-1,-1,-1,-1,-1,-1,-1,-1,0,0,0,1,-1,0,-1,"5m","0",0])"},
    {"Heal all your cards by 3#.", R"([0,0,-1,-1,-1,-1,-1,-1,-1,-1,0,0,8,-1,-1,-1,-1,"3m","0",0])"},
    {"Deal 4# damage to two random enemies.", R"([1,3,-1,-1,-1,-1,-1,-1,-1,-1,0,0,0,0,-1,0,-1,"4m","2",0])"},
    {"All your cards gain 2 attack.", R"([0,0,-1,-1,-1,-1,-1,-1,-1,-1,0,0,9,0,0,-1,-1,"2","0",0])"},
    {"Clear 10 random gems.", R"([-1,-1,-1,-1,-1,-1,-1,-1,-1,-1,0,0,3,7,2,-1,-1,"10","0",0])"},
    {"Set the last enemy on fire and deal 3# damage to it.",
     R"([1,5,-1,-1,-1,-1,-1,-1,-1,-1,0,0,11,1,-1,-1,-1,"0","0",0],)"
     R"([1,5,-1,-1,-1,-1,-1,-1,-1,-1,0,0,0,0,-1,0,-1,"3m","0",0])"},
};
const int cardSkillCount = sizeof(cardSkills) / sizeof(cardSkills[0]);

struct ExtraSkill {
    int number;
    TestSkill skill;
};
const ExtraSkill extraSkills[] = {
    {300, {"+2 attack.", R"([-1,-1,-1,-1,-1,-1,-1,-1,-1,-1,1,0,22,-1,-1,-1,0,"2","0",0])"}},
    {301, {"+3 armour.", R"([-1,-1,-1,-1,-1,-1,-1,-1,-1,-1,1,0,22,-1,-1,-1,1,"3","0",0])"}},
    {302, {"+3 hp.", R"([-1,-1,-1,-1,-1,-1,-1,-1,-1,-1,1,0,22,-1,-1,-1,2,"3","0",0])"}},
    {5000, {"Deal 1 damage to every enemy.", R"([1,0,-1,-1,-1,-1,-1,-1,-1,-1,0,0,0,0,-1,0,-1,"1","0",0])"}},
};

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
    std::string list;
    for (int level = 0; level < 15; ++level) {
        if (level) list += ',';
        list += std::to_string(std::lround(first + (last - first) * level / 14.0));
    }
    return "[" + list + "]";
}

const char* const weapons[] = {"sword", "arrow", "staff", "spear", "claw"};
const int targetsOfSkill = 4;

// Returns an animation: the names of its steps, their start times, and its duration.
std::string animation(const std::vector<std::pair<std::string, double>>& steps, double seconds) {
    std::string names, times;
    for (const auto& [name, time] : steps) {
        names += (names.empty() ? "\"" : ",\"") + name + "\"";
        times += (times.empty() ? "" : ",") + format("%.2f", time);
    }
    return "[[" + names + "],[" + times + "]," + format("%.1f", seconds) + "]";
}

bool shoots(int weapon) {
    return weapon == 1 || weapon == 2;
}

// Cards without a ranged weapon fly to their target.
std::string attackAnimation(int weapon, int colour) {
    const std::string blow = weapons[weapon];
    if (shoots(weapon)) {
        const std::string shot = weapon == 1 ? "arrow" : format("bolt_%s", GemColour::names[colour]);
        return animation({{shot, 0}, {"sound_" + blow, 0}, {"blow_" + blow, 0.3}, {"hit", 0.3}}, 0.7);
    }
    return animation(
        {{"fly", 0}, {"blow_" + blow, 0.33}, {"sound_" + blow, 0.33}, {"hit", 0.35}, {"shake", 0.35}}, 0.8);
}

std::string skillAnimation(bool isHelpful, int colour) {
    const std::string effect = isHelpful ? "mend" : format("strike_%s", GemColour::names[colour]);
    std::vector<std::pair<std::string, double>> steps{{format("cast_%s", GemColour::names[colour]), 0},
                                                      {"sound_" + effect, 0.35}};
    for (int target = 0; target < targetsOfSkill; ++target) {
        steps.emplace_back(effect + format("_%d", target), 0.45 + 0.05 * target);
        steps.emplace_back(format("hit_%d", target), 0.8);
    }
    return animation(steps, 1.8);
}

std::string cardRow(const TestCard& card, int index) {
    int colour = (index + 1) % 6;
    const std::string description = cardSkills[index % cardSkillCount].description;
    const bool isHelpful = description.starts_with("Heal") || description.starts_with("All your");
    return format(
               R"({"id":"%d_card","name":"%s","picture":"%d","description":"Stands in the practice yard.",)"
               R"("words_1":"Begin when you like.","words_2":"Again?","quality":%d,"lv":1,"camp":%d,"race":%d,"myth":0,)"
               R"("dead_sound":"dead_%s","favor":0,"attack_type":%d,"attack_ani":[%s],"type":[%d],)"
               R"("skill":["%d_skill","300_skill","301_skill","302_skill"],)",
               card.number, card.name, index % pictures + 1, index % 5, colour, index % 8,
               voices[index % pictures], index % 5, shoots(index % 5) ? R"("shoot")" : "", colour,
               card.number) +
           R"("new_attack_ani":)" + attackAnimation(index % 5, colour) + R"(,"new_skill_ani":)" +
           skillAnimation(isHelpful, colour) + R"(,"attack":)" + byLevel(4 + index % 3, 10 + index % 5) +
           R"(,"defense":)" + byLevel(2 + index % 3, 6) + R"(,"hp":)" + byLevel(13 + index % 5, 25) +
           R"(,"maxmp":)" + byLevel(index % 2, 6) + format(R"(,"f_maxmp":%d,)", 5 + index % 4) +
           R"("burn_defense":0,"frozen_defense":0,"poison_defense":0,"silence_defense":0,"stun_defense":0,)"
           R"("wrap_defense":0})";
}

std::string skillRow(int number, const TestSkill& skill) {
    return format(R"("%d_skill":{"parms":[%s],"description":"%s"})", number, skill.rows, skill.description);
}

}  // namespace

std::string testCardTable() {
    std::string table;
    int index = 0;
    for (const TestCard& card : cards) {
        table += (index ? ",\n" : "") + cardRow(card, index);
        ++index;
    }
    return "[" + table + "]";
}

std::string testLanguageTable() {
    return R"({"race_name":["Human","Elf","Dwarf","Orc","Undead","Beast","Dragon","Spirit"],)"
           R"("attack_types":["sword","bow","staff","spear","claw"]})";
}

std::string testSkillTable() {
    std::string table;
    int index = 0;
    for (const TestCard& card : cards)
        table += skillRow(card.number, cardSkills[index++ % cardSkillCount]) + ",\n";
    for (const ExtraSkill& extra : extraSkills)
        table += skillRow(extra.number, extra.skill) + (&extra == &extraSkills[3] ? "" : ",\n");
    return "{" + table + "}";
}

std::vector<SkillEffectData> testAnimations() {
    enum { Picture, Sound, Flight, Hit, Shake };
    enum { AtAttacker = 1, AtTarget = 2 };
    const float atOnce = -1;
    std::vector<SkillEffectData> steps{
        {"arrow", Picture, "card_arrow", 0.3f, AtAttacker, AtTarget},
        {"fly", Flight, "", 0.35f, AtAttacker, AtTarget},
        {"hit", Hit, ""},
        {"shake", Shake, "", 0, 5, 3},
        {"sound_mend", Sound, "card_mend.mp3"},
    };
    auto onTargets = [&](const std::string& id, const std::string& picture) {
        for (int target = 0; target < targetsOfSkill; ++target) {
            steps.push_back({id + format("_%d", target), picture.empty() ? Hit : Picture, picture, atOnce,
                             AtTarget, AtTarget, 1, format("0_%d", target)});
        }
    };
    onTargets("hit", "");
    onTargets("mend", "card_mend_1");
    for (const std::string weapon : weapons) {
        steps.push_back(
            {"blow_" + weapon, Picture, "card_blow_" + weapon + "_1", atOnce, AtTarget, AtTarget});
        steps.push_back({"sound_" + weapon, Sound, "card_blow_" + weapon + ".mp3"});
    }
    for (const std::string colour : GemColour::names) {
        steps.push_back(
            {"cast_" + colour, Picture, "card_cast_" + colour + "_1", atOnce, AtAttacker, AtAttacker});
        steps.push_back(
            {"bolt_" + colour, Picture, "card_bolt_" + colour + "_1", 0.3f, AtAttacker, AtTarget});
        steps.push_back({"sound_strike_" + colour, Sound, "card_strike_" + colour + ".mp3"});
        onTargets("strike_" + colour, "card_strike_" + colour + "_1");
    }
    return steps;
}
