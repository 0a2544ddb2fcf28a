// The part of `UIBaseLayer` that slides in the rows (or columns) of a list when the screen opens. Only the
// rows that are visible at first slide in, not those to which the player scrolls later.

#include <algorithm>

#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"
#include "engine/ui/TableView.h"

namespace {

constexpr float screenWidth = 1334;
constexpr float overshoot = 20;       // how far the content of a row slides past its final position
constexpr int entranceActionTag = 1;  // marks the action that slides the content in

}  // namespace

void UIBaseLayer::slideInRow(TableView* list, TableViewCell* row, float height) {
    tableViewCellShow(list, row, height, /*horizontal=*/false, /*animate=*/true);
}

void UIBaseLayer::slideInColumn(TableView* list, TableViewCell* column, float width) {
    tableViewCellShow(list, column, width, /*horizontal=*/true, /*animate=*/true);
}

void UIBaseLayer::setTableNode(TableView* table) {
    m_tableNode = table;
}

void UIBaseLayer::tableViewCellShow(TableView* table, TableViewCell* cell, float extent, bool horizontal,
                                    bool animate) {
    if (m_isCellShown) return;  // all rows that were visible at first have slid in
    setTableNode(table);        // so that the list slides out with the panels
    if (!animate || extent <= 0) return;
    const Size view = table->getViewSize();
    const int lastVisible = static_cast<int>((horizontal ? view.width : view.height) / extent);
    if (cell->getIdx() <= lastVisible) slideInContent(cell, horizontal);
    // If the list does not fill the view, this stays false, and the rows slide in again after each reload.
    m_isCellShown = cell->getIdx() >= lastVisible;
}

// Slides the children of a cell in from the right edge of the screen. Each cell starts a little later than
// the previous one.
void UIBaseLayer::slideInContent(TableViewCell* cell, bool isColumn) {
    const float secondsBetweenCells = isColumn ? 0.15f : 0.1f;
    const float slideSeconds = isColumn ? 0.08f : 0.05f;
    const float delay = static_cast<float>(cell->getIdx()) * secondsBetweenCells;
    std::erase_if(m_rows, [](const Placed& content) { return !content.node; });
    for (Node* child : cell->getChildren()) {
        const Vec2 place = placeInRow(child);
        child->stopActionByTag(entranceActionTag);
        child->setPosition(screenWidth, place.y);
        auto* entrance =
            sequence(wait(delay), moveTo(slideSeconds, place - Vec2(overshoot, 0)), moveTo(0.1f, place));
        entrance->setTag(entranceActionTag);
        child->runAction(entrance);
    }
}

// Returns the final position of a row's content. The current position may differ, because the list can be
// reloaded while its rows slide in.
Vec2 UIBaseLayer::placeInRow(Node* content) {
    const auto known = std::ranges::find(m_rows, content, [](const Placed& row) { return row.node.get(); });
    if (known != m_rows.end()) return known->place;
    m_rows.push_back({content, content->getPosition()});
    return content->getPosition();
}
