#include "UI/Profile/ElementPanel.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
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

constexpr float cellWidth = 234, cellHeight = 305;
constexpr float detailX = 36, editX = 15 + cellWidth;
constexpr int mostPoints = 100;
constexpr float secondsPerStep = 0.1f;  // while a button is held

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
    for (const Title& title : titles)
        if (points >= title.fewestPoints) return title;
    return titles[std::size(titles) - 1];
}

// Returns the chance of a surge in percent. `PlayLayer::getMagicEnergy` has the same formula, but rounds the
// result.
double surgeChance(int points) {
    return points * 100.0 / (points + 100);
}

int sumOf(const auto& points) {
    return std::accumulate(points.begin(), points.end(), 0);
}

Master* player() {
    return CGameData::getInstance()->myMaster;
}

void playSound(const char* file) {
    AudioManager::getInstance()->PlaySound(file, false);
}

// The guide asks the player to raise an element. This tells it that they have done so.
void continueTutorial() {
    if (isCurrentGuide("charactor")) continueGuide("charactor");
}

// Adds a light to a gem. It consists of two animations, one inside the other.
Spine* addGemLight(Node* gem, const char* outer, const char* inner, float height, bool loops) {
    Spine* light = playSpine(outer, gem->getParent(),
                             {.place = gem->getPosition() + Vec2(0, height),
                              .z = gem->getLocalZOrder() + 1,
                              .isLight = true,
                              .loops = loops});
    playSpine(inner, light, {.place = Vec2(4, 5), .z = 100, .isLight = true, .loops = loops});
    return light;
}

}  // namespace

ElementPanel* ElementPanel::create() {
    return make<ElementPanel>();
}

bool ElementPanel::init() {
    if (!Layer::init()) return false;
    layout = addLayout(this, "Right.csb");
    if (Node* panel = find(layout.get(), "Panel_1")) setContentSize(panel->getContentSize());
    for (int element = 0; element < count; ++element) addElement(element);
    addBars();
    refresh(Silent);
    schedule(&ElementPanel::repeatStep, secondsPerStep);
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
    constexpr bool loops = true;
    if (shown.gem)
        shown.glow =
            addGemLight(shown.gem, "interface_gembackground_01", "interface_gembackground_02", 30, loops);
}

