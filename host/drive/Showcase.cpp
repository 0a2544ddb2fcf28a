// Shows a single layout or effect on an empty screen, and changes the gems of the current battle. The
// functions return "", or a description of the problem.
#include "host/drive/Showcase.h"

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Prelude.h"
#include "SceneManager.h"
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

Scene* openEmptyScene() {
    Scene* scene = Scene::create();
    scene->addChild(ColorLayer::create(darkBlue));
    Director::getInstance()->replaceScene(scene);
    ParseEncryption::getInstance()->Add_PlayLayer_Plist();  // loads pictures that many effects use
    return scene;
}

PlayLayer* runningBattle() {
    return dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
}

// False while gems are moving, a skill is shown or the opponent has the turn.
bool isWaitingForMove(const PlayLayer& battle) {
    return battle.isBoardSettled && PlayLayer::m_isTouchEnable && !battle.isInputLocked;
}

}  // namespace

std::string showLayout(const std::string& name, float frame) {
    if (!Files::exists(name)) return "there is no such layout";
    Layouts::forget();  // the file may have changed since it was loaded
    Scene* scene = openEmptyScene();
    Node* layout = Layouts::load(name);
    const Size screen = Director::getInstance()->getVisibleSize(), size = layout->getContentSize();
    layout->setPosition((screen.width - size.width) / 2, (screen.height - size.height) / 2);
    scene->addChild(layout);
    const bool isAnimated = frame >= 0;
    if (!isAnimated) return "";
    Timeline* timeline = Layouts::timeline(name);
    layout->runAction(timeline);
    timeline->stay(frame);
    return "";
}

std::string showEffect(const std::string& name, const std::string& animation, bool isLight) {
    const auto path = [&name](const char* extension) {
        return PathTools::getInstance()->convertRealPath(name + extension, PathKind::SpineAnime);
    };
    if (!Files::exists(path(".json"))) return "there is no such effect";
    const auto skeleton = Skeleton::read(path(".json"), path(".atlas"));
    if (!skeleton) return "the effect's files are corrupt";
    const auto& animations = skeleton->animations;
    const std::string defaultAnimation = animations.size() == 1 ? animations.begin()->first : "animation";
    const std::string chosen = animation.empty() ? defaultAnimation : animation;
    if (!animations.contains(chosen)) {
        std::string names;
        for (const auto& [known, tracks] : animations) names += " " + known;
        return "this effect has only these animations:" + names;
    }
    Scene* scene = openEmptyScene();
    constexpr Vec2 anchor{0.5f, 0.5f};
    Spine* effect = CREATE_COMMON_SPINE(name, scene, isLight, anchor);  // also adds it to the scene
    effect->setPosition(Director::getInstance()->getVisibleSize().width / 2,
                        Director::getInstance()->getVisibleSize().height / 2);
    effect->playOnce(chosen);
    return "";
}

bool isBattleBusy() {
    const PlayLayer* battle = runningBattle();
    return battle && !isWaitingForMove(*battle);
}

std::string setGems(const std::vector<std::string>& rows) {
    PlayLayer* battle = runningBattle();
    if (!battle || !isWaitingForMove(*battle)) return "no battle is waiting for a move";
    if (rows.empty() || rows.size() > board::side) return "expected one to eight rows";
    for (const std::string& row : rows) {
        if (row.size() > board::side || row.find_first_not_of("0123456.") != std::string::npos)
            return "a row can have up to eight characters: the digits 0 to 6 and \".\"";
    }
    int row = static_cast<int>(rows.size());
    for (const std::string& colours : rows) {
        --row;  // the board counts its rows from the bottom
        int column = 0;
        for (const char colour : colours) {
            SushiSprite* gem = battle->sushiMatrix[board::cellAt(row, column++)];
            if (!gem || colour == '.') continue;
            gem->setImgIndex(colour - '0');
            gem->updateIMG();
        }
    }
    return "";
}
