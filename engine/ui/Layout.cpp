#include "engine/ui/Layout.h"

#include "engine/draw/Quad.h"

namespace engine {

Layout::Layout() {
    Node::setAnchorPoint({});
}

void Layout::setPicture(const std::string& name, std::optional<Margins> margins) {
    if (loadFace(ground, name, margins) && !isSizeFixed()) takeContentSize(ground->getFrame()->getSize());
}

void Layout::visit(Renderer& renderer, const DrawState& above) {
    if (clips) {
        visitClipped(renderer, above);
    } else {
        Widget::visit(renderer, above);
    }
}

void Layout::draw(Renderer& renderer, const DrawState& own) {
    if (fill) drawBox(renderer, own, {{}, getContentSize()}, *fill);
    drawFace(ground, renderer, own);
}

}  // namespace engine
