// The circle on the card-pack screen: its effects, and the pack that opens in it.

#include "UI/Draws/PackCircle.h"

#include <algorithm>

#include "UI/ScreenTools.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Vec2 circleCentre{215, 415}, packInCircle{445, 365};  // in the panel

// One swing takes 3 x 0.06 = 0.18 s, so two swings and the rest make a cycle of 1.36 s. It repeats
// until `openPack` stops it or the pack is removed.
ActionInterval* wobble() {
    auto* once = sequence(turnTo(0.06f, 10), turnTo(0.06f, -10), turnTo(0.06f, 0));
    return forever(sequence(repeat(once, 2), wait(1)));
}

}  // namespace

// Must run before any effect or pack is shown, because they are added to `panel`.
void PackCircle::addCircle(Node* circlePanel) {
    panel = circlePanel;
    effectShow(Circle);
}

void PackCircle::showMist() {
    // The first mist is fully visible after 0.3 s, the second after 0.6 + 0.3 = 0.9 s.
    fadeInMist(Mist, 0);
    fadeInMist(MoreMist, 0.6f);
}

void PackCircle::fadeInMist(Effect mist, float delaySeconds) {
    Spine* spine = effectShow(mist);
    if (!spine) return;
    // Without this, the mist would be visible during the delay.
    spine->setOpacity(0);
    spine->runAction(sequence(wait(delaySeconds), fadeIn(0.3f)));
}

// --- The pack

void PackCircle::showPack(const char* picture) {
    effectShow(Works);
    pack = Sprite::create(picture);
    pack->setPosition(packInCircle);
    pack->runAction(wobble());
    panel->addChild(pack);
}

void PackCircle::openPack() {
    effectShow(Opens);
    if (!pack) return;
    pack->stopAllActions();
    // The wobble can stop in mid-turn, up to 10 degrees off.
    pack->setRotation(0);
}

void PackCircle::removePack() {
    if (pack) pack->removeFromParent();
    // `Opens` started just 0.1 s earlier, so it stays until `clearCircle`.
    removeEffects({MoreMist, Works});
}

void PackCircle::clearCircle() {
    // After a drag that missed the circle there is no pack, hence the null check in `removePack`.
    removePack();
    removeEffects({Mist, Opens});
}

// --- Effects

Spine* PackCircle::effectShow(Effect kind) {
    struct Look {
        Effect effect;
        const char* spine;
        Vec2 place;
        bool loops = true;
    };
    constexpr Look looks[] = {
        {.effect = Mist, .spine = "interface_effectdragyun1", .place = packInCircle},
        {.effect = MoreMist, .spine = "interface_effectdragyun2", .place = {450, 365}},
        {.effect = Circle, .spine = "interface_effectdroveguangquan", .place = circleCentre},
        {.effect = Opens, .spine = "interface_cardpackethighlight", .place = {450, 335}, .loops = false},
        {.effect = Works, .spine = "interface_effectdrove", .place = circleCentre},
    };
    // `Works` must stay the last enumerator, since it also sizes `effects`.
    static_assert(std::size(looks) == Works + 1);  // one for each effect
    const Look& look = *std::ranges::find(looks, kind, &Look::effect);
    // `effects` holds one spine per kind, so a second one would replace the pointer and leave the
    // first on screen.
    removeEffects({kind});
    Node* parent = kind == Circle ? find(panel.get(), "Node_yuan") : panel.get();
    effects[kind] = playSpine(look.spine, parent, {.place = look.place, .loops = look.loops});
    return effects[kind];
}

void PackCircle::removeEffects(std::initializer_list<Effect> kinds) {
    for (const Effect kind : kinds) {
        if (effects[kind]) effects[kind]->removeFromParent();
    }
}
