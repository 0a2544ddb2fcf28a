#include "UI/FlagStrip.h"

#include <algorithm>
#include <cstddef>

#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/NineSlice.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/ScrollView.h"

namespace {

constexpr float flagScale = 0.5f, firstFlag = 60, flagStep = 90, flagHeight = 45;
constexpr float longPressSeconds = 0.2f, lineHeight = 100, edgeMargin = 5;
constexpr int carriedOpacity = 250, selectedOpacity = 255, otherOpacity = 100;
constexpr int stillCarriedOpacity = 120;  // while another flag is selected
constexpr int detailsZ = 5;

Button* makeFlag(const std::string& cityId, float x) {
    Button* flag = Button::create(format("tuteng_%s_qi.png", cityId));
    flag->setScale(flagScale);
    flag->setPosition(x, flagHeight);
    return flag;
}

}  // namespace

void showArrow(Button* arrow, bool isUsable) {
    if (!arrow) return;
    const char* picture = isUsable ? "btn_jiantou02.png" : "btn_jiantou01.png";
    arrow->loadTextureNormal(picture);
    arrow->loadTexturePressed(picture);
}

FlagStrip* FlagStrip::create(Node* bar, Size size, const std::string& carried, Choice chosen) {
    return make<FlagStrip>(bar, size, carried, std::move(chosen));
}

bool FlagStrip::init(Node* bar, Size size, const std::string& cityId, Choice callback) {
    chosen = std::move(callback);
    ScrollView* window = ScrollView::create(size);
    window->setDirection(ScrollDirection::Horizontal);
    addChild(window);
    if (CGameData::getInstance()->getTargetHasConquered().empty()) {
        addPlaceholder(window);
    } else {
        addFlags(window);
    }
    leftArrow = dynamic_cast<Button*>(bindClick(bar, "btn_JTZ", [this](Ref*) { step(-1); }));
    rightArrow = dynamic_cast<Button*>(bindClick(bar, "btn_JTY", [this](Ref*) { step(1); }));
    if (rightArrow) rightArrow->setScaleX(-1);  // both arrows use the picture of the left one
    confirm(cityId);
    return true;
}

void FlagStrip::onExit() {
    endPress();
    Node::onExit();
}

void FlagStrip::addFlags(ScrollView* window) {
    for (const CurentCityData* city : CGameData::getInstance()->getTargetHasConquered()) {
        const size_t index = flags.size();
        Button* flag = makeFlag(city->cityId, firstFlag + flagStep * static_cast<float>(index));
        flag->onTouch([this, index](Ref*, TouchPhase phase) {
            if (phase == TouchPhase::Began) press(index);
            if (phase == TouchPhase::Cancelled) endPress();
        });
        flag->onClick([this, index](Ref*) {
            playClick();
            const bool wasLongPress = isLongPress;
            endPress();
            if (!wasLongPress) choose(index);
        });
        window->addChild(flag);
        flags.push_back({city->cityId, flag});
    }
    const float width = firstFlag + flagStep * static_cast<float>(flags.size());
    window->setInnerSize({std::max(width, window->getViewSize().width), window->getViewSize().height});
}

void FlagStrip::addPlaceholder(ScrollView* window) {
    Button* flag = makeFlag("0", firstFlag);
    flag->onClick([](Ref*) { playClick(); });
    window->addChild(flag);
}

std::optional<size_t> FlagStrip::indexOf(const std::string& cityId) const {
    const auto found = std::ranges::find(flags, cityId, &Flag::cityId);
    if (found == flags.end()) return {};
    return static_cast<size_t>(found - flags.begin());
}

void FlagStrip::setOpacityOf(size_t flag, int opacity) {
    if (flags[flag].button) flags[flag].button->setOpacity(opacity);
}

void FlagStrip::confirm(const std::string& cityId) {
    for (size_t i = 0; i < flags.size(); ++i) setOpacityOf(i, otherOpacity);
    carried = selected = indexOf(cityId);
    if (carried) setOpacityOf(*carried, carriedOpacity);
    showArrows();
}

void FlagStrip::showArrows() {
    // If no flag is selected, both arrows select the first one.
    showArrow(leftArrow, selected ? *selected > 0 : !flags.empty());
    showArrow(rightArrow, selected ? *selected + 1 < flags.size() : !flags.empty());
}

void FlagStrip::choose(size_t flag) {
    if (flag == selected) return;
    if (selected) setOpacityOf(*selected, selected == carried ? stillCarriedOpacity : otherOpacity);
    selected = flag;
    setOpacityOf(flag, selectedOpacity);
    showArrows();
    chosen(flags[flag].cityId);
}

void FlagStrip::step(int direction) {
    const auto next = selected ? static_cast<std::ptrdiff_t>(*selected) + direction : 0;
    if (next >= 0 && next < std::ssize(flags)) choose(static_cast<size_t>(next));
}

// --- The bonuses of a flag

namespace {

// Lists the bonuses that the flag already has, and those of all lower levels.
Node* createBonusBoard(const CurentCityData& city) {
    const int levels = city.reputationLevel + 1;  // level 0 has a bonus, too
    const int lines = std::min(levels, static_cast<int>(city.teamSkills.size()));
    const float headY = lineHeight * static_cast<float>(std::max(lines - 1, 0));
    Node* board = Node::create();
    Node* head = addLayout(board, "junqiXQ.csb", 1);
    head->setPosition(0, headY);
    Node* panel = find(head, "Panel_1");
    const Size headSize = panel ? panel->getContentSize() : Size(240, 200);
    setPicture(panel, "Image_TT", format("tuteng_%s.png", city.cityId));
    setText(panel, "Text_MC", city.teamName);

    board->setContentSize({headSize.width, headY + headSize.height});
    NineSlice* ground = NineSlice::create("panel_2.png");
    ground->setAnchorPoint({0, 0});
    ground->setPreferredSize(board->getContentSize());
    board->addChild(ground);
    for (int i = 0; i < lines; ++i) {
        const std::string& skill = city.teamSkills[static_cast<size_t>(i)];
        Node* line = addLayout(board, "junqiXQ1.csb", 1);
        setText(line, "Text_NR", CGameData::getInstance()->getSkillTextFromConfig(skill));
        line->setPosition(headSize.width / 2, headY - lineHeight * static_cast<float>(i));
    }
    return board;
}

}  // namespace

void FlagStrip::press(size_t flag) {
    endPress();
    pressed = flag;
    schedule(&FlagStrip::showDetails, longPressSeconds);
}

void FlagStrip::endPress() {
    unschedule(&FlagStrip::showDetails);
    if (details) details->removeFromParent();
    details = nullptr;
    isLongPress = false;
}

void FlagStrip::showDetails(float) {
    unschedule(&FlagStrip::showDetails);
    isLongPress = true;
    const Flag& flag = flags[pressed];
    const CurentCityData* city = CGameData::getInstance()->getTargetIndexCurentCityData(flag.cityId);
    // The board is a child of the screen, because it has to cover the cards of the team.
    Node* screen = getParent();
    while (screen && !dynamic_cast<UIBaseLayer*>(screen)) screen = screen->getParent();
    if (!city || !flag.button || !screen) return;

    details = createBonusBoard(*city);
    const Size picture = flag.button->getContentSize();
    const Vec2 top = flag.button->convertToWorldSpace({picture.width / 2, picture.height});
    const float left = top.x - details->getContentSize().width / 2;
    details->setPosition(std::max(left, edgeMargin), top.y);
    screen->addChild(details.get(), detailsZ);
}
