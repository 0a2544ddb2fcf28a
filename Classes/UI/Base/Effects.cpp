// The part of `UIBaseLayer` for decoration: the moving background of a screen, and the flashes of a pop-up
// that closes.

#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/draw/Particle.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Layouts.h"

Node* UIBaseLayer::addBackground(const std::string& layoutFile) {
    constexpr bool withEffects = true;
    Node* background = bgActNodeCreate(layoutFile, withEffects);
    addChild(background);
    return background;
}

Node* UIBaseLayer::bgActNodeCreate(const std::string& layoutFile, bool withEffects) {
    Node* background = Layouts::load(layoutFile);
    playLayout(background, layoutFile);
    if (!withEffects) return background;

    auto* embers = Particle::create("fire_lizi.plist");
    embers->setPosition(677, 0);
    embers->setAutoRemoveOnFinish(false);
    embers->setDuration(-1);  // without end
    background->addChild(embers, 0);

    constexpr Vec2 eyes{663, 703};
    playSpine("interface_bgeyes", background, {.place = eyes, .z = 0, .isLight = true, .loops = true});
    return background;
}

// Starts the flashes on the screen below the pop-up. Returns the action that shrinks the pop-up and then runs
// `done`. The caller has to run this action on the pop-up at once, so that it matches the flashes.
ActionInterval* UIBaseLayer::effectTipClose(ActionInstant* done) {
    if (Node* host = getParent()) {
        auto flash = [host](const char* name) {
            return call([host, name] {
                constexpr Vec2 screenCentre{667, 375};
                playSpine(name, host, {.place = screenCentre, .z = 10000});
            });
        };
        host->runAction(
            sequence(wait(0.4f), flash("interface_close1"), wait(0.1f), flash("interface_close2")));
    }
    return sequence(scaleTo(0.3f, 1.f, 0.001f), scaleTo(0.2f, 0.f), wait(0.3f), done);
}
