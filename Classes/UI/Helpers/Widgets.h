#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/ui/TableView.h"

// Helpers for the layouts of screens and their widgets. The functions that take the name of a widget look for
// it below `root`. If there is no such widget, they log this and do nothing.

Node* addLayout(Node* parent, const std::string& file, int z = 0);
Node* addMovingLayout(Node* parent, const std::string& file, int z = 0);  // also starts its animation
// Plays the animation that is stored with a layout, from the given frame to its end.
Timeline* playLayout(Node* layout, const std::string& file, float from = 0, bool loop = true);
// Plays the closing animation of a box and then calls `done`.
void closeBox(Node* box, std::function<void()> done);

// Layouts contain markers: nodes at the positions of panels that have layouts of their own.
Vec2 markedPosition(Node* root, const std::string& marker);  // {0, 0} if there is no such marker
void moveToMarker(Node* panel, Node* root, const std::string& marker);

// Sets the words of a text or the title of a button.
Node* setText(Node* root, const std::string& name, const std::string& words);
// Shrinks a text that is wider than `width`. `text` may be null.
void fitText(Node* text, float width);
void setShown(Node* root, const std::string& name, bool isShown);
void hide(Node* root, const std::string& name);
// Makes an arrow next to a row look enabled or disabled. `arrow` may be null.
void showArrow(Button* arrow, bool isUsable);
void setPicture(Node* root, const std::string& name, const std::string& file);  // `name` is an `ImageView`

// Adds a list that grows to the right or downwards.
TableView* addList(Node* parent, TableViewDataSource* source, Rect area, ScrollDirection direction,
                   int z = 0);
// Returns a cell without content, reusing one that has scrolled out of view if possible.
TableViewCell* emptyCell(TableView* table);
