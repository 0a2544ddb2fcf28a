#include "UI/Team/LevelUpLayer.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr const char* layoutFile = "zhujueshengjiH.csb";
constexpr float secondsUntilComplete = 1.6f;  // until the last of the three values is visible

enum Repeat { Once, Loop };

Spine* play(const char* name, Node* parent, Vec2 place, Repeat repeat = Once) {
    Spine* spine = parent ? CREATE_COMMON_SPINE(name, parent, true, {0.5f, 0.5f}) : nullptr;
    if (!spine) return nullptr;
    spine->setPosition(place);
    spine->setAnimation(0, "animation", repeat == Loop);
    return spine;
}

}  // namespace

LevelUpLayer* LevelUpLayer::create() {
    return make<LevelUpLayer>();
}

bool LevelUpLayer::init() {
    if (!Layer::init()) return false;
    initCsb();
    swallowTouches(this)->onTouchEnded = [this](Touch*, Event*) { menuCallback(nullptr); };
    runAction(sequence(wait(secondsUntilComplete), call([this] { canClose = true; })));
    return true;
}

void LevelUpLayer::menuCallback(Ref*) {
    if (canClose) removeFromParent();
}

void LevelUpLayer::initCsb() {
    Node* layout = addLayout(this, layoutFile, 1001);
    playLayout(layout, layoutFile, 0, false);
    auto* game = CGameData::getInstance();
    const Master* player = game->myMaster;
    const int level = player->lv;
    const std::pair<const char*, int> numbers[] = {
        {"Text_SMQ0", game->getCurrentUserMaxNum(level - 1, "stamina")},
        {"Text_SMH0", game->getCurrentUserMaxNum(level, "stamina")},
        {"Text_SMQ1", player->stamina - game->getCurrentUserMaxNum(level, "lv_add_stamina")},
        {"Text_SMH1", player->stamina},
        {"fnt_ZJDJ", level}};
    for (const auto& [name, number] : numbers) setText(layout, name, std::to_string(number));
    setText(layout, "Text_TLSX", textOf("key504"));
    setText(layout, "Text_TLZ", textOf("key505"));
    setText(layout, "Text_ZJTF", textOf("key506"));
    setText(layout, "Text_QD", textOf("key507"));
    setText(layout, "Text_TF", "+1");
    setPicture(layout, "Image_YHRW", portraitOfPlayer("zhujue_0%d_1_1.png", player->picture));
    bindQuietClick(layout, "btn_ZF", [this](Ref*) {
        if (canClose) playClick();
        menuCallback(nullptr);
    });
    addLights(layout);
}

void LevelUpLayer::addLights(Node* layout) {
    play("interface_themainupgrade01", this, {667, 300});
    play("interface_themainupgrade02", this, {667, 260});
    play("interface_themainupgrade03", this, {667, 300});
    runAction(sequence(wait(1.7f), call([layout] {
                           play("interface_themainupgrade04", layout, {667, 405});
                           play("interface_themainupgrade10", layout, {667, 515}, Loop);
                       })));
    runAction(sequence(wait(2), call([this, layout] {
                           for (float x : {205.f, 667.f, 1129.f}) {
                               play("interface_themainupgrade05", layout, {x, 195});
                           }
                           play("interface_themainupgrade07", this, {205, 195}, Loop);
                           play("interface_themainupgrade08", this, {667, 195}, Loop);
                           play("interface_themainupgrade09", this, {1129, 195}, Loop);
                           play("interface_themainupgrade06", find(layout, "Image_CBZ"), {167, 120}, Loop);
                           Spine* mirrored = play("interface_themainupgrade06", find(layout, "Image_CBY"),
                                                  {167, 120}, Loop);
                           if (mirrored) mirrored->setScaleX(-1);
                       })));
}
