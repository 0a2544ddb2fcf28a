// The panel with the points of the six elements. Here, the player adds single points. `PointDistribution.cpp`
// is for taking back all points and distributing them again.

#include "UI/Profile/ElementPanel.h"

#include <algorithm>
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
constexpr Title titles[] = {{75, "key523", {255, 107, 255}},  // "Sage"
                            {50, "key522", {255, 153, 43}},   // "Master"
                            {25, "key521", {67, 173, 255}},   // "Expert"
                            {10, "key520", {24, 255, 0}},     // "Adept"
                            {0, "key519", {255, 255, 255}}};  // "Novice"

const Title& titleOf(int points) {
    for (const Title& title : titles) {
        if (points >= title.fewestPoints) return title;
    }
    return titles[std::size(titles) - 1];
}

// Returns the chance of a surge in percent: 50 % for 100 points. `PlayLayer::getMagicEnergy` has the same
// formula, but rounds the result.
double surgeChance(int points) {
    return points * 100.0 / (points + 100);
}

Master* player() {
    return CGameData::getInstance()->myMaster;
}

// Adds a light to a gem. It consists of two animations, one inside the other.
enum class GemLight { Always, Once };
Spine* addGemLight(Node* gem, GemLight kind) {
    const bool loops = kind == GemLight::Always;
    const char* outer = loops ? "interface_gembackground_01" : "interface_gemupgrade_02";
    const char* inner = loops ? "interface_gembackground_02" : "interface_gemupgrade_01";
    const Vec2 aboveGem{0, loops ? 30.f : 102.f};
    Spine* light = playSpine(outer, gem->getParent(),
                             {.place = gem->getPosition() + aboveGem,
                              .z = gem->getLocalZOrder() + 1,
                              .isLight = true,
                              .loops = loops});
    playSpine(inner, light, {.place = Vec2(4, 5), .z = 100, .isLight = true, .loops = loops});
    return light;
}

}  // namespace

// Tells the guide that the player has raised an element, as it asked.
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
    Element& shown = elements[static_cast<size_t>(element)];
    shown.title = find<Text>(layout.get(), format("Text_%d", element));
    shown.titlePoints = player()->nature[static_cast<size_t>(element)];
    addGem(shown, element);
    addCells(shown, element);
}

void ElementPanel::addGem(Element& shown, int element) {
    if (Node* stone = find(layout.get(), format("sp_%d", element))) {
        const auto way = std::floor(Random::forEffects(4, 7));
        stone->runAction(forever(sequence(moveBy(1.5f, {0, way}), moveBy(1.5f, {0, -way}))));
    }
    shown.gem = find(layout.get(), element == 0 ? "Image_GY" : format("Image_GY%d", element));
    if (shown.gem) shown.glow = addGemLight(shown.gem, GemLight::Always);
}

// Adds the two cells of an element next to each other. A clipping node, which is as wide as one cell, shows
// the left one. `slideCells` moves both to the left to show the right one.
void ElementPanel::addCells(Element& shown, int element) {
    constexpr float cellHeight = 305;
    Node* place = find(layout.get(), format("ProjectNode_%d", element));
    if (!place) return;
    auto* clip = ClippingNode::create(ColorLayer::create({0, 0, 0, 0}, cellWidth, cellHeight));
    clip->setPosition(-detailX, 0);
    place->addChild(clip);
    shown.detail = addLayout(clip, "xijie.csb", 12);
    shown.detail->setPosition(detailX, 0);
    shown.edit = addLayout(clip, "xijie1.csb", 13);
    shown.edit->setPosition(editX, 0);
    shown.edit->setVisible(false);

    hide(shown.detail, "Text_ZSZ");
    bindQuietClick(shown.detail, "btn_YSL", [this, element](Ref*) { UpElementPoint(element); });
    for (const auto& [name, step] : {std::pair{"btn_J", 1}, {"btn_JH", -1}}) {
        auto* button = find<Widget>(shown.edit.get(), name);
        if (!button) continue;
        button->onTouch(
            [this, element, step](Ref*, TouchPhase phase) { touchStepButton(step, element, phase); });
    }
}

Node* ElementPanel::addBar(const char* file) {
    Node* bar = addLayout(layout, file, 10);
    if (Node* place = find(layout.get(), "ProjectNode_UP")) bar->setPosition(place->getPosition());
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
    for (size_t i = 0; i < elements.size(); ++i) {
        const int owned = owner->nature[i];
        setText(elements[i].detail, "Text_ZJSZ", std::to_string(owned));
        setText(elements[i].detail, "Text_BJL", format("%.1f%%", surgeChance(owned)));
        setShown(elements[i].detail, "btn_YSL", owner->natureRemain > 0 && owned < mostPoints);
        setText(elements[i].edit, "Text_ZJSZ1", std::to_string(draft[i]));
        showTitle(elements[i], isDistributing ? draft[i] : owned, change);
    }
}

// Shows the title for this many points. With `Celebrated`, a higher title appears with an animation.
void ElementPanel::showTitle(Element& shown, int now, TitleChange change) {
    Text* text = shown.title;
    if (!text) return;
    const Title& title = titleOf(now);
    const bool rises = change == Celebrated && title.fewestPoints > titleOf(shown.titlePoints).fewestPoints;
    shown.titlePoints = now;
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

// Lets a halo flash behind a title.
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
    const Element& shown = elements[static_cast<size_t>(element)];
    if (!shown.gem || !shown.glow) return;
    shown.glow->setVisible(false);
    Spine* light = addGemLight(shown.gem, GemLight::Once);
    runAction(sequence(wait(1), call([light = WeakPtr<Node>(light), glow = shown.glow] {
                           if (light) light->removeFromParent();
                           if (glow) glow->setVisible(true);
                       })));
}

// --- Adding a point

// Asks the server to add a point to an element. The player can touch nothing until it has replied.
void ElementPanel::UpElementPoint(int element) {
    if (player()->natureRemain <= 0 || player()->nature[static_cast<size_t>(element)] >= mostPoints) return;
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
