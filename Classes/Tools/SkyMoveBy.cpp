/*
 * Computes each position from the start, the progress and a quadratic bend, and shifts the start
 * by whatever else has moved the node since the last update.
 */
#include "Tools/SkyMoveBy.h"

#include "engine/scene/Node.h"

using namespace engine;

SkyMoveBy* SkyMoveBy::create(float duration, Vec2 delta, float curveLimit, float curveFactor) {
    return create(duration, Vec3(delta.x, delta.y, 0), curveLimit, curveFactor);
}

SkyMoveBy* SkyMoveBy::create(float duration, Vec3 delta, float curveLimit, float curveFactor) {
    auto* action = makeAction<SkyMoveBy>(duration);
    action->m_positionDelta = delta;
    action->m_curveLimit = curveLimit;
    action->m_curveFactor = curveFactor;
    return action;
}

Action* SkyMoveBy::clone() const {
    return create(getDuration(), m_positionDelta, m_curveLimit, m_curveFactor);
}

void SkyMoveBy::startWithTarget(Node* node) {
    ActionInterval::startWithTarget(node);
    // The sum must start at 0 on each run, or a repeated action would lose its curve.
    m_progressSum = 0;
    m_startPosition = m_previousPosition = node->getPosition3D();
}

void SkyMoveBy::update(float t) {
    if (!getTarget()) return;
    // If another action has moved the node, keep that offset.
    Vec3 now = getTarget()->getPosition3D();
    m_startPosition.x += now.x - m_previousPosition.x;
    m_startPosition.y += now.y - m_previousPosition.y;
    m_startPosition.z += now.z - m_previousPosition.z;
    m_progressSum += t;
    // The sum grows with the number of updates: with a limit of 0.5, updates at 0.1, 0.2 and 0.3
    // give 0.1, 0.3 and 0.6, so the third has no bend.
    float bend = m_progressSum < m_curveLimit ? m_curveFactor * t * t : 0;
    m_previousPosition = {m_startPosition.x + m_positionDelta.x * t + bend,
                          m_startPosition.y + m_positionDelta.y * t + bend,
                          m_startPosition.z + m_positionDelta.z * t};
    getTarget()->setPosition3D(m_previousPosition);
}
