#include <utility>
#include <vector>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/CardEffects.h"
#include "SceneManager.h"
#include "engine/skeleton/Spine.h"

namespace {

// Where on a card a picture sits.
using Place = Node* (*)(CardSprite*);
Node* card(CardSprite* card) {
    return card;
}
Node* attack(CardSprite* card) {
    return card->spATK;
}
Node* armour(CardSprite* card) {
    return card->spHJ;
}
Node* hp(CardSprite* card) {
    return card->spHP;
}
Node* cost(CardSprite* card) {
    return card->costNode;
}

enum class Ending {
    OnRequest,
    OfItself,         // after its time
    OfItselfNoGuide,  // the same, but a scripted battle ends it when its text has been read
};

// One animation (or several, each inside the one before) that is kept on the card under a name and goes
// when the effect ends.
struct Picture {
    EffectcyType type;
    const char* filedAs;
    Place place;
    std::vector<const char*> spines;
    bool loop = true;
    Ending ending = Ending::OnRequest;
    float seconds = 0;
    bool callsBack = false;
    const char* animation = "animation";
    const char* sound = "";
    int follower = 0;  // starts when this one ends
    bool mirrorsOwn = false;
    float speed = 1, up = 0;
};

Picture lasting(EffectcyType type, const char* filedAs, Place place, const char* spine) {
    return {.type = type, .filedAs = filedAs, .place = place, .spines = {spine}};
}

Picture passing(EffectcyType type, const char* filedAs, Place place, const char* spine, float seconds) {
    Picture picture = lasting(type, filedAs, place, spine);
    picture.ending = Ending::OfItself;
    picture.seconds = seconds;
    return picture;
}

Picture blow(EffectcyType type, const char* filedAs, std::vector<const char*> spines) {
    Picture picture = passing(type, filedAs, card, "", 1);
    picture.spines = std::move(spines);
    picture.loop = false;
    return picture;
}

Picture fallingValue(EffectcyType type, Place place, const char* spine) {
    Picture picture = passing(type, spine, place, spine, 1.5f);
    picture.callsBack = true;
    return picture;
}

Picture risingValue(EffectcyType type, Place place, const char* spine) {
    Picture picture = fallingValue(type, place, spine);
    picture.ending = Ending::OfItselfNoGuide;
    return picture;
}

std::vector<Picture> makePictures() {
    using Kind = EffectKind;
    Picture poison = lasting(Kind::Poison, "CardPoisonEffect", hp, "zhondgupaopao");
    poison.follower = Kind::PoisonRemove;
    Picture ready = lasting(Kind::Activation, "CardActivationEffect", card, "battle_cardactivation");
    ready.sound = "battle_mana_full.mp3";
    Picture blade = blow(Kind::KnifeLight, "CardKnifeLightEffect", {"daoguang"});
    blade.animation = "daoguang";
    blade.mirrorsOwn = true;
    Picture ram = blow(Kind::CollideAttack, "CardCollideAttackEffect", {"wuligongji"});
    ram.seconds = 5;
    ram.speed = 0.5f;
    ram.up = 2;
    return {
        lasting(Kind::Dizzy, "CardDizzyEffect", card, "yunxuan"),
        poison,
        passing(Kind::PoisonAction, "CardPoisonActionEffect", hp, "duwu", 2),
        passing(Kind::PoisonRemove, "CardPoisonRemoveEffect", card, "zhongdujiechu", 1.5f),
        ready,

        blade,
        blow(Kind::MagicAttack, "CardMagicAttackEffect",
             {"battle_magic_yadi", "battle_magic_mofa", "battle_magic_dd"}),
        blow(Kind::ClawAttack, "CardClawAttackEffect", {"zhua01", "zhua"}),
        ram,

        risingValue(Kind::EnhanceAttack, attack, "Attackvalue_strengthen"),
        risingValue(Kind::EnhanceArror, armour, "protectivevalue_strengthen"),
        risingValue(Kind::EnhanceHp, hp, "hp_strengthen"),
        risingValue(Kind::EnhanceMagic, cost, "guide_redzhuzi"),
        fallingValue(Kind::WeakenAttack, attack, "Attackvalue_Weaken"),
        fallingValue(Kind::WeakenArror, armour, "protectivevalue_weaken"),
        fallingValue(Kind::WeakenHp, hp, "hp_Weaken"),
        fallingValue(Kind::WeakenMagic, cost, "mana_weaken"),
    };
}

class AnimationEffect : public BaseMethod {
public:
    explicit AnimationEffect(const Picture& picture) : picture(picture) {}

    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        Node* place = picture.place(card);
        if (Spine* first =
                playFiled(card, picture.filedAs, place, picture.spines[0], picture.animation, picture.loop)) {
            first->setTimeScale(picture.speed);
            first->setPositionY(first->getPositionY() + picture.up);
            if (picture.mirrorsOwn && card->isOnOwnSide()) first->setScaleX(-1);
            Node* around = first;
            for (size_t i = 1; i < picture.spines.size(); ++i) {
                if (Spine* inner = playOn(around, picture.spines[i], picture.animation, picture.loop)) {
                    around = inner;
                }
            }
        }
        if (*picture.sound) playSound(picture.sound);
        bool guideEndsIt =
            picture.ending == Ending::OfItselfNoGuide && SceneManager::getInctanse()->m_isNewBie;
        if (picture.ending != Ending::OnRequest && !guideEndsIt)
            endLater(card, picture.seconds, picture.type);
    }

    void RemoveEfficiency(CardSprite* card) override {
        card->CardRemoveEffectSpine(picture.filedAs);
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
