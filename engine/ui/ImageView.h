#pragma once

#include <optional>
#include <string>

#include "engine/ui/Widget.h"

namespace engine {

class ImageView : public Widget {
public:
    static ImageView* create(const std::string& picture = "");

    // The size follows the picture unless it was fixed. "" loads nothing; a missing one leaves the old.
    bool setPicture(const std::string& name);
    const std::string& getPicture() const { return picture; }
    void setMargins(std::optional<Margins> margins);  // what does not stretch; none: all does
    void setFlippedX(bool on);
    void setBlendFunc(BlendFunc func);
    void draw(Renderer&, const DrawState&) override;

private:
    NineSlice* getFace();

    std::string picture;
    RefPtr<NineSlice> face;
    std::optional<Margins> margins;
};

}  // namespace engine
