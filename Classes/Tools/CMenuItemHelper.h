/*
 * Collects the look and the callback of a menu item, and creates the item in `build`. Building
 * changes no field, so one helper can create several items that differ only in what is set in
 * between.
 */
#pragma once

#include <string>

#include "Prelude.h"

namespace engine {
class MenuItem;
}

// A builder for menu items that consist of two pictures and a caption.
class CMenuItemHelper : public Ref {
public:
    void setImage(const std::string& normal, const std::string& selected);
    void setCaption(const std::string& text) { caption = text; }
    void setFontSize(int points) { fontSize = points; }
    // Sets the width of the caption's outline, not a font size.
    void setScribbleFontSize(int width) { outlineWidth = width; }
    void setFontIsShade(bool on) { shade = on; }
    void setFontColor3B(Color3B color) { captionColor = color; }
    void setFontScribbleColor3B(Color3B color) { outlineColor = color; }
    void setTarget(const Callback& callback) { target = callback; }

    MenuItem* build() const;

private:
    Callback target;
    std::string normalPicture, selectedPicture, caption;
    int fontSize = 20, outlineWidth = 2;
    bool shade = true;
    Color3B captionColor, outlineColor{163, 15, 23};
};
