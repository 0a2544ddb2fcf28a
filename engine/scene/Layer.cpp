/*
 * Sizes a layer once, at construction, to the director's visible size.
 */
#include "engine/scene/Layer.h"

#include "engine/scene/Director.h"

namespace engine {

Layer* Layer::create() {
    return make<Layer>();
}

Layer::Layer() {
    ignoreAnchor(true);
    // Overrides in derived classes cannot run during construction.
    Node::setAnchorPoint({0.5f, 0.5f});
    Node::setContentSize(Director::getInstance()->getVisibleSize());
}

}  // namespace engine
