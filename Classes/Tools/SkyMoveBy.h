#pragma once

#include "engine/scene/Actions.h"

// Moves a node by an offset, first along a curve and then in a straight line. The path becomes straight when
// the progress of the action (0 to 1), summed over all frames, reaches `curveLimit`.
class SkyMoveBy : public engine::ActionInterval {
public:
    static SkyMoveBy* create(float duration, engine::Vec2 delta, float curveLimit, float curveFactor);
    static SkyMoveBy* create(float duration, engine::Vec3 delta, float curveLimit, float curveFactor);

    engine::Action* clone() const override;
    void startWithTarget(engine::Node* node) override;
    void update(float progress) override;

private:
    float m_curveLimit = 0, m_curveFactor = 0, m_progressSum = 0;
    engine::Vec3 m_positionDelta, m_startPosition, m_previousPosition;
};
