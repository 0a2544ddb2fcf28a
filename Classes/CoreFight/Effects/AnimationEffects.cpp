/*
 * Turns rows of a constant table into running effects. `makeAnimationEffect` looks up the row of a
 * type and wraps it in an `AnimationEffect`, which `CardEffectcyManger` stores and starts. The
 * start plays the animations, remembers the outermost one on the card under the row's key, and
 * sets a timer if the row has a duration. The timer or other code then ends the effect through the
 * manager, which removes the animation by the same key and may start a following effect or call
 * back.
 */
#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/CardEffects.h"
#include "CoreFight/Novice.h"
#include "Tools/AudioManager.h"
#include "engine/skeleton/Spine.h"

// Effects that only play an animation on a card. Each one is a row in the table `pictures`.

namespace {

// Returns the part of a card on which an animation plays.
using Place = Node* (*)(CardSprite*);
Node* onCard(CardSprite* card) {
    return card;
}
Node* onAttack(CardSprite* card) {
    return card->spATK;
}
Node* onArmour(CardSprite* card) {
    return card->spHJ;
}
Node* onHp(CardSprite* card) {
    return card->spHP;
}
Node* onCost(CardSprite* card) {
    return card->costNode;
}

// A row names only the fields that differ from the defaults, in the order in which they are
// declared here, as designated initializers require. Two rows that can run on one card at the same
// time need different keys, because a new animation replaces the one with the same key.
struct Picture {
    EffectcyType type;
    const char* key;  // under which the card remembers the animation
    Place place = onCard;
    std::vector<const char*> spines;  // each plays as a child of the one before
    float seconds = 0;                // if 0, the effect lasts until other code ends it
    bool waitsForText = false;        // lessons end the effect after the player has read a text
    bool callsBack = false;           // calls the callback of `CreateSpecialEfficiency` when it ends
    Play play = Play::Forever;
    const char* animation = "animation";
    const char* sound = nullptr;
    std::optional<EffectcyType> follower{};  // starts when this effect ends
    bool isMirrored = false;                 // on the player's side
    float speed = 1, raisedBy = 0;
};

// The timer ends the effect after one second, whether or not the animation has finished by then.
Picture strike(EffectcyType type, const char* key, std::vector<const char*> spines) {
    return {.type = type, .key = key, .spines = std::move(spines), .seconds = 1, .play = Play::Once};
}

// The name of the animation is also its key, so a raised and a lowered value can show on the same
// card at once. The animation loops until the timer ends it after 1.5 seconds.
Picture changedValue(EffectcyType type, Place place, const char* spine) {
    return {
        .type = type, .key = spine, .place = place, .spines = {spine}, .seconds = 1.5f, .callsBack = true};
}
Picture loweredValue(EffectcyType type, Place place, const char* spine) {
    return changedValue(type, place, spine);
}
// Lessons explain raised values.
Picture raisedValue(EffectcyType type, Place place, const char* spine) {
    Picture picture = changedValue(type, place, spine);
    picture.waitsForText = true;
    return picture;
}

// Running effects refer to these rows, so the table must stay unchanged while the program runs.
// Each type has one row, since the search takes the first match. Rows without `seconds`, such as
// `Dizzy`, last until other code removes them. When `Poison` is removed, its follower
// `PoisonRemove` plays for 1.5 seconds and then ends by its timer.
const std::vector<Picture> pictures{
    {.type = EffectKind::Dizzy, .key = "CardDizzyEffect", .spines = {"yunxuan"}},
    {.type = EffectKind::Activation,
     .key = "CardActivationEffect",
     .spines = {"battle_cardactivation"},
     .sound = "battle_mana_full.mp3"},
    {.type = EffectKind::Poison,
     .key = "CardPoisonEffect",
     .place = onHp,
     .spines = {"zhondgupaopao"},
     .follower = EffectKind::PoisonRemove},
    {.type = EffectKind::PoisonAction,
     .key = "CardPoisonActionEffect",
     .place = onHp,
     .spines = {"duwu"},
     .seconds = 2},
    {.type = EffectKind::PoisonRemove,
     .key = "CardPoisonRemoveEffect",
     .spines = {"zhongdujiechu"},
     .seconds = 1.5f},

    {.type = EffectKind::KnifeLight,
     .key = "CardKnifeLightEffect",
     .spines = {"daoguang"},
     .seconds = 1,
     .play = Play::Once,
     .animation = "daoguang",
     .isMirrored = true},
    {.type = EffectKind::CollideAttack,
     .key = "CardCollideAttackEffect",
     .spines = {"wuligongji"},
     .seconds = 5,
     .play = Play::Once,
     .speed = 0.5f,
     .raisedBy = 2},
    strike(EffectKind::MagicAttack, "CardMagicAttackEffect",
           {"battle_magic_yadi", "battle_magic_mofa", "battle_magic_dd"}),
    strike(EffectKind::ClawAttack, "CardClawAttackEffect", {"zhua01", "zhua"}),

    raisedValue(EffectKind::EnhanceAttack, onAttack, "Attackvalue_strengthen"),
    raisedValue(EffectKind::EnhanceArror, onArmour, "protectivevalue_strengthen"),
    raisedValue(EffectKind::EnhanceHp, onHp, "hp_strengthen"),
    raisedValue(EffectKind::EnhanceMagic, onCost, "guide_redzhuzi"),
    loweredValue(EffectKind::WeakenAttack, onAttack, "Attackvalue_Weaken"),
    loweredValue(EffectKind::WeakenArror, onArmour, "protectivevalue_weaken"),
    loweredValue(EffectKind::WeakenHp, onHp, "hp_Weaken"),
    loweredValue(EffectKind::WeakenMagic, onCost, "mana_weaken"),
};

// Holds nothing about the running animation, because the card remembers it by key.
class AnimationEffect : public BaseMethod {
public:
    explicit AnimationEffect(const Picture& picture) : picture(picture) {}

