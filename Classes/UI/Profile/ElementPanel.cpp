// The panel with the points of the six elements. Here, the player adds single points. `PointDistribution.cpp`
// is for taking back all points and distributing them again.

#include "UI/Profile/ElementPanel.h"

#include <cmath>
#include <numeric>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

namespace {

constexpr int mostPoints = 100;

// The title of an element depends on its points.
struct Title {
    int fewestPoints;
    const char* textKey;
    Color3B colour;
};
constexpr Title titles[] = {{0, "key519", {255, 255, 255}},    // "Novice"
                            {10, "key520", {24, 255, 0}},      // "Adept"
                            {25, "key521", {67, 173, 255}},    // "Expert"
                            {50, "key522", {255, 153, 43}},    // "Master"
                            {75, "key523", {255, 107, 255}}};  // "Sage"

const Title& titleOf(int points) {
    const Title* highest = titles;
    for (const Title& title : titles) {
        if (points >= title.fewestPoints) highest = &title;
    }
    return *highest;
}

// Returns the chance of a surge in percent. An element with 100 points has a chance of 50 %.
// `PlayLayer::getMagicEnergy` uses the same formula, but rounds the result.
double surgeChance(int points) {
    return points * 100.0 / (points + 100);
}

Master* player() {
    return CGameData::getInstance()->myMaster;
}

// A light on a gem. It consists of two animations, one inside the other.
struct GemLight {
    const char *outer, *inner;
    float height;  // above the middle of the gem
    bool loops;
};
constexpr GemLight glow{"interface_gembackground_01", "interface_gembackground_02", 30, true};
constexpr GemLight flash{"interface_gemupgrade_02", "interface_gemupgrade_01", 102, false};

Spine* addGemLight(Node* gem, const GemLight& look) {
    Spine* light = playSpine(look.outer, gem->getParent(),
                             {.place = gem->getPosition() + Vec2(0, look.height),
                              .z = gem->getLocalZOrder() + 1,
                              .isLight = true,
                              .loops = look.loops});
    playSpine(look.inner, light, {.place = Vec2(4, 5), .z = 100, .isLight = true, .loops = look.loops});
    return light;
}

}  // namespace

// Continues the guide, which has asked the player to raise an element.
void ElementPanel::continueTutorial() {
    if (isCurrentGuide("charactor")) continueGuide("charactor");
}

ElementPanel* ElementPanel::create() {
    return make<ElementPanel>();
}

bool ElementPanel::init() {
    if (!Layer::init()) return false;
    layout = addLayout(this, "Right.csb");
    if (Node* panel = find(layout.get(), "Panel_1")) setContentSize(panel->getContentSize());
    for (int element = 0; element < elementCount; ++element) addElement(element);
    addBars();
    refresh(Silent);
    constexpr float secondsPerStep = 0.1f;
    schedule(&ElementPanel::repeatStep, secondsPerStep);  // changes points while a button is held
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &ElementPanel::UpDateUserInfo, "UPDATEUSERINFORMATION");
    center->addObserver(this, &ElementPanel::UpDateUILayer, "UpDateElementMasteryLayer");
    return true;
}

// --- Building the panel

void ElementPanel::addElement(int element) {
    ElementView& view = views[element];
    view.title = find<Text>(layout.get(), format("Text_%d", element));
    view.titlePoints = player()->nature[element];
    addGem(view, element);
    addCells(view, element);
}

void ElementPanel::addGem(ElementView& view, int element) {
    if (Node* stone = find(layout.get(), format("sp_%d", element))) {
        const auto way = std::floor(Random::forEffects(4, 7));
        stone->runAction(forever(sequence(moveBy(1.5f, {0, way}), moveBy(1.5f, {0, -way}))));
    }
    view.gem = find(layout.get(), element == 0 ? "Image_GY" : format("Image_GY%d", element));
    if (view.gem) view.glow = addGemLight(view.gem, glow);
}

// Adds the two cells of an element next to each other. A clipping node, which is as wide as one cell, shows
// the left one. `slideCells` moves both to the left to show the right one.
void ElementPanel::addCells(ElementView& view, int element) {
    constexpr float cellHeight = 305;
    Node* place = find(layout.get(), format("ProjectNode_%d", element));
    if (!place) return;
    auto* clip = ClippingNode::create(ColorLayer::create({0, 0, 0, 0}, cellWidth, cellHeight));
    clip->setPosition(-detailX, 0);
    place->addChild(clip);
    view.detail = addLayout(clip, "xijie.csb", 12);
    view.detail->setPosition(detailX, 0);
    view.edit = addLayout(clip, "xijie1.csb", 13);
    view.edit->setPosition(editX, 0);
    view.edit->setVisible(false);

    hide(view.detail, "Text_ZSZ");
    bindQuietClick(view.detail, "btn_YSL", [this, element](Ref*) { UpElementPoint(element); });
    for (const auto& [name, step] : {std::pair{"btn_J", 1}, {"btn_JH", -1}}) {
        auto* button = find<Widget>(view.edit.get(), name);
        if (!button) continue;
        button->onTouch(
            [this, element, step](Ref*, TouchPhase phase) { touchStepButton(step, element, phase); });
    }
}

