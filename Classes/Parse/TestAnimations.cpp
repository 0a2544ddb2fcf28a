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
constexpr double cardFlightSeconds = 0.35;  // the same for a card that attacks with a melee weapon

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

std::string pictureFor(const std::string& stepId) {
    return "card_" + stepId + "_1";
}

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
    std::vector<AnimationStep> steps{{castId(colour), 0}, {soundId(effect), 0.35}};
    for (int target = 0; target < mostTargets; ++target) {
        steps.push_back({effect + format("_%d", target), 0.45 + 0.05 * target});
        steps.push_back({format("hit_%d", target), 0.8});
    }
    return jsonOf(steps, 1.8);
}

// --- The steps

// Returns all steps to which the animations above refer. A step moves from the place `startP` to the place
// `endP`.
std::vector<SkillEffectData> testAnimations() {
    enum { Picture, Sound, Flight, Hit, Shake };  // the step types of `SkillEffectManager`
    enum { AtAttacker = 1, AtTarget = 2 };
    constexpr double staysInPlace = -1;
    std::vector<SkillEffectData> steps{
        {.effectId = "fly",
         .type = Flight,
         .name = "",
         .time = static_cast<float>(cardFlightSeconds),
         .startP = AtAttacker,
         .endP = AtTarget},
        {.effectId = "hit", .type = Hit, .name = ""},
        // A shake has no places. Here, the members are its duration, in tenths of a second, and its strength.
        {.effectId = "shake", .type = Shake, .name = "", .startP = 5, .endP = 3},
    };
    auto addSound = [&](const std::string& id, const std::string& file) {
        steps.push_back({.effectId = soundId(id), .type = Sound, .name = "card_" + file + ".mp3"});
    };
    auto addMove = [&](const std::string& id, const std::string& name, int from, int to, double seconds) {
        steps.push_back({.effectId = id,
                         .type = Picture,
                         .name = name,
                         .time = static_cast<float>(seconds),
                         .startP = from,
                         .endP = to});
    };
    auto addPicture = [&](const std::string& id, int place) {
        addMove(id, pictureFor(id), place, place, staysInPlace);
    };
    auto addShot = [&](const std::string& id, const std::string& name) {
        addMove(id, name, AtAttacker, AtTarget, shotSeconds);
    };
    // Adds one step for each card that a skill can affect, for example "mend_0" to "mend_3".
    auto addForTargets = [&](const std::string& id, int type, const std::string& name) {
        for (int target = 0; target < mostTargets; ++target) {
            const std::string index = std::to_string(target);
            steps.push_back({.effectId = id + "_" + index,
                             .type = type,
                             .name = name,
                             .time = static_cast<float>(staysInPlace),
                             .startP = AtTarget,
                             .endP = AtTarget,
                             .targetID = "0_" + index});  // in the first group of targets
        }
    };

    addShot("arrow", "card_arrow");
    addForTargets("hit", Hit, "");  // for skills; attacks have only one target and use "hit"
    addForTargets("mend", Picture, pictureFor("mend"));
    addSound("mend", "mend");
    for (const Weapon& weapon : weapons) {
        const std::string effect = weapon.effect;
        addPicture(blowId(effect), AtTarget);
        addSound(effect, blowId(effect));
    }
    for (const std::string colour : GemColour::names) {
        addPicture(castId(colour), AtAttacker);
        addShot(boltId(colour), pictureFor(boltId(colour)));
        addForTargets(strikeId(colour), Picture, pictureFor(strikeId(colour)));
        addSound(strikeId(colour), strikeId(colour));
    }
    return steps;
}
