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

Spine* flash(const char* light, Node* parent, Vec2 place) {
    return playSpine(light, parent, {.place = place, .isLight = true});
}

Spine* glow(const char* light, Node* parent, Vec2 place) {
    return playSpine(light, parent, {.place = place, .isLight = true, .loops = true});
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
    constexpr bool loops = false;
    Node* layout = addLayout(this, layoutFile, 1001);
    playLayout(layout, layoutFile, 0, loops);
    auto* game = CGameData::getInstance();
    const Master* player = game->myMaster;
    const int level = player->lv;
    setText(layout, "fnt_ZJDJ", std::to_string(level));
    setPicture(layout, "Image_YHRW", portraitOfPlayer("zhujue_0%d_1_1.png", player->picture));
    setText(layout, "Text_QD", textOf("key507"));  // "Onwards!"
    bindQuietClick(layout, "btn_ZF", [this](Ref*) {
        if (canClose) playClick();
        menuCallback(nullptr);
    });

    // Each value is shown as it was before and as it is now.
    auto showChange = [layout](const char* before, const char* now, int from, int to) {
        setText(layout, before, std::to_string(from));
        setText(layout, now, std::to_string(to));
    };
    setText(layout, "Text_TLSX", textOf("key504"));  // the highest possible stamina
    showChange("Text_SMQ0", "Text_SMH0", game->getCurrentUserMaxNum(level - 1, "stamina"),
               game->getCurrentUserMaxNum(level, "stamina"));
    setText(layout, "Text_TLZ", textOf("key505"));  // the present stamina, which each new level raises
    const int gift = game->getCurrentUserMaxNum(level, "lv_add_stamina");
    showChange("Text_SMQ1", "Text_SMH1", player->stamina - gift, player->stamina);
    setText(layout, "Text_ZJTF", textOf("key506"));  // element points: one for every level
    setText(layout, "Text_TF", "+1");
    addLights(layout);
}

void LevelUpLayer::addLights(Node* layout) {
    // The hero rises.
    flash("interface_themainupgrade01", this, {667, 300});
    flash("interface_themainupgrade02", this, {667, 260});
    flash("interface_themainupgrade03", this, {667, 300});
    runAction(sequence(wait(1.7f), call([layout] {  // the number of the level appears
                           flash("interface_themainupgrade04", layout, {667, 405});
                           glow("interface_themainupgrade10", layout, {667, 515});
                       })));
    runAction(sequence(wait(2), call([this, layout] {
                           // The boxes with the three values
                           for (float x : {205.f, 667.f, 1129.f}) {
                               flash("interface_themainupgrade05", layout, {x, 195});
                           }
                           glow("interface_themainupgrade07", this, {205, 195});
                           glow("interface_themainupgrade08", this, {667, 195});
                           glow("interface_themainupgrade09", this, {1129, 195});
                           // The wings
                           glow("interface_themainupgrade06", find(layout, "Image_CBZ"), {167, 120});
                           Spine* right =
                               glow("interface_themainupgrade06", find(layout, "Image_CBY"), {167, 120});
                           if (right) right->setScaleX(-1);
                       })));
}
