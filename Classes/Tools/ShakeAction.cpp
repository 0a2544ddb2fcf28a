/*
 * Moves the node to a new random offset from its resting position on each update, and compares its
 * position with the one set last to detect movement by others.
 */
#include "Tools/ShakeAction.h"

#include "engine/base/Random.h"
#include "engine/scene/Node.h"

using namespace engine;

namespace {

constexpr float endOfShaking = 0.95f;  // the progress at which the node stops shaking

}  // namespace

ShakeAction* ShakeAction::create(float duration, float strengthX, float strengthY) {
    auto* action = makeAction<ShakeAction>(duration);
    action->m_strengthX = strengthX;
    action->m_strengthY = strengthY;
    return action;
}

Action* ShakeAction::clone() const {
    return create(getDuration(), m_strengthX, m_strengthY);
}

void ShakeAction::startWithTarget(Node* node) {
    ActionInterval::startWithTarget(node);
    m_initialPosition = m_lastPosition = node->getPosition();
}

void ShakeAction::update(float t) {
    if (!getTarget()) return;
    const Vec2 now = getTarget()->getPosition();
    // If the node rests at x = 10, was last put at 13 and is now at 18, it now rests at 15.
    if (now != m_lastPosition) m_initialPosition += now - m_lastPosition;  // another action has moved it
    Vec2 offset{Random::forEffects(-m_strengthX, m_strengthX), Random::forEffects(-m_strengthY, m_strengthY)};
    // The final update has progress 1, so a completed action leaves the node without an offset.
    m_lastPosition = t > endOfShaking ? m_initialPosition : m_initialPosition + offset;
    getTarget()->setPosition(m_lastPosition);
}