    // If the first animation is missing, the sound and the timer still start, so the effect ends
    // on time and its callback is not lost.
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        if (Spine* first = playWithKey(card, picture.key, picture.place(card), picture.spines[0],
                                       picture.play, picture.animation)) {
            first->setTimeScale(picture.speed);
            // Adds to the position that the animation already has, so that it moves relative to
            // its usual place.
            first->setPositionY(first->getPositionY() + picture.raisedBy);
            // Flips the nested animations too, because they are children of this one.
            if (picture.isMirrored && card->isOnOwnSide()) first->setScaleX(-1);
            playInside(first);
        }
        if (picture.sound) AudioManager::getInstance()->PlaySound(picture.sound);
        // In a lesson, a raised value gets no timer despite its 1.5 seconds, and the lesson has to
        // remove the effect.
        const bool isEndedByLesson = picture.waitsForText && isNoviceBattle();
        if (picture.seconds > 0 && !isEndedByLesson) endLater(card, picture.seconds, picture.type);
    }

    // The manager has already taken this effect off its list but keeps it alive until this method
    // returns. So the callback may start the same effect on the card again.
    void RemoveEfficiency(CardSprite* card) override {
        card->CardRemoveEffectSpine(picture.key);
        if (picture.follower) {
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(*picture.follower, card, nullptr,
                                                                       nullptr);
        }
        // Comes last, so that the callback finds the old animation gone. For rows without
        // `callsBack`, a callback passed to the manager is stored but not called here.
        if (picture.callsBack) MethodCallbackTarget(card);
    }

private:
    // Nests each animation in the last one that could be created. For `MagicAttack`, the third
    // plays inside the second, or inside the first if the second is missing. Only the first has a
    // key, and removing it takes the nested ones along.
    void playInside(Spine* first) const {
        Spine* outer = first;
        for (const char* name : picture.spines | std::views::drop(1)) {
            if (Spine* inner = playOn(outer, name, picture.play, picture.animation)) outer = inner;
        }
    }

    const Picture& picture;  // a row of `pictures`
};

}  // namespace

// Null tells the manager to ask the next family of effects for this type.
Effect makeAnimationEffect(EffectcyType type) {
    const auto found = std::ranges::find(pictures, type, &Picture::type);
    return found == pictures.end() ? nullptr : std::make_unique<AnimationEffect>(*found);
}
