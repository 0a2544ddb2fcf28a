// A widget that shows one picture. The picture itself is drawn by a `NineSlice`, which can leave its margins
// unstretched.
#include "engine/ui/ImageView.h"

namespace engine {

ImageView* ImageView::create(const std::string& picture) {
    ImageView* image = make<ImageView>();
    image->setPicture(picture);
    return image;
}

ImageView::ImageView() : face(NineSlice::create()) {
    setMargins(std::nullopt);  // by default, `NineSlice` has margins of a third of the picture
}

bool ImageView::setPicture(const std::string& name) {
    if (name.empty() || !face->setPicture(name)) return false;
    picture = name;
    setNaturalSize(face->getFrame()->getSize());
    return true;
}

void ImageView::setMargins(std::optional<Margins> margins) {
    constexpr Margins stretchWholePicture{};
    face->setMargins(margins.value_or(stretchWholePicture));
}

void ImageView::setFlippedX(bool on) {
    face->setFlippedX(on);
}

void ImageView::setBlendFunc(BlendFunc func) {
    face->setBlendFunc(func);
}

void ImageView::draw(Renderer& renderer, const DrawState& own) {
    drawFace(face, renderer, own);
}

}  // namespace engine
