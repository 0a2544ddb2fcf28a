#include "UI/Hub/NewFuncOpen.h"

#include <algorithm>
#include <iterator>

#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Vec2 middle{0.5f, 0.5f};

enum Repeat { Once, Loop };

// Feature 0 uses the animation "animation1", and so on.
constexpr const char* features[] = {"charactor", "task", "invade", "arena_pve", "pvp"};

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
    auto play = [this](const std::string& name, const std::string& motion, Repeat repeat) {
        Spine* spine = CREATE_CARD_SPINE(name, this, middle);
        if (spine) spine->setAnimation(0, motion, repeat == Loop);
        return spine;
    };
    play("interfacekaiqi01_1", "animation", Loop);
    play("interfacekaiqi02_1", "animation", Loop);
    const auto which = static_cast<int>(std::ranges::find(features, m_newFunc) - std::begin(features));
    const std::string motion = format("animation%d", which + 1);
    Spine* banner = play("interfacekaiqi03_0", motion, Once);
    play("interfacekaiqi09_1", motion, Once);
    if (which < static_cast<int>(std::size(features)))
        play(format("interfacekaiqi0%d_1", which + 4), "animation", Once);

    // When the pop-up has closed, the hub announces the next feature.
    auto leave = [this] {
        runAction(sequence(wait(0.1f), call([this] {
                               log("m_newFunc = %s", m_newFunc.c_str());
                               post("cmd_newfuncopen", TextObject::create(m_newFunc));
                               removeFromParent();
                           })));
    };
    if (!banner) return leave();
    banner->setEndListener([leave](int) { leave(); });
}