// Only one of the two cells is visible at a time. They slide sideways behind a clipping node.
void ElementPanel::addCells(Element& shown, int element) {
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

    setShown(shown.detail, "Text_ZSZ", false);
    bindQuietClick(shown.detail, "btn_YSL", [this, element](Ref*) { UpElementPoint(element); });
    for (const auto& [name, step] : {std::pair{"btn_J", 1}, {"btn_JH", -1}}) {
        auto* button = find<Widget>(shown.edit.get(), name);
        if (!button) continue;
        button->onTouch([this, element, step](Ref*, TouchPhase phase) { hold(step, element, phase); });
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

int ElementPanel::freePoints() const {
    const int all = sumOf(player()->nature) + player()->natureRemain;
    return all - sumOf(points);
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
        setText(elements[i].edit, "Text_ZJSZ1", std::to_string(points[i]));
        showTitle(elements[i], isDistributing ? points[i] : owned, change);
    }
}

// With `Celebrated`, an animation is played if the player has reached a higher title.
void ElementPanel::showTitle(Element& shown, int now, TitleChange change) {
    Text* text = shown.title;
    if (!text) return;
    const Title& title = titleOf(now);
    const bool rises = change == Celebrated && title.fewestPoints > titleOf(shown.titlePoints).fewestPoints;
    shown.titlePoints = now;
    auto set = [text, &title] {
        text->setString(textOf(title.textKey));
        text->setColor(title.colour);
    };
    if (!rises) return set();
    text->runAction(sequence(scaleTo(0.16f, 1.2f), fadeOut(0.01f), call([text, set] {
                                 playSound("common_element_mastery.mp3");
                                 set();
                                 text->setScale(1.2f);
                             }),
                             fadeIn(0.07f), scaleTo(0.13f, 1.f)));
    Sprite* halo = Sprite::create("chenghaoyun_00000.png");
    halo->setBlendFunc(BlendFunc::additive());
    halo->setOpacity(0);
    halo->setPosition(text->getPosition());
    text->getParent()->addChild(halo);
    halo->runAction(sequence(wait(0.03f), fadeIn(0.13f), wait(0.1f), fadeOut(0.1f), removeSelf()));
}

void ElementPanel::shine(int element) {
    const Element& shown = elements[static_cast<size_t>(element)];
    if (!shown.gem || !shown.glow) return;
    shown.glow->setVisible(false);
    constexpr bool loops = false;
    Spine* light = addGemLight(shown.gem, "interface_gemupgrade_02", "interface_gemupgrade_01", 102, loops);
    runAction(sequence(wait(1), call([light = WeakPtr<Node>(light), glow = shown.glow] {
                           if (light) light->removeFromParent();
                           if (glow) glow->setVisible(true);
                       })));
}

// --- Adding a point

void ElementPanel::UpElementPoint(int element) {
    if (player()->natureRemain <= 0 || player()->nature[static_cast<size_t>(element)] >= mostPoints) return;
    raisedElement = element;
    RequestData::getInstance()->send_OneElementPointUp(std::to_string(element));
}

// Runs when the server has raised the element.
void ElementPanel::UpDateUserInfo(Ref*) {
    const auto element = std::exchange(raisedElement, std::nullopt);
    if (!element) return;
    playSound("common_element_lvup.mp3");
    shine(*element);
    continueTutorial();
    refresh(Celebrated);
}

// --- Distributing all points again

void ElementPanel::startDistributing() {
    if (std::ranges::all_of(player()->nature, [](int owned) { return owned == 0; }))
        return CreateTIPLayer(textOf("key524"));  // "You have no element points to move yet."
    if (CGameData::getInstance()->allItems.elementRefreshItem < 1)
        return CreateTIPLayer(textOf("key525"));  // "You need element powder."
    showMode(Distributing);
}

void ElementPanel::showMode(Mode mode) {
    isDistributing = mode == Distributing;
    heldElement.reset();
    points = {};
    normalBar->setVisible(!isDistributing);
    distributingBar->setVisible(isDistributing);
    dropBar(isDistributing ? distributingBar : normalBar);
    slideCells();
    refresh(Silent);
}

void ElementPanel::dropBar(Node* bar) {
    const Node* home = find(layout.get(), "ProjectNode_UP");
    const Vec2 place = home ? home->getPosition() : bar->getPosition();
    bar->stopAllActions();
    bar->setPosition(place + Vec2(0, 90));
    bar->runAction(moveTo(0.15f, place));
}

// Slides the cells of the new mode in, and the others out.
void ElementPanel::slideCells() {
    const float offset = isDistributing ? -cellWidth : 0, overshoot = isDistributing ? 20 : -20;
    for (const Element& shown : elements) {
        for (const auto& [cell, from] : {std::pair{shown.detail, detailX}, {shown.edit, editX}}) {
            if (!cell) continue;
            const bool stays = (cell == shown.edit) == isDistributing;
            const Vec2 to{from + offset, 0};
            cell->stopAllActions();
            cell->setVisible(true);
            cell->runAction(sequence(easeIn(moveTo(0.15f, to + Vec2(overshoot, 0)), 3), moveTo(0.1f, to),
                                     stays ? show() : hide()));
        }
    }
}

void ElementPanel::hold(int step, int element, TouchPhase phase) {
    if (step > 0) continueTutorial();
    if (phase == TouchPhase::Moved) return;
    if (phase == TouchPhase::Began) {
        playClick();
        heldStep = step;
        heldElement = element;
        hasStepped = false;
        return;
    }
    if (phase == TouchPhase::Ended && !hasStepped) takeStep();  // a short tap changes one point, too
    heldElement.reset();
}

void ElementPanel::repeatStep(float) {
    takeStep();
}

void ElementPanel::takeStep() {
    if (!heldElement || !isDistributing) return;
    int& changed = points[static_cast<size_t>(*heldElement)];
    const bool isPossible = heldStep > 0 ? freePoints() > 0 : changed > 0;
    if (!isPossible) return;
    hasStepped = true;
    changed += heldStep;
    playSound("common_element_lvup.mp3");
    refresh(Celebrated);
}

void ElementPanel::clearPoints() {
    points = {};
    refresh(Silent);
}

void ElementPanel::confirm() {
    sent = points;
    RequestData::getInstance()->send_UserElement({points.begin(), points.end()});
}

// Runs when the server has accepted the new distribution.
void ElementPanel::UpDateUILayer(Ref*) {
    showMode(Normal);
    for (int element = 0; element < count; ++element) {
        if (sent[static_cast<size_t>(element)] > 0) shine(element);
    }
}
