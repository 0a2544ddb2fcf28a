// The celebration of a new level: what the player gains, with light effects. If a battle brings several
// levels, the celebration appears once and compares the last two.
#include "UI/Team/LevelUpLayer.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"

namespace {

// The start times of the parts of the celebration. The player can close it when all values are visible, even
// if some lights are still missing.
constexpr float secondsUntilValues = 1.6f, secondsUntilLevel = 1.7f, secondsUntilBoxes = 2;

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
    swallowTouches(this)->onTouchEnded = [this](Touch*, Event*) { close(); };
    callAfter(secondsUntilValues, [this] { canClose = true; });
    return true;
}

void LevelUpLayer::menuCallback(Ref*) {
    if (canClose) playClick();
    close();
}

void LevelUpLayer::close() {
    if (canClose) removeFromParent();
}

void LevelUpLayer::initCsb() {
    constexpr const char* layoutFile = "zhujueshengjiH.csb";
    constexpr int layoutZ = 1001;
    Node* layout = addLayout(this, layoutFile, layoutZ);
    playLayout(layout, layoutFile, 0, /*loops=*/false);
    const Master* player = CGameData::getInstance()->myMaster;
    setText(layout, "fnt_ZJDJ", std::to_string(player->lv));
    setPicture(layout, "Image_YHRW", portraitOfPlayer("zhujue_0%d_1_1.png", player->picture));
    setText(layout, "Text_QD", textOf("key507"));  // "Onwards!"
    bindQuietClick(layout, "btn_ZF", [this](Ref* button) { menuCallback(button); });
    showValues(layout);
    addLights(layout);
}

// Shows the old and new values of the maximum stamina and the current stamina, and the new element point.
void LevelUpLayer::showValues(Node* layout) {
    auto* game = CGameData::getInstance();
    const int level = game->myMaster->lv, stamina = game->myMaster->stamina;
    auto showChange = [layout](const char* before, const char* now, int from, int to) {
        setText(layout, before, std::to_string(from));
        setText(layout, now, std::to_string(to));
    };
    setText(layout, "Text_TLSX", textOf("key504"));  // "Max stamina"
    showChange("Text_SMQ0", "Text_SMH0", game->getCurrentUserMaxNum(level - 1, "stamina"),
               game->getCurrentUserMaxNum(level, "stamina"));
    setText(layout, "Text_TLZ", textOf("key505"));  // "Stamina"
    const int gift = game->getCurrentUserMaxNum(level, "lv_add_stamina");
    showChange("Text_SMQ1", "Text_SMH1", stamina - gift, stamina);
    setText(layout, "Text_ZJTF", textOf("key506"));  // "Element points"
    setText(layout, "Text_TF", "+1");                // each level brings one
}

void LevelUpLayer::addLights(Node* layout) {
    // The hero rises.
    flash("interface_themainupgrade01", this, {667, 300});
    flash("interface_themainupgrade02", this, {667, 260});
    flash("interface_themainupgrade03", this, {667, 300});
    callAfter(secondsUntilLevel, [layout] { lightLevel(layout); });
    callAfter(secondsUntilBoxes, [this, layout] {
        lightBoxes(layout);
        lightWings(layout);
    });
}

// The number of the level appears.
void LevelUpLayer::lightLevel(Node* layout) {
    flash("interface_themainupgrade04", layout, {667, 405});
    glow("interface_themainupgrade10", layout, {667, 515});
}

// The boxes with the three values light up. Each has a glow of its own.
void LevelUpLayer::lightBoxes(Node* layout) {
    constexpr std::pair<const char*, float> boxes[] = {{"interface_themainupgrade07", 205},
                                                       {"interface_themainupgrade08", 667},
                                                       {"interface_themainupgrade09", 1129}};
    for (const auto& [light, x] : boxes) {
        flash("interface_themainupgrade05", layout, {x, 195});
        glow(light, this, {x, 195});
    }
}

void LevelUpLayer::lightWings(Node* layout) {
    glow("interface_themainupgrade06", find(layout, "Image_CBZ"), {167, 120});
    Spine* right = glow("interface_themainupgrade06", find(layout, "Image_CBY"), {167, 120});
    if (right) right->setScaleX(-1);
}
