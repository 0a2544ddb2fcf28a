#pragma once

#include "engine/scene/Actions.h"

// Rotates a node with increasing speed, by the angle plus `spinFactor` degrees.
class SkyRotateBy : public engine::ActionInterval {
public:
    static SkyRotateBy* create(float duration, float angle, int spinFactor);
    static SkyRotateBy* create(float duration, float angleX, float angleY, int spinFactor);

    engine::Action* clone() const override;
    engine::Action* reverse() const override;
    void startWithTarget(engine::Node* node) override;
    void update(float progress) override;

private:
    engine::Vec2 m_deltaAngle, m_startAngle;
    int m_spinFactor = 0;
};
