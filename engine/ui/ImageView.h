#pragma once

#include <optional>
#include <string>

#include "engine/ui/Widget.h"

namespace engine {

// A widget that shows a picture.
class ImageView : public Widget {
public:
    static ImageView* create(const std::string& picture = "");
    ImageView();

    // The widget takes the size of the picture, unless `setContentSize` has fixed its size. If the picture is
    // missing or the name is empty, returns false and keeps the old picture.
    bool setPicture(const std::string& name);
    const std::string& getPicture() const { return picture; }
    void setMargins(std::optional<Margins> margins);  // without margins, the whole picture is stretched
    void setFlippedX(bool on);
    void setBlendFunc(BlendFunc func);
    void draw(Renderer&, const DrawState&) override;

private:
    std::string picture;
    RefPtr<NineSlice> face;  // never null; draws nothing before `setPicture` succeeds
};

}  // namespace engine
