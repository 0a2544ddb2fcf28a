// The part of the handbook that keeps its cards and the row of cities below them (`CityRow`) in step. The
// code calls a city a "camp", as the card tables do.

#include <algorithm>

#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "UI/Collection/CityRow.h"
#include "UI/Collection/Handbook.h"
#include "UI/ScreenTools.h"

namespace {

int newCardsOf(int campId) {
    const auto& newCards = CGameData::getInstance()->teamCardSprites;  // despite the name, only the new cards
    return static_cast<int>(std::ranges::count(newCards, campId, &CardSprite::camp));
}

}  // namespace

void Handbook::createScroll() {
    Node* place = find(backdrop.get(), "FileNode_xia");
    if (!place) return;
    cityRow = CityRow::create({.chooseCity = [this](int camp) { chooseCamp(camp); },
                               .step = [this](int direction) { chooseCamp(markedCamp + direction); }});
    place->addChild(cityRow);
    downShow(cityRow, {0, -108}, {0, 0});
}

// Fills the row with the cities whose cards are in the handbook.
void Handbook::CreateDownBtnInfo() {
    if (markedCamp >= std::ssize(camps)) markedCamp = 0;
    if (!cityRow) return;
    std::vector<CityRow::City> cities;
    for (const Camp& camp : camps) {
        cities.push_back({.id = camp.id, .newCards = tab == Owned ? newCardsOf(camp.id) : 0});
    }
    cityRow->fill(cities);
    cityRow->mark(markedCamp);
}

void Handbook::markCamp(int index) {
    markedCamp = index;
    if (cityRow) cityRow->mark(index);
}

void Handbook::chooseCamp(int index) {
    const bool isInRow = index >= 0 && index < std::ssize(camps);
    if (!isInRow || index == markedCamp) return;
    markCamp(index);
    scollTable();
}

// Scrolls to the first card of the marked city.
void Handbook::scollTable() {
    if (camps.empty() || !table) return;
    isScrollingByCode = true;
    table->setContentOffset({-camps[markedCamp].firstCardX(), 0});
    isScrollingByCode = false;
}

// Highlights the city that the player has scrolled to: the last one whose first card has reached the left
// edge.
void Handbook::scrollViewDidScroll(ScrollView* view) {
    if (isScrollingByCode || view != table.get()) return;
    constexpr float edgeTolerance = 30;
    const float leftEdge = edgeTolerance - table->getContentOffset().x;
    const auto hasReachedEdge = [leftEdge](const Camp& camp) { return camp.firstCardX() < leftEdge; };
    const int last = static_cast<int>(std::ranges::count_if(camps, hasReachedEdge)) - 1;
    if (last >= 0 && last != markedCamp) markCamp(last);
}
