#include "CoreFight/Board/SpritePools.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Numbers.h"
#include "engine/base/Random.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Physics.h"

// Fragments fly up from a broken gem and fall off the screen. Attack gems break without them.
void PlayLayer::boomEffect(SushiSprite* gem) {
    constexpr int fragments = 7;
    if (gem->getImgIndex() == GemColour::Attack) return;
    auto* pool = FragmentSpritePool::getInstance();
    for (int i = 0; i < fragments; ++i) {
        FragmentSprite* fragment = pool->getObject();
        if (!fragment) return;  // there are already many on the screen
        fragment->build(gem->getImgIndex());
        auto* body = PhysicsBody::createCircle(fragment->getSize().width / 2, {0.1f, 0.5f, 0.5f});
        body->setMass(50);
        body->setVelocity({Random::forEffects(-350, 350), Random::forEffects(100, 300)});
        fragment->setPhysicsBody(body);
        fragment->setPosition(gem->getPosition() + boardOffset);
        addChild(fragment, wordsZ);
        fragment->autorelease();  // owned by the layer while it flies
        fragment->runAction(sequence(wait(1), fadeOut(0.5f), call([fragment, pool] {
                                         fragment->retain();  // for the pool, which takes it back
                                         fragment->setPhysicsBody(nullptr);
                                         fragment->removeFromParent();
                                         pool->destorySprite(fragment);
                                     })));
    }
}
