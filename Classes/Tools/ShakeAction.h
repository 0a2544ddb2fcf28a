#pragma once

#include "engine/scene/Actions.h"

// Shakes a node about its place, or about its way while others move it.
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
