// The animations of the built-in test battle. A card's attack and skill consist of steps, each with its start
// time; the cards refer to the steps by their ids.
#include "Parse/TestAnimations.h"

#include "Numbers.h"
#include "Parse/TestTables.h"
#include "engine/base/Format.h"

using engine::format;

namespace {

constexpr int mostTargets = 4;

struct AnimationStep {
    std::string id;  // of a step in `testAnimations`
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
    const std::string effect = weapons[weapon].effect, blow = "blow_" + effect, sound = "sound_" + effect;
    if (weapons[weapon].shoots) {
        const std::string shot = effect == "arrow" ? "arrow" : "bolt_" + colour;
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

// --- The steps

// A step moves from the place `startP` to the place `endP`. A shake has no places: for its step, these
// members are the duration, in tenths of a second, and the strength.
std::vector<SkillEffectData> testAnimations() {
    enum { Picture, Sound, Flight, Hit, Shake };  // the step types of `SkillEffectManager`
    enum { AtAttacker = 1, AtTarget = 2 };
    constexpr float staysInPlace = -1, flightSeconds = 0.3f;
    std::vector<SkillEffectData> steps{
        {.effectId = "fly",
         .type = Flight,
         .name = "",
         .time = 0.35f,
         .startP = AtAttacker,
         .endP = AtTarget},
        {.effectId = "hit", .type = Hit, .name = ""},
        {.effectId = "shake", .type = Shake, .name = "", .startP = 5, .endP = 3},
    };
    auto addSound = [&](const std::string& id, const std::string& file) {
        steps.push_back({.effectId = "sound_" + id, .type = Sound, .name = "card_" + file + ".mp3"});
    };
    auto addPicture = [&](const std::string& id, const std::string& name, int place) {
        steps.push_back({.effectId = id,
                         .type = Picture,
                         .name = name,
                         .time = staysInPlace,
                         .startP = place,
                         .endP = place});
    };
    auto addShot = [&](const std::string& id, const std::string& name) {
        steps.push_back({.effectId = id,
                         .type = Picture,
                         .name = name,
                         .time = flightSeconds,
                         .startP = AtAttacker,
                         .endP = AtTarget});
    };
    // Adds one step for each card that a skill can affect, for example "mend_0" to "mend_3".
    auto addForTargets = [&](const std::string& id, int type, const std::string& name) {
        for (int target = 0; target < mostTargets; ++target) {
            const std::string index = std::to_string(target);
            steps.push_back({.effectId = id + "_" + index,
                             .type = type,
                             .name = name,
                             .time = staysInPlace,
                             .startP = AtTarget,
                             .endP = AtTarget,
                             .targetID = "0_" + index});
        }
    };

    addShot("arrow", "card_arrow");
    addForTargets("hit", Hit, "");
    addForTargets("mend", Picture, "card_mend_1");
    addSound("mend", "mend");
    for (const Weapon& weapon : weapons) {
        const std::string effect = weapon.effect;
        addPicture("blow_" + effect, "card_blow_" + effect + "_1", AtTarget);
        addSound(effect, "blow_" + effect);
    }
    for (const std::string colour : GemColour::names) {
        addPicture("cast_" + colour, "card_cast_" + colour + "_1", AtAttacker);
        addShot("bolt_" + colour, "card_bolt_" + colour + "_1");
        addForTargets("strike_" + colour, Picture, "card_strike_" + colour + "_1");
        addSound("strike_" + colour, "strike_" + colour);
    }
    return steps;
}
