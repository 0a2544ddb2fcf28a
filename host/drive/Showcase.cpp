// Shows a single layout or effect on an empty screen.
#include "host/drive/Showcase.h"

#include "Prelude.h"
#include "Tools/ParseEncryption.h"
#include "Tools/PathTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/draw/ColorLayer.h"
#include "engine/io/Files.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Skeleton.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Timeline.h"

namespace {

constexpr Color4B darkBlue{34, 36, 54, 255};

// Replaces the running scene, so both callers return their errors before they call this, and the
// old screen then stays.
Scene* openEmptyScene() {
    Scene* scene = Scene::create();
    scene->addChild(ColorLayer::create(darkBlue));
    Director::getInstance()->replaceScene(scene);
    ParseEncryption::getInstance()->Add_PlayLayer_Plist();  // loads pictures that many effects use
    return scene;
}

// Returns the animation to play if the caller has not chosen one.
std::string defaultAnimation(const Skeleton& skeleton) {
    // A single animation is taken whatever its name is. Otherwise the name is only an assumption,
    // which showEffect() still has to look up, even if the skeleton has no animations.
    return skeleton.animations.size() == 1 ? skeleton.animations.begin()->first : "animation";
}

}  // namespace

std::string showLayout(const std::string& name, float frame) {
    if (!Files::exists(name)) return "there is no such layout";
    Layouts::forget();  // the file may have changed since it was loaded
    Scene* scene = openEmptyScene();
    Node* layout = Layouts::load(name);
    const Size screen = Director::getInstance()->getVisibleSize(), size = layout->getContentSize();
    // Half of the free space goes before the layout: one that is 400 wide on a screen of 1000 is
    // placed at x = 300. A layout larger than the screen gets a negative position.
    layout->setPosition((screen.width - size.width) / 2, (screen.height - size.height) / 2);
    scene->addChild(layout);
    // Frame 0 is a valid choice, so only a negative number leaves out the timeline.
    const bool showsAnimation = frame >= 0;
    if (showsAnimation) {
        Timeline* timeline = Layouts::timeline(name);
        layout->runAction(timeline);
        timeline->stay(frame);
    }
    return "";
}

std::string showEffect(const std::string& name, const std::string& animation, bool isLight) {
    // The name comes without an extension, because the skeleton and its atlas differ only in that.
    const auto path = [&name](const char* extension) {
        return PathTools::getInstance()->convertRealPath(name + extension, PathKind::SpineAnime);
    };
    if (!Files::exists(path(".json"))) return "there is no such effect";
    const auto skeleton = Skeleton::read(path(".json"), path(".atlas"));
    if (!skeleton) return "the effect's files are corrupt";
    const std::string chosen = animation.empty() ? defaultAnimation(*skeleton) : animation;
    // If an effect has "idle" and "hit" and the caller has chosen neither, "animation" is not
    // found here and the reply lists both names.
    if (!skeleton->animations.contains(chosen)) {
        std::string names;
        for (const auto& [known, tracks] : skeleton->animations) names += " " + known;
        return "this effect has only these animations:" + names;
    }
    // Not null, because its files have just been read.
    Spine* effect = CREATE_COMMON_SPINE(name, openEmptyScene(), isLight);
    effect->playOnce(chosen);
    return "";
}
