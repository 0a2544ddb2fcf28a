#pragma once

#include <functional>
#include <string>

#include "UI/UIBaseLayer.h"

// What stands in for a pop-up that is not built yet: a message box that names it. When it closes, the pop-up
// tells its opener, goes, and does whatever its end would do.
void showPlainly(UIBaseLayer* popup, const std::string& name, std::function<void()> end = nullptr);

template <class Popup>
Popup* plainPopup(const std::string& name, std::function<void()> end = nullptr) {
    auto* popup = make<Popup>();
    if (popup) showPlainly(popup, name, std::move(end));
    return popup;
}
