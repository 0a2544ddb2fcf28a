// The row of cities in the handbook: a button for each city, a frame around the marked one, and two arrows.
#include "UI/Collection/CityRow.h"

#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"

namespace {

// Gives the left edge of a city's cell inside the strip: index 0 gives 40, index 3 gives 340.
// `fill` also passes the number of cities, to get the x where the last cell ends.
float cityX(int index) {
    constexpr float firstCityX = 40, cityWidth = 100;
    return cityWidth * static_cast<float>(index) + firstCityX;
}

}  // namespace

CityRow* CityRow::create(Handlers handlers) {
    return make<CityRow>(std::move(handlers));
}

bool CityRow::init(Handlers callbacks) {
    handlers = std::move(callbacks);
    Node* layout = addLayout(this, "tujianxia.csb");
    leftArrow = addArrow(layout, "btn_JTZ", -1);
    rightArrow = addArrow(layout, "btn_JTY", 1);
    if (rightArrow) rightArrow->setScaleX(-1);  // both arrows use the picture of the left one
    strip = ScrollView::create({1090, 120});
    strip->setDirection(ScrollDirection::Horizontal);
    strip->setPosition(180, 0);
    addChild(strip);
    return true;
}

// The lambda reads `handlers` at the tap, so `init` must have stored them by then. The result may
// be null, if the layout lacks the button.
Button* CityRow::addArrow(Node* layout, const char* name, int direction) {
    Widget* arrow = bindClick(layout, name, [this, direction](Ref*) { handlers.step(direction); });
    return static_cast<Button*>(arrow);
}

void CityRow::fill(const std::vector<City>& cities) {
    strip->removeAllChildren();
    buttons.clear();
    frame = Sprite::create("pic_xuanzhong01.png");
    frame->setAnchorPoint({0, 0});
    // The negative z-order draws the frame behind the cities.
    strip->addChild(frame, -1);
    const int cityCount = static_cast<int>(cities.size());
    // A null button is kept too, so that positions in `buttons` still match city indices. `mark`
    // skips it.
    for (int i = 0; i < cityCount; ++i) buttons.emplace_back(addCity(i, cities[i]));
    // Ten cities need a width of 1040 and fit into the view of 1090; eleven need 1140 and scroll.
    strip->setInnerSize({cityX(cityCount), 100});
}

Button* CityRow::addCity(int index, const City& city) {
    Node* cell = addLayout(strip, "gundong.csb");
    cell->setScale(0.8f);
    cell->setPosition(cityX(index), 0);
    Widget* widget = bindClick(cell, "bnt_ZY", [this, index](Ref*) { handlers.chooseCity(index); });
    auto* button = static_cast<Button*>(widget);
    if (!button) return nullptr;
    const std::string totem = format("tuteng_%d.png", city.id);
    button->loadTextures(totem, totem, "");
    if (city.newCards == 0) return button;
    Node* badge = addLayout(button, "gundong_1.csb");
    // The cell's scale of 0.8 also applies to the badge, which makes this about 1.23.
    badge->setScale(1.54f);
    badge->setPosition(120, 100);
    setText(badge, "Text_SL", std::to_string(city.newCards));
    return button;
}

// Changes only the display and calls no handler, so the handbook can call it from its own handlers
// without a loop.
void CityRow::mark(int index) {
    constexpr int markedOpacity = 255, unmarkedOpacity = 120;
    constexpr float frameMargin = 52;  // from the left edge of the frame to the marked city
    for (int i = 0; i < std::ssize(buttons); ++i) {
        if (Button* button = buttons[i]) button->setOpacity(i == index ? markedOpacity : unmarkedOpacity);
    }
    // The cast comes before the subtraction, because an unsigned 0 would wrap around. An empty row
    // gives -1, which hides the frame and makes both arrow conditions false for index 0.
    const int last = static_cast<int>(buttons.size()) - 1;
    if (frame) {
        frame->setVisible(last >= 0);
        frame->setPosition(cityX(index) - frameMargin, 0);
    }
    showArrow(leftArrow, index > 0);
    showArrow(rightArrow, index < last);
}
