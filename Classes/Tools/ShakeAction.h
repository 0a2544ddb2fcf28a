#pragma once

#include "engine/scene/Actions.h"

// Shakes a node around its position. Another action may move the node at the same time.
class ShakeAction : public engine::ActionInterval {
public:
    static ShakeAction* create(float duration, float strengthX, float strengthY);

    engine::Action* clone() const override;
    engine::Action* reverse() const override { return nullptr; }
    void startWithTarget(engine::Node* node) override;
    void update(float progress) override;

private:
    engine::Vec2 m_initialPosition, m_lastPosition;
    float m_strengthX = 0, m_strengthY = 0;
};
