#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/CardEffects.h"
#include "CoreFight/Novice.h"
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

// An effect that only plays an animation on a card.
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

Picture strike(EffectcyType type, const char* key, std::vector<const char*> spines) {
    return {.type = type, .key = key, .spines = std::move(spines), .seconds = 1, .play = Play::Once};
}

Picture loweredValue(EffectcyType type, Place place, const char* spine) {
    return {
        .type = type, .key = spine, .place = place, .spines = {spine}, .seconds = 1.5f, .callsBack = true};
}

Picture raisedValue(EffectcyType type, Place place, const char* spine) {
    Picture picture = loweredValue(type, place, spine);
    picture.waitsForText = true;
    return picture;
}

using Kind = EffectKind;
const std::vector<Picture> pictures{
    {.type = Kind::Dizzy, .key = "CardDizzyEffect", .spines = {"yunxuan"}},
    {.type = Kind::Activation,
     .key = "CardActivationEffect",
     .spines = {"battle_cardactivation"},
     .sound = "battle_mana_full.mp3"},
    {.type = Kind::Poison,
     .key = "CardPoisonEffect",
     .place = onHp,
     .spines = {"zhondgupaopao"},
     .follower = Kind::PoisonRemove},
    {.type = Kind::PoisonAction,
     .key = "CardPoisonActionEffect",
     .place = onHp,
     .spines = {"duwu"},
     .seconds = 2},
    {.type = Kind::PoisonRemove,
     .key = "CardPoisonRemoveEffect",
     .spines = {"zhongdujiechu"},
     .seconds = 1.5f},

    {.type = Kind::KnifeLight,
     .key = "CardKnifeLightEffect",
     .spines = {"daoguang"},
     .seconds = 1,
     .play = Play::Once,
     .animation = "daoguang",
     .isMirrored = true},
    {.type = Kind::CollideAttack,
     .key = "CardCollideAttackEffect",
     .spines = {"wuligongji"},
     .seconds = 5,
     .play = Play::Once,
     .speed = 0.5f,
     .raisedBy = 2},
    strike(Kind::MagicAttack, "CardMagicAttackEffect",
           {"battle_magic_yadi", "battle_magic_mofa", "battle_magic_dd"}),
    strike(Kind::ClawAttack, "CardClawAttackEffect", {"zhua01", "zhua"}),

    raisedValue(Kind::EnhanceAttack, onAttack, "Attackvalue_strengthen"),
    raisedValue(Kind::EnhanceArror, onArmour, "protectivevalue_strengthen"),
    raisedValue(Kind::EnhanceHp, onHp, "hp_strengthen"),
    raisedValue(Kind::EnhanceMagic, onCost, "guide_redzhuzi"),
    loweredValue(Kind::WeakenAttack, onAttack, "Attackvalue_Weaken"),
    loweredValue(Kind::WeakenArror, onArmour, "protectivevalue_weaken"),
    loweredValue(Kind::WeakenHp, onHp, "hp_Weaken"),
    loweredValue(Kind::WeakenMagic, onCost, "mana_weaken"),
};

class AnimationEffect : public BaseMethod {
public:
    explicit AnimationEffect(const Picture& picture) : picture(picture) {}

    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        if (Spine* first = playWithKey(card, picture.key, picture.place(card), picture.spines[0],
                                       picture.play, picture.animation)) {
            first->setTimeScale(picture.speed);
            first->setPositionY(first->getPositionY() + picture.raisedBy);
            if (picture.isMirrored && card->isOnOwnSide()) first->setScaleX(-1);
            playInside(first);
        }
        if (picture.sound) playSound(picture.sound);
        const bool isEndedByLesson = picture.waitsForText && isNoviceBattle();
        if (picture.seconds > 0 && !isEndedByLesson) endLater(card, picture.seconds, picture.type);
    }

    void RemoveEfficiency(CardSprite* card) override {
        card->CardRemoveEffectSpine(picture.key);
        if (picture.follower) {
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(*picture.follower, card, nullptr,
                                                                       nullptr);
        }
        if (picture.callsBack) MethodCallbackTarget(card);
    }

private:
    void playInside(Spine* first) const {
        Spine* outer = first;
        for (const char* name : picture.spines | std::views::drop(1)) {
            if (Spine* inner = playOn(outer, name, picture.play, picture.animation)) outer = inner;
        }
    }

    const Picture& picture;
};

}  // namespace

Effect makeAnimationEffect(EffectcyType type) {
    const auto found = std::ranges::find(pictures, type, &Picture::type);
    return found == pictures.end() ? nullptr : std::make_unique<AnimationEffect>(*found);
}
