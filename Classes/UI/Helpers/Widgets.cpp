/*
 * Loads layouts and plays their animations, changes widgets that are found by name, and builds
 * lists. The helpers for widgets tolerate a missing one, so a screen can use them on layouts that
 * differ.
 */
#include "UI/Helpers/Widgets.h"

#include <algorithm>

#include "engine/scene/Actions.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timeline.h"

// --- Layouts

Node* addLayout(Node* parent, const std::string& file, int z) {
    Node* layout = Layouts::load(file);
    parent->addChild(layout, z);
    return layout;
}

Node* addMovingLayout(Node* parent, const std::string& file, int z) {
    Node* layout = addLayout(parent, file, z);
    playLayout(layout, file);
    return layout;
}

// `file` has to be the file from which `layout` was loaded, because the timeline is loaded
// separately and then run on the node.
Timeline* playLayout(Node* layout, const std::string& file, float from, bool loop) {
    Timeline* timeline = Layouts::timeline(file);
    layout->runAction(timeline);
    timeline->play(from, loop);
    return timeline;
}

// The box stays in the scene until `done` removes it.
void closeBox(Node* box, std::function<void()> done) {
    auto fade = [box] {
        for (Node* child : box->getChildren()) child->runAction(fadeOut(0.1f));
    };
    // The box swells and shrinks back in 0.2 seconds, then its children fade. `fade` only starts
    // their actions and returns at once, so the wait of 0.1 seconds lets them finish before `done`
    // runs.
    box->runAction(
        sequence(scaleTo(0.1f, 1.2f), scaleTo(0.1f, 1.f), call(fade), wait(0.1f), call(std::move(done))));
}

Vec2 markedPosition(Node* root, const std::string& marker) {
    const Node* node = find(root, marker);
    return node ? node->getPosition() : Vec2();
}

void moveToMarker(Node* panel, Node* root, const std::string& marker) {
    // Without the marker the panel stays where it is, whereas `markedPosition` would give {0, 0}.
    if (const Node* node = find(root, marker)) panel->setPosition(node->getPosition());
}

// --- Widgets of a layout

Node* setText(Node* root, const std::string& name, const std::string& words) {
    auto* widget = find<Widget>(root, name);
    // At most one of these casts is expected to match. They all give null for a missing widget,
    // and a widget of another kind is returned unchanged.
    if (auto* text = dynamic_cast<Text*>(widget)) text->setString(words);
    if (auto* digits = dynamic_cast<BitmapText*>(widget)) digits->setString(words);
    if (auto* button = dynamic_cast<Button*>(widget)) button->setTitleText(words);
    return widget;
}

void fitText(Node* text, float width) {
    // For a width of 200, a text 250 wide is scaled to 0.8, and one 100 wide stays at 1. The lower
    // bound of 1 prevents a division by zero for an empty text.
    if (text) text->setScale(std::min(width / std::max(text->getContentSize().width, 1.f), 1.f));
}

void setShown(Node* root, const std::string& name, bool isShown) {
    if (auto* node = find<Node>(root, name)) node->setVisible(isShown);
}

void hide(Node* root, const std::string& name) {
    setShown(root, name, false);
}

void setPicture(Node* root, const std::string& name, const std::string& file) {
    if (auto* image = find<ImageView>(root, name)) image->setPicture(file);
}

void showArrow(Button* arrow, bool isUsable) {
    if (!arrow) return;
    const char* picture = isUsable ? "btn_jiantou02.png" : "btn_jiantou01.png";
    // Both states get the same picture, so that pressing the arrow does not change its look.
    arrow->loadTextureNormal(picture);
    arrow->loadTexturePressed(picture);
}

// --- Lists

TableView* addList(Node* parent, TableViewDataSource* source, Rect area, ScrollDirection direction, int z) {
    auto* list = TableView::create(source, area.size);
    list->setDirection(direction);
    list->setTopDown(true);
    list->setPosition(area.origin);
    parent->addChild(list, z);
    return list;
}

TableViewCell* emptyCell(TableView* table) {
    TableViewCell* cell = table->dequeueCell();
    if (!cell) return TableViewCell::create();
    // A reused cell still holds the content of its previous row, which would otherwise show
    // beneath the new one.
    cell->removeAllChildren();
    return cell;
}
