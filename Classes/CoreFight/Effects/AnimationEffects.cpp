#include <utility>
#include <vector>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/CardEffects.h"
#include "SceneManager.h"
#include "engine/skeleton/Spine.h"

// Animations on cards that consist of one skeleton and need no code of their own.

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

enum class Ending {
    OnRequest,
    AfterItsTime,
    AfterItsTimeOrText,  // a scripted battle ends the effect after the player has read a text
};

// An effect that only plays an animation on a card.
struct Picture {
    EffectcyType type;
    const char* key;  // under which the card remembers the animation
    Place place;
    std::vector<const char*> spines;  // each plays as a child of the one before
    Play play = Play::Forever;
    Ending ending = Ending::OnRequest;
    float seconds = 0;
    bool callsBack = false;  // when it ends
    const char* animation = "animation";
    const char* sound = "";
    int follower = 0;         // the effect that starts when this one ends
    bool mirrorsOwn = false;  // on the player's side
    float speed = 1, raisedBy = 0;
};

Picture lasting(EffectcyType type, const char* key, Place place, const char* spine) {
    return {.type = type, .key = key, .place = place, .spines = {spine}};
}

Picture passing(EffectcyType type, const char* key, Place place, const char* spine, float seconds) {
    Picture picture = lasting(type, key, place, spine);
    picture.ending = Ending::AfterItsTime;
    picture.seconds = seconds;
    return picture;
}

Picture blow(EffectcyType type, const char* key, std::vector<const char*> spines) {
    Picture picture = passing(type, key, onCard, "", 1);
    picture.spines = std::move(spines);
    picture.play = Play::Once;
    return picture;
}

Picture changedValue(EffectcyType type, Place place, const char* spine) {
    Picture picture = passing(type, spine, place, spine, 1.5f);
    picture.callsBack = true;
    return picture;
}

Picture risingValue(EffectcyType type, Place place, const char* spine) {
    Picture picture = changedValue(type, place, spine);
    picture.ending = Ending::AfterItsTimeOrText;
    return picture;
}

std::vector<Picture> makePictures() {
    using Kind = EffectKind;
    Picture poison = lasting(Kind::Poison, "CardPoisonEffect", onHp, "zhondgupaopao");
    poison.follower = Kind::PoisonRemove;
    Picture ready = lasting(Kind::Activation, "CardActivationEffect", onCard, "battle_cardactivation");
    ready.sound = "battle_mana_full.mp3";
    Picture blade = blow(Kind::KnifeLight, "CardKnifeLightEffect", {"daoguang"});
    blade.animation = "daoguang";
    blade.mirrorsOwn = true;
    Picture ram = blow(Kind::CollideAttack, "CardCollideAttackEffect", {"wuligongji"});
    ram.seconds = 5;
    ram.speed = 0.5f;
    ram.raisedBy = 2;
    return {
        lasting(Kind::Dizzy, "CardDizzyEffect", onCard, "yunxuan"),
        poison,
        passing(Kind::PoisonAction, "CardPoisonActionEffect", onHp, "duwu", 2),
        passing(Kind::PoisonRemove, "CardPoisonRemoveEffect", onCard, "zhongdujiechu", 1.5f),
        ready,

        blade,
        blow(Kind::MagicAttack, "CardMagicAttackEffect",
             {"battle_magic_yadi", "battle_magic_mofa", "battle_magic_dd"}),
        blow(Kind::ClawAttack, "CardClawAttackEffect", {"zhua01", "zhua"}),
        ram,

        risingValue(Kind::EnhanceAttack, onAttack, "Attackvalue_strengthen"),
        risingValue(Kind::EnhanceArror, onArmour, "protectivevalue_strengthen"),
        risingValue(Kind::EnhanceHp, onHp, "hp_strengthen"),
        risingValue(Kind::EnhanceMagic, onCost, "guide_redzhuzi"),
        changedValue(Kind::WeakenAttack, onAttack, "Attackvalue_Weaken"),
        changedValue(Kind::WeakenArror, onArmour, "protectivevalue_weaken"),
        changedValue(Kind::WeakenHp, onHp, "hp_Weaken"),
        changedValue(Kind::WeakenMagic, onCost, "mana_weaken"),
    };
}

class AnimationEffect : public BaseMethod {
public:
    explicit AnimationEffect(const Picture& picture) : picture(picture) {}

    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        Node* place = picture.place(card);
        if (Spine* first =
                playWithKey(card, picture.key, place, picture.spines[0], picture.play, picture.animation)) {
            first->setTimeScale(picture.speed);
            first->setPositionY(first->getPositionY() + picture.raisedBy);
            if (picture.mirrorsOwn && card->isOnOwnSide()) first->setScaleX(-1);
            Node* around = first;
            for (size_t i = 1; i < picture.spines.size(); ++i) {
                if (Spine* inner = playOn(around, picture.spines[i], picture.play, picture.animation)) {
                    around = inner;
                }
            }
        }
        if (*picture.sound) playSound(picture.sound);
        const bool guideEndsIt =
            picture.ending == Ending::AfterItsTimeOrText && SceneManager::getInctanse()->m_isNewBie;
        if (picture.ending != Ending::OnRequest && !guideEndsIt)
            endLater(card, picture.seconds, picture.type);
    }

    void RemoveEfficiency(CardSprite* card) override {
        card->CardRemoveEffectSpine(picture.key);
        if (picture.follower) {
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectcyType(picture.follower), card,
                                                                       nullptr, nullptr);
        }
        if (picture.callsBack) MethodCallbackTarget(card);
    }

private:
    const Picture& picture;
};

}  // namespace

Effect makeAnimationEffect(EffectcyType type) {
    static const std::vector<Picture> pictures = makePictures();
    for (const Picture& picture : pictures) {
        if (picture.type == type) return std::make_unique<AnimationEffect>(picture);
    }
    return nullptr;
}
