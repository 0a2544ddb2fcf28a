#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// Functions for clicks on widgets, and for blocking the touches below a pop-up. While a request is waiting
// for its reply, an overlay covers the current screen, and the screen's buttons do nothing.

// Sets the click handler of the widget `name` below `root`, and returns the widget. If there is no such
// widget, logs this and returns null. Also sets the widget's tag, unless `tag` is -1.
Widget* bindClick(Node* root, const std::string& name, Callback handler, int tag = -1);
Widget* bindClick(Node* root, const std::string& name, std::function<void(Ref*)> handler);
// Like `bindClick`, but the widget makes no sound when clicked.
Widget* bindQuietClick(Node* root, const std::string& name, std::function<void(Ref*)> handler);
Widget* keepSize(Widget* button);  // stops a button from growing while it is pressed; `button` may be null
// Adds a button without a picture. It covers `area`, in the coordinates of the parent.
Button* addInvisibleButton(Node* parent, Rect area, std::function<void(Ref*)> handler, int z = 0);

// Blocks all touches below the node, including those that have already begun.
TouchListener* swallowTouches(Node* node);
// Returns true if neither a pop-up nor a waiting request blocks the touches on this screen.
bool isUncovered(const Node* screen);