Node* ElementPanel::addBar(const char* file) {
    Node* bar = addLayout(layout, file, 10);
    moveToMarker(bar, layout, "ProjectNode_UP");
    setText(bar, "Text_SYYS", textOf("key809"));  // "Points left:"
    return bar;
}

void ElementPanel::addBars() {
    normalBar = addBar("shang1.csb");
    setText(normalBar, "Text_SYCZ", textOf("key812"));  // "Start over"
    bindClick(normalBar, "bnt_SYCZ", [this](Ref*) { startDistributing(); });

    distributingBar = addBar("shang_0.csb");
    setText(distributingBar, "Text_SYCZ", textOf("key810"));  // "Clear"
    setText(distributingBar, "Text_QD", textOf("key811"));    // "Confirm"
    bindClick(distributingBar, "bnt_SYCZ", [this](Ref*) { clearPoints(); });
    bindClick(distributingBar, "bnt_QD", [this](Ref*) { confirm(); });
    bindClick(distributingBar, "bnt_FH", [this](Ref*) { showMode(Normal); });
    distributingBar->setVisible(false);
}

// --- Updating the panel

// Returns how many points the player still has to distribute.
int ElementPanel::freePoints() const {
    auto sumOf = [](const auto& points) { return std::accumulate(points.begin(), points.end(), 0); };
    const int all = sumOf(player()->nature) + player()->natureRemain;
    return all - sumOf(draft);
}

void ElementPanel::refresh(TitleChange change) {
    const Master* owner = player();
    setText(normalBar, "Text_SYSL", std::to_string(owner->natureRemain));
    setText(normalBar, "Text_DJT", std::to_string(CGameData::getInstance()->allItems.elementRefreshItem));
    setText(distributingBar, "Text_SYSL", std::to_string(freePoints()));
    for (int element = 0; element < elementCount; ++element) {
        ElementView& view = views[element];
        const int owned = owner->nature[element], drafted = draft[element];
        setText(view.detail, "Text_ZJSZ", std::to_string(owned));
        setText(view.detail, "Text_BJL", format("%.1f%%", surgeChance(owned)));
        setShown(view.detail, "btn_YSL", owner->natureRemain > 0 && owned < mostPoints);
        setText(view.edit, "Text_ZJSZ1", std::to_string(drafted));
        showTitle(view, mode == Distributing ? drafted : owned, change);
    }
}

// Shows the title for this many points. With `Celebrated`, a higher title appears with an animation.
void ElementPanel::showTitle(ElementView& view, int now, TitleChange change) {
    Text* text = view.title;
    if (!text) return;
    const Title& title = titleOf(now);
    const bool rises = change == Celebrated && title.fewestPoints > titleOf(view.titlePoints).fewestPoints;
    view.titlePoints = now;
    auto showNewTitle = [text, &title] {
        text->setString(textOf(title.textKey));
        text->setColor(title.colour);
    };
    if (!rises) return showNewTitle();
    auto playChime = [] { playSound("common_element_mastery.mp3"); };
    text->runAction(sequence(scaleTo(0.16f, 1.2f), fadeOut(0.01f), call(playChime), call(showNewTitle),
                             fadeIn(0.07f), scaleTo(0.13f, 1.f)));
    addHalo(text);
}

// Flashes a halo behind a title.
void ElementPanel::addHalo(Node* text) {
    Sprite* halo = Sprite::create("chenghaoyun_00000.png");
    halo->setBlendFunc(BlendFunc::additive());
    halo->setOpacity(0);
    halo->setPosition(text->getPosition());
    text->getParent()->addChild(halo);
    halo->runAction(sequence(wait(0.03f), fadeIn(0.13f), wait(0.1f), fadeOut(0.1f), removeSelf()));
}

// Replaces the glow of an element's gem with a brighter light for a second.
void ElementPanel::shine(int element) {
    const ElementView& view = views[element];
    if (!view.gem || !view.glow) return;
    view.glow->setVisible(false);
    Spine* light = addGemLight(view.gem, flash);
    callAfter(1, [light = WeakPtr<Node>(light), glow = view.glow] {
        if (light) light->removeFromParent();
        if (glow) glow->setVisible(true);
    });
}

// --- Adding a point

// Asks the server to add a point to an element. All touches are blocked until the reply.
void ElementPanel::UpElementPoint(int element) {
    if (player()->natureRemain <= 0 || player()->nature[element] >= mostPoints) return;
    raisedElement = element;
    RequestData::getInstance()->send_OneElementPointUp(std::to_string(element));
}

// Runs when the server has added the point. Only the reply to this request posts "UPDATEUSERINFORMATION".
void ElementPanel::UpDateUserInfo(Ref*) {
    if (!raisedElement) return;
    playSound("common_element_lvup.mp3");
    shine(*raisedElement);
    raisedElement.reset();
    continueTutorial();
    refresh(Celebrated);
}
