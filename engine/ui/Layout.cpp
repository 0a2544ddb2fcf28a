/*
 * Draws an optional colour and picture behind the children, and clips drawing and touches to the
 * box if `clips` is set.
 */
#include "engine/ui/Layout.h"

#include "engine/draw/Quad.h"

namespace engine {

Layout::Layout() {
    Node::setAnchorPoint({});
}

void Layout::setPicture(const std::string& name, std::optional<Margins> margins) {
    if (loadFace(background, name, margins)) setNaturalSize(background->getFrame()->getSize());
}

void Layout::visit(Renderer& renderer, const DrawState& parentState) {
    if (clips) {
        visitClipped(renderer, parentState);
    } else {
        Widget::visit(renderer, parentState);
    }
}

void Layout::draw(Renderer& renderer, const DrawState& own) {
    // The colour comes first, so it shows through transparent parts of the picture.
    if (fill) drawBox(renderer, own, {{}, getContentSize()}, *fill);
    drawFace(background, renderer, own);
}

}  // namespace engine
