#include "CoreFight/Board/SpritePools.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Numbers.h"
#include "engine/base/Random.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Physics.h"

// Fragments fly up from a broken gem and fall off the screen.
void PlayLayer::boomEffect(SushiSprite* gem) {
    constexpr int fragments = 7;
    if (gem->getImgIndex() == GemColour::Attack) return;
    for (int i = 0; i < fragments; ++i) {
        auto* pool = FragmentSpritePool::getInstance();
        FragmentSprite* piece = pool->getObject();
        if (!piece) return;
        piece->build(gem->getImgIndex());
        auto* body = PhysicsBody::createCircle(piece->getSize().width / 2, {0.1f, 0.5f, 0.5f});
        body->setMass(50);
        body->setVelocity({static_cast<float>(static_cast<int>(Random::look(-350, 350))),
                           static_cast<float>(static_cast<int>(Random::look(100, 300)))});
        piece->setPhysicsBody(body);
        piece->setPosition(gem->getPosition() + boardOffset);
        addChild(piece, wordsZ);
        piece->autorelease();  // owned by the layer while it flies
        piece->runAction(sequence(wait(1), fadeOut(0.5f), call([piece, pool] {
                                      piece->retain();
                                      piece->setPhysicsBody(nullptr);
                                      piece->removeFromParent();
                                      pool->destorySprite(piece);
                                  })));
    }
}
