/*
 * Runs card effects that consist of skeleton animations, driven by a table with one row per effect
 * type. `makeAnimationEffect` finds the row for a type and wraps it in an `AnimationEffect`, or
 * returns null if the table has no such type. Starting an effect files its first animation on the
 * card under the row's name, puts the inner ones into it and may schedule the end. Ending it
 * removes what is filed under that name, so start and end must use the same row.
 */
#include <array>
#include <vector>

#include "CoreFight/CardEffectcyManger.h"
#include "CoreFight/CardEffects.h"
#include "CoreFight/CardSprite.h"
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
    // No end is scheduled, so the animation stays until `RemoveEfficiency` is called from
    // elsewhere.
    OnRequest,
    OfItself,         // after its time
    OfItselfNoGuide,  // the same, but a scripted battle ends it when its text has been read
};

// One animation (or several, each inside the one before) that is kept on the card under a name and goes
// when the effect ends.
struct Picture {
    // The order of these fields matters: many rows in `pictures` fill them by position, and the
    // rows with named fields must follow the declaration order too.
    EffectcyType type;
    const char* filedAs;
    Place place;
    // The outermost comes first. At least one name is needed, because the start reads the first
    // without a test.
    std::vector<const char*> spines;
    bool loop;
    Ending ending = Ending::OnRequest;
    float seconds = 0;
    bool callsBack = false;
    const char* animation = "animation";
    const char* sound = "";
    // Zero means no follower, so a type with the value 0 cannot be used here.
    int follower = 0;  // starts when this one ends
    bool mirrorsOwn = false;
    float speed = 1, up = 0;
};

constexpr bool loops = true, once = false, tells = true, silent = false;

const std::vector<Picture>& pictures() {
    using Kind = EffectKind;
    // Built once and never changed, because each effect keeps a reference to its row instead of a
    // copy.
    static const std::vector<Picture> list{
        // Statuses
        {Kind::Dizzy, "CardDizzyEffect", card, {"yunxuan"}, loops},
        {.type = Kind::Poison,
         .filedAs = "CardPoisonEffect",
         .place = hp,
         .spines = {"zhondgupaopao"},
         .loop = loops,
         .follower = Kind::PoisonRemove},
        {Kind::PoisonAction, "CardPoisonActionEffect", hp, {"duwu"}, loops, Ending::OfItself, 2},
        {Kind::PoisonRemove,
         "CardPoisonRemoveEffect",
         card,
         {"zhongdujiechu"},
         loops,
         Ending::OfItself,
         1.5f},

        // The skill is ready
        {.type = Kind::Activation,
         .filedAs = "CardActivationEffect",
         .place = card,
         .spines = {"battle_cardactivation"},
         .loop = loops,
         .sound = "battle_mana_full.mp3"},

        // Blows
        {.type = Kind::KnifeLight,
         .filedAs = "CardKnifeLightEffect",
         .place = card,
         .spines = {"daoguang"},
         .loop = once,
         .ending = Ending::OfItself,
         .seconds = 1,
         .animation = "daoguang",
         .mirrorsOwn = true},
        {Kind::MagicAttack,
         "CardMagicAttackEffect",
         card,
         {"battle_magic_yadi", "battle_magic_mofa", "battle_magic_dd"},
         once,
         Ending::OfItself,
         1},
        {Kind::ClawAttack, "CardClawAttackEffect", card, {"zhua01", "zhua"}, once, Ending::OfItself, 1},
        {.type = Kind::CollideAttack,
         .filedAs = "CardCollideAttackEffect",
         .place = card,
         .spines = {"wuligongji"},
         .loop = once,
         .ending = Ending::OfItself,
         .seconds = 5,
         .speed = 0.5f,
         .up = 2},

        // A value rises
        {Kind::EnhanceAttack,
         "Attackvalue_strengthen",
         attack,
         {"Attackvalue_strengthen"},
         loops,
         Ending::OfItselfNoGuide,
         1.5f,
         tells},
        {Kind::EnhanceArror,
         "protectivevalue_strengthen",
         armour,
         {"protectivevalue_strengthen"},
         loops,
         Ending::OfItselfNoGuide,
         1.5f,
         tells},
        {Kind::EnhanceHp,
         "hp_strengthen",
         hp,
         {"hp_strengthen"},
         loops,
         Ending::OfItselfNoGuide,
         1.5f,
         tells},
        {Kind::EnhanceMagic,
         "guide_redzhuzi",
         cost,
         {"guide_redzhuzi"},
         loops,
         Ending::OfItselfNoGuide,
         1.5f,
         tells},

        // A value falls
        {Kind::WeakenAttack,
         "Attackvalue_Weaken",
         attack,
         {"Attackvalue_Weaken"},
         loops,
         Ending::OfItself,
         1.5f,
         tells},
        {Kind::WeakenArror,
         "protectivevalue_weaken",
         armour,
         {"protectivevalue_weaken"},
         loops,
         Ending::OfItself,
         1.5f,
         tells},
        {Kind::WeakenHp, "hp_Weaken", hp, {"hp_Weaken"}, loops, Ending::OfItself, 1.5f, tells},
        {Kind::WeakenMagic, "mana_weaken", cost, {"mana_weaken"}, loops, Ending::OfItself, 1.5f, tells},
    };
    return list;
}

class AnimationEffect : public BaseMethod {
public:
    explicit AnimationEffect(const Picture& picture) : picture(picture) {}

    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        Node* place = picture.place(card);
        // If the first animation cannot be played, the inner ones are left out too, but the sound
        // and the scheduled end still follow.
        if (Spine* first =
                playFiled(card, picture.filedAs, place, picture.spines[0], picture.animation, picture.loop)) {
            first->setTimeScale(picture.speed);
            first->setPositionY(first->getPositionY() + picture.up);
            if (picture.mirrorsOwn && isOwnCard(card)) first->setScaleX(-1);
            Node* around = first;
            // Each animation becomes the parent of the next: for `MagicAttack`,
            // "battle_magic_yadi" holds "battle_magic_mofa", which holds "battle_magic_dd". If one
            // gives null, the next goes into the last one that worked.
            for (size_t i = 1; i < picture.spines.size(); ++i) {
                if (Spine* inner = playOn(around, picture.spines[i], picture.animation, picture.loop)) {
                    around = inner;
                }
            }
        }
        if (*picture.sound) playSound(picture.sound);
        // With the newbie flag set, the four rising-value effects get no timer here. Falling
        // values use `OfItself` and still end after 1.5 seconds.
        bool guideEndsIt =
            picture.ending == Ending::OfItselfNoGuide && SceneManager::getInctanse()->m_isNewBie;
        if (picture.ending != Ending::OnRequest && !guideEndsIt)
            endLater(card, picture.seconds, picture.type);
    }

    void RemoveEfficiency(CardSprite* card) override {
        card->CardRemoveEffectSpine(picture.filedAs);
        // The card's own picture is gone before the follower starts. Ending `Poison` thus starts
        // `PoisonRemove`, which ends itself after 1.5 seconds and has no follower, so the chain
        // stops there.
        if (picture.follower) {
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectcyType(picture.follower), card,
                                                                       nullptr, nullptr);
        }
        // Comes last, so the picture is already removed when the target hears of the end.
        if (picture.callsBack) MethodCallbackTarget(card);
    }

private:
    const Picture& picture;
};

}  // namespace

Effect makeAnimationEffect(EffectcyType type) {
    for (const Picture& picture : pictures()) {
        if (picture.type == type) return std::make_unique<AnimationEffect>(picture);
    }
    return nullptr;
}
