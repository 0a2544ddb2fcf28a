// The pop-up that celebrates a newly unlocked feature. It consists of several animations and closes when the
// banner's animation has ended.
#include "UI/Hub/NewFuncOpen.h"

#include "UI/Hub/HubFeatures.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/skeleton/Spine.h"

namespace {

enum Repeat { Once, Loop };

}  // namespace

NewFuncOpen* NewFuncOpen::create(const std::string& feature) {
    return make<NewFuncOpen>(feature);
}

bool NewFuncOpen::init(const std::string& feature) {
    if (!Layer::init()) return false;
    m_newFunc = feature;
    swallowTouches(this);
    addChild(ColorLayer::create({0, 0, 0, 190}));
    initEffect();
    return true;
}

void NewFuncOpen::initEffect() {
    auto play = [this](const std::string& name, const std::string& animation, Repeat repeat) {
        Spine* spine = CREATE_CARD_SPINE(name, this);
        if (spine) spine->setAnimation(0, animation, repeat == Loop);
        return spine;
    };
    play("interfacekaiqi01_1", "animation", Loop);
    play("interfacekaiqi02_1", "animation", Loop);
    const HubFeature* feature = findFeature(m_newFunc);
    if (!feature) return leave();  // there is nothing to announce
    Spine* banner = play("interfacekaiqi03_0", feature->bannerAnimation, Once);
    play("interfacekaiqi09_1", feature->bannerAnimation, Once);
    play(feature->picture, "animation", Once);
    if (!banner) return leave();
    banner->setEndListener([this](int) { leave(); });
}

// Tells the hub to announce the next feature, and closes the pop-up. The short wait prevents the banner from
// being deleted while it still calls its end listener.
void NewFuncOpen::leave() {
    callAfter(0.1f, [this] {
        post("cmd_newfuncopen", TextObject::create(m_newFunc));
        removeFromParent();
    });
}
