/*
 * Sets the rotation from the angle at the start, a linear part and a quadratic part that makes it
 * accelerate.
 */
#include "Tools/SkyRotateBy.h"

#include "engine/scene/Node.h"

using namespace engine;

SkyRotateBy* SkyRotateBy::create(float duration, float angle, int spinFactor) {
    return create(duration, angle, angle, spinFactor);
}

SkyRotateBy* SkyRotateBy::create(float duration, float angleX, float angleY, int spinFactor) {
    auto* action = makeAction<SkyRotateBy>(duration);
    action->m_deltaAngle = {angleX, angleY};
    action->m_spinFactor = spinFactor;
    return action;
}

Action* SkyRotateBy::clone() const {
    return create(getDuration(), m_deltaAngle.x, m_deltaAngle.y, m_spinFactor);
}

Action* SkyRotateBy::reverse() const {
    // Both parts change sign, so the reverse action, run afterwards, returns to the start angle.
    return create(getDuration(), -m_deltaAngle.x, -m_deltaAngle.y, -m_spinFactor);
}

void SkyRotateBy::startWithTarget(Node* node) {
    ActionInterval::startWithTarget(node);
    m_startAngle = {node->getRotationSkewX(), node->getRotationSkewY()};
}

void SkyRotateBy::update(float t) {
    if (!getTarget()) return;
    // From 0, with an angle of 90 and a factor of 30, the node is at 52.5 degrees halfway and at
    // 120 at the end.
    getTarget()->setRotation(m_startAngle.x + m_deltaAngle.x * t + static_cast<float>(m_spinFactor) * t * t);
}
