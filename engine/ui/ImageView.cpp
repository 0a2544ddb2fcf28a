#include "engine/ui/ImageView.h"

namespace engine {

ImageView* ImageView::create(const std::string& picture) {
    ImageView* image = make<ImageView>();
    image->setPicture(picture);
    return image;
}

NineSlice* ImageView::getFace() {
    if (!face) {
        face = NineSlice::create();
        face->setMargins(Margins{});
    }
    return face;
}

bool ImageView::setPicture(const std::string& name) {
    if (name.empty() || !loadFace(face, name, margins)) return false;
    picture = name;
    setNaturalSize(face->getFrame()->getSize());
    return true;
}

void ImageView::setMargins(std::optional<Margins> value) {
    margins = value;
    getFace()->setMargins(margins.value_or(Margins{}));
}

void ImageView::setFlippedX(bool on) {
    getFace()->setFlippedX(on);
}

void ImageView::setBlendFunc(BlendFunc func) {
    getFace()->setBlendFunc(func);
}

void ImageView::draw(Renderer& renderer, const DrawState& own) {
    drawFace(face, renderer, own);
}

}  // namespace engine
