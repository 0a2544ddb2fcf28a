#include "UI/FlagStrip.h"

#include <algorithm>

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
constexpr float holdSeconds = 0.2f, lineHeight = 100, nearestToEdge = 5;
constexpr int isCarried = 250, isChosen = 255, isOther = 100, wasLeft = 120;
constexpr int detailsZ = 5;

Button* makeFlag(const std::string& cityId, float x) {
    Button* flag = Button::create(format("tuteng_%s_qi.png", cityId));
    flag->setScale(flagScale);
    flag->setPosition(x, flagHeight);
    return flag;
}

}  // namespace

FlagStrip* FlagStrip::create(Node* bar, Size size, const std::string& carried, Choice chosen) {
    return make<FlagStrip>(bar, size, carried, std::move(chosen));
}

bool FlagStrip::init(Node* bar, Size size, const std::string& cityId, Choice callback) {
    chosen = std::move(callback);
    ScrollView* window = ScrollView::create(size);
    window->setDirection(ScrollDirection::Horizontal);
    addChild(window);
    CGameData::getInstance()->getTargetHasConquered().empty() ? addPlaceholder(window) : addFlags(window);
    leftArrow = dynamic_cast<Button*>(bindClick(bar, "btn_JTZ", [this](Ref*) { step(-1); }));
    rightArrow = dynamic_cast<Button*>(bindClick(bar, "btn_JTY", [this](Ref*) { step(1); }));
    if (rightArrow) rightArrow->setScaleX(-1);  // both have the picture of the left one
    confirm(cityId);
    return true;
}

void FlagStrip::onExit() {
    letGo();
    Node::onExit();
}

void FlagStrip::addFlags(ScrollView* window) {
    for (const CurentCityData* city : CGameData::getInstance()->getTargetHasConquered()) {
        const size_t number = flags.size();
        Button* flag = makeFlag(city->cityId, firstFlag + flagStep * static_cast<float>(number));
        flag->onTouch([this, number](Ref*, TouchPhase phase) {
            if (phase == TouchPhase::Began) press(number);
            if (phase == TouchPhase::Cancelled) letGo();
        });
        flag->onClick([this, number](Ref*) {
            playClick();
            const bool wasLong = wasHeldLong;
            letGo();
            if (!wasLong) choose(number);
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

int FlagStrip::indexOf(const std::string& cityId) const {
    const auto found = std::ranges::find(flags, cityId, &Flag::cityId);
    return found == flags.end() ? -1 : static_cast<int>(found - flags.begin());
}

void FlagStrip::mark(int flag, int opacity) {
    if (flag >= 0 && flags[static_cast<size_t>(flag)].button) {
        flags[static_cast<size_t>(flag)].button->setOpacity(opacity);
    }
}

void FlagStrip::confirm(const std::string& cityId) {
    for (int i = 0; i < static_cast<int>(flags.size()); ++i) mark(i, isOther);
    carried = selected = indexOf(cityId);
    mark(carried, isCarried);
    showArrows();
}

void FlagStrip::showArrows() {
    const int last = static_cast<int>(flags.size()) - 1;
    auto show = [](Button* arrow, bool isOpen) {
        if (!arrow) return;
        const char* picture = isOpen ? "btn_jiantou02.png" : "btn_jiantou01.png";
        arrow->loadTextureNormal(picture);
        arrow->loadTexturePressed(picture);
    };
    const bool isFree = selected < 0 && last >= 0;  // both lead to the first one
    show(leftArrow, selected > 0 || isFree);
    show(rightArrow, selected < last);
}

void FlagStrip::choose(size_t flag) {
    if (static_cast<int>(flag) == carried) return;
    mark(selected, selected == carried ? wasLeft : isOther);
    selected = static_cast<int>(flag);
    mark(selected, isChosen);
    showArrows();
    chosen(flags[flag].cityId);
}

void FlagStrip::step(int way) {
    const int next = selected < 0 ? 0 : selected + way;
    if (next >= 0 && next < static_cast<int>(flags.size())) choose(static_cast<size_t>(next));
}

// --- What a flag gives

void FlagStrip::press(size_t flag) {
    letGo();
    held = static_cast<int>(flag);
    schedule(&FlagStrip::showDetails, holdSeconds);
}

void FlagStrip::letGo() {
    unschedule(&FlagStrip::showDetails);
    if (details) details->removeFromParent();
    details = nullptr;
    wasHeldLong = false;
}

void FlagStrip::showDetails(float) {
    unschedule(&FlagStrip::showDetails);
    wasHeldLong = true;
    auto* game = CGameData::getInstance();
    const Flag& flag = flags[static_cast<size_t>(held)];
    const CurentCityData* city = game->getTargetIndexCurentCityData(flag.cityId);
    if (!city || !flag.button) return;

    const int lines = std::min(city->reputationLevel + 1, static_cast<int>(city->teamSkills.size()));
    const float below = lineHeight * static_cast<float>(std::max(lines - 1, 0));
    Node* board = Node::create();
    Node* head = addLayout(board, "junqiXQ.csb", 1);
    Node* panel = find(head, "Panel_1");
    const Size size = panel ? panel->getContentSize() : Size(240, 200);
    NineSlice* ground = NineSlice::create("panel_2.png");
    ground->setAnchorPoint({0, 0});
    ground->setPreferredSize({size.width, below + size.height});
    board->addChild(ground);
    head->setPosition(0, below);
    setPicture(panel, "Image_TT", format("tuteng_%s.png", city->cityId));
    setText(panel, "Text_MC", city->teamName);
    for (int i = 0; i < lines; ++i) {
        Node* line = addLayout(board, "junqiXQ1.csb", 1);
        setText(line, "Text_NR", game->getSkillTextFromConfig(city->teamSkills[static_cast<size_t>(i)]));
        line->setPosition(size.width / 2, below - lineHeight * static_cast<float>(i));
    }

    // Above its flag, and above the cards of the screen.
    const Size picture = flag.button->getContentSize();
    const Vec2 top = flag.button->convertToWorldSpace({picture.width / 2, picture.height});
    board->setPosition(std::max(top.x - size.width / 2, nearestToEdge), top.y);
    Node* screen = getParent();
    while (screen && !dynamic_cast<UIBaseLayer*>(screen)) screen = screen->getParent();
    if (!screen) return;
    screen->addChild(board, detailsZ);
    details = board;
}
