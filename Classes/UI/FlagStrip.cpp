// A row with the flags of the cities that the player has conquered. The player selects the flag that a team
// carries.

#include "UI/FlagStrip.h"

#include <algorithm>
#include <cstddef>

#include "Parse/CGameData.h"
#include "UI/FlagBonusBoard.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/ScrollView.h"

namespace {

// The flag with index i is placed at x = 60 + 90 * i, so the third flag is at 240.
constexpr float firstFlag = 60, flagStep = 90;
constexpr const char* firstCity = "0";

Button* makeFlag(const std::string& cityId, float x) {
    Button* flag = Button::create(format("tuteng_%s_qi.png", cityId));
    flag->setScale(0.5f);
    flag->setPosition(x, 45);
    return flag;
}

// Climbs from the node through its parents to the nearest `UIBaseLayer`. The result is null if
// there is none, so callers have to check it.
Node* screenAround(Node* node) {
    while (node && !dynamic_cast<UIBaseLayer*>(node)) node = node->getParent();
    return node;
}

}  // namespace

FlagStrip* FlagStrip::create(Node* bar, Size size, const std::string& carried, Choice onChoice) {
    return make<FlagStrip>(bar, size, carried, std::move(onChoice));
}

bool FlagStrip::init(Node* bar, Size size, const std::string& carriedCity, Choice callback) {
    onChoice = std::move(callback);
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
    // This has to come last: it looks up the city in `flags` and then updates the flags and both
    // arrows. It does not call `onChoice`.
    confirm(carriedCity);
    return true;
}

// The board with the bonuses is a child of the screen, not of this strip, so it would stay visible
// if the strip left during a long press.
void FlagStrip::onExit() {
    endPress();
    Node::onExit();
}

void FlagStrip::addFlags(ScrollView* window) {
    for (const CurentCityData* city : CGameData::getInstance()->getTargetHasConquered()) {
        const size_t index = flags.size();
        Button* flag = makeFlag(city->cityId, firstFlag + flagStep * static_cast<float>(index));
        // The index stays valid because flags are only ever appended to `flags`.
        flag->onTouch([this, index](Ref*, TouchPhase phase) {
            if (phase == TouchPhase::Began) press(index);
            if (phase == TouchPhase::Cancelled) endPress();
        });
        flag->onClick([this, index](Ref*) {
            playClick();
            // Read before `endPress`, which resets `held`. The release that ends a long press must
            // not select the flag as well.
            const bool wasLongPress = held && held->isLong;
            endPress();
            if (!wasLongPress) choose(index);
        });
        window->addChild(flag);
        flags.push_back({city->cityId, flag});
    }
    // Leaves one step of room after the last flag: three flags end at x = 240, and the width is 60
    // + 3 * 90 = 330. A short row is widened to the visible size.
    const float width = firstFlag + flagStep * static_cast<float>(flags.size());
    window->setInnerSize({std::max(width, window->getViewSize().width), window->getViewSize().height});
}

// Adds the first city's flag as a placeholder. It cannot be selected.
void FlagStrip::addPlaceholder(ScrollView* window) {
    Button* flag = makeFlag(firstCity, firstFlag);
    flag->onClick([](Ref*) { playClick(); });
    window->addChild(flag);
}

std::optional<size_t> FlagStrip::indexOf(const std::string& cityId) const {
    const auto found = std::ranges::find(flags, cityId, &Flag::cityId);
    if (found == flags.end()) return {};
    return static_cast<size_t>(found - flags.begin());
}

// The selected flag is nearly opaque and the others are faint. The carried flag differs slightly
// from the rest in both cases: 250 instead of 255, or 120 instead of 100.
int FlagStrip::opacityOf(size_t flag) const {
    const bool isCarried = flag == carried;
    if (flag == selected) return isCarried ? 250 : 255;
    return isCarried ? 120 : 100;
}

void FlagStrip::showSelection() {
    for (size_t i = 0; i < flags.size(); ++i) {
        if (Button* button = flags[i].button) button->setOpacity(opacityOf(i));
    }
    // If no flag is selected, both arrows select the first one.
    showArrow(leftArrow, selected ? *selected > 0 : !flags.empty());
    showArrow(rightArrow, selected ? *selected + 1 < flags.size() : !flags.empty());
}

// Marks the flag that the team carries.
void FlagStrip::confirm(const std::string& cityId) {
    // For an unknown city both become empty, so every flag gets the opacity 100.
    carried = selected = indexOf(cityId);
    showSelection();
}

// Only `selected` changes here; `carried` keeps the old flag until `confirm`. The selection is
// updated before the callback, so a `confirm` from within the callback has the last word.
void FlagStrip::choose(size_t flag) {
    if (flag == selected) return;
    selected = flag;
    showSelection();
    onChoice(flags[flag].cityId);
}

void FlagStrip::step(int direction) {
    // Signed, so that a step to the left from flag 0 gives -1 and is rejected below. Without a
    // selection the result is 0, which an empty strip rejects too.
    const auto next = selected ? static_cast<std::ptrdiff_t>(*selected) + direction : 0;
    if (next >= 0 && next < std::ssize(flags)) choose(static_cast<size_t>(next));
}

// --- A long press shows the bonuses of a flag

void FlagStrip::press(size_t flag) {
    endPress();
    held = Press{.flag = flag};
    constexpr float longPressSeconds = 0.2f;
    schedule(&FlagStrip::showDetails, longPressSeconds);
}

// Can be called when nothing is pressed, as `press` and `onExit` may do.
void FlagStrip::endPress() {
    unschedule(&FlagStrip::showDetails);
    if (details) details->removeFromParent();
    held.reset();
}

void FlagStrip::showDetails(float) {
    // A scheduled function repeats, but the board must open only once per press.
    unschedule(&FlagStrip::showDetails);
    if (!held) return;
    // Set before the checks below, so that a long press does not select the flag even if no board
    // can be shown.
    held->isLong = true;
    const Flag& flag = flags[held->flag];
    const CurentCityData* city = CGameData::getInstance()->getTargetIndexCurentCityData(flag.cityId);
    Node* screen = screenAround(this);  // the board has to cover the cards of the team
    if (!city || !flag.button || !screen) return;

    details = createFlagBonusBoard(*city);
    const Size picture = flag.button->getContentSize();
    const Vec2 top = flag.button->convertToWorldSpace({picture.width / 2, picture.height});
    // Centres the board above the flag. With a board 240 wide and a flag at x = 60, `left` is -60,
    // so the board moves to 5.
    const float left = top.x - details->getContentSize().width / 2;
    constexpr float leftEdge = 5;  // the right edge needs no check, because no flag is near it
    details->setPosition(std::max(left, leftEdge), top.y);
    screen->addChild(details, 5);
}
