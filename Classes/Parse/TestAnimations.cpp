// The animations of the built-in test battle. A card's attack and skill consist of steps, each with its start
// time; the cards refer to the steps by their ids.
#include "Parse/TestAnimations.h"

#include "Numbers.h"
#include "Parse/TestTables.h"
#include "engine/base/Format.h"

using engine::format;

namespace {

constexpr int mostTargets = 4;
constexpr double shotSeconds = 0.3;         // from the attacker to the target
constexpr double cardFlightSeconds = 0.35;  // the flight of a card with a melee weapon to its target

// The start times within the animation of a skill
constexpr double soundStarts = 0.35, effectStarts = 0.45, secondsBetweenTargets = 0.05, hitStarts = 0.8;

// The ids of the steps that depend on a weapon's effect or on a colour. `testAnimations` creates these steps.
std::string blowId(const std::string& effect) {
    return "blow_" + effect;
}
std::string boltId(const std::string& colour) {
    return "bolt_" + colour;
}
std::string castId(const std::string& colour) {
    return "cast_" + colour;
}
std::string strikeId(const std::string& colour) {
    return "strike_" + colour;
}
std::string soundId(const std::string& effect) {
    return "sound_" + effect;
}

// A skill has one step for each card that it can affect, for example "mend_0" to "mend_3".
std::string idForTarget(const std::string& step, int target) {
    return format("%s_%d", step, target);
}

std::string pictureFor(const std::string& stepId) {
    return "card_" + stepId + "_1";
}

struct AnimationStep {
    std::string id;  // the id of a step in `testAnimations`
    double startSeconds;
};

// Returns [[ids of the steps], [start times], total seconds].
std::string jsonOf(const std::vector<AnimationStep>& steps, double totalSeconds) {
    std::vector<std::string> ids, times;
    for (const auto& [id, startSeconds] : steps) {
        ids.push_back('"' + id + '"');
        times.push_back(format("%.2f", startSeconds));
    }
    return format("[[%s],[%s],%.1f]", joined(ids), joined(times), totalSeconds);
}

}  // namespace

std::string joined(const std::vector<std::string>& parts, const char* separator) {
    std::string all;
    for (const std::string& part : parts) all += (all.empty() ? "" : separator) + part;
    return all;
}

// --- The animations of a card

// Cards with a melee weapon fly to their target.
std::string attackAnimation(int weapon, const std::string& colour) {
    const std::string effect = weapons[weapon].effect, blow = blowId(effect), sound = soundId(effect);
    if (weapons[weapon].shoots) {
        const std::string shot = effect == "arrow" ? "arrow" : boltId(colour);
        return jsonOf({{shot, 0}, {sound, 0}, {blow, shotSeconds}, {"hit", shotSeconds}}, 0.7);
    }
    constexpr double blowStarts = cardFlightSeconds - 0.02;  // just before the card arrives
    return jsonOf({{"fly", 0},
                   {blow, blowStarts},
                   {sound, blowStarts},
                   {"hit", cardFlightSeconds},
                   {"shake", cardFlightSeconds}},
                  0.8);
}

std::string skillAnimation(bool isHelpful, const std::string& colour) {
    const std::string effect = isHelpful ? "mend" : strikeId(colour);
    std::vector<AnimationStep> steps{{castId(colour), 0}, {soundId(effect), soundStarts}};
    for (int target = 0; target < mostTargets; ++target) {
        steps.push_back({idForTarget(effect, target), effectStarts + secondsBetweenTargets * target});
        steps.push_back({idForTarget("hit", target), hitStarts});
    }
    return jsonOf(steps, 1.8);
}

// --- The steps

namespace {

enum StepType { Picture, Sound, Flight, Hit, Shake };  // see `SkillEffectManager`
enum Place { AtAttacker = 1, AtTarget = 2 };
constexpr float staysInPlace = -1;

// Collects the steps of the animations. Each picture moves from `startP` to `endP`.
class StepList {
public:
    void add(const SkillEffectData& step) { steps.push_back(step); }

    void addPicture(const std::string& id, Place place) {
        add({.effectId = id,
             .type = Picture,
             .name = pictureFor(id),
             .time = staysInPlace,
             .startP = place,
             .endP = place});
    }

    void addShot(const std::string& id, const std::string& picture) {
        add({.effectId = id,
             .type = Picture,
             .name = picture,
             .time = static_cast<float>(shotSeconds),
             .startP = AtAttacker,
             .endP = AtTarget});
    }

    void addSound(const std::string& effect, const std::string& file) {
        add({.effectId = soundId(effect), .type = Sound, .name = "card_" + file + ".mp3"});
    }

    void addForTargets(const std::string& id, StepType type, const std::string& picture) {
        for (int target = 0; target < mostTargets; ++target) {
            add({.effectId = idForTarget(id, target),
                 .type = type,
                 .name = picture,
                 .time = staysInPlace,
                 .startP = AtTarget,
                 .endP = AtTarget,
                 .targetID = format("0_%d", target)});  // in the first group of targets
        }
    }

    // A shake has no start and end position, so `startP` and `endP` contain its duration and strength.
    void addShake(int tenthsOfSeconds, int strength) {
        add({.effectId = "shake", .type = Shake, .name = "", .startP = tenthsOfSeconds, .endP = strength});
    }

    std::vector<SkillEffectData> steps;
};

}  // namespace

// Returns all steps to which the animations above refer.
std::vector<SkillEffectData> testAnimations() {
    StepList list;
    list.add({.effectId = "fly",
              .type = Flight,
              .name = "",
              .time = static_cast<float>(cardFlightSeconds),
              .startP = AtAttacker,
              .endP = AtTarget});
    list.add({.effectId = "hit", .type = Hit, .name = ""});
    list.addShake(/*tenthsOfSeconds=*/5, /*strength=*/3);

    list.addShot("arrow", "card_arrow");
    list.addForTargets("hit", Hit, "");  // for skills; attacks have only one target and use "hit"
    list.addForTargets("mend", Picture, pictureFor("mend"));
    list.addSound("mend", "mend");
    for (const Weapon& weapon : weapons) {
        const std::string effect = weapon.effect;
        list.addPicture(blowId(effect), AtTarget);
        list.addSound(effect, blowId(effect));
    }
    for (const std::string colour : GemColour::names) {
        list.addPicture(castId(colour), AtAttacker);
        list.addShot(boltId(colour), pictureFor(boltId(colour)));
        list.addForTargets(strikeId(colour), Picture, pictureFor(strikeId(colour)));
        list.addSound(strikeId(colour), strikeId(colour));
    }
    return list.steps;
}
