/*
 * Checks that sprite pools hand out, take back and reuse their sprites, both directly and after an
 * animation. The pools are shared singletons, so each test rebuilds its pool first and clears it
 * at the end.
 */
#include "BattleFixture.h"
#include "CoreFight/Board/SpritePools.h"

namespace {

TEST_F(BattleTest, TheFragmentPoolHas151Sprites) {
    auto* pool = FragmentSpritePool::getInstance();
    pool->clear();
    pool->build();
    // An exhausted pool returns null, which ends the loop.
    std::vector<FragmentSprite*> inUse;
    while (FragmentSprite* fragment = pool->getObject()) inUse.push_back(fragment);
    EXPECT_EQ(inUse.size(), 151u);
    pool->destorySprite(inUse.back());
    inUse.back() = pool->getObject();
    EXPECT_TRUE(inUse.back()) << "A returned sprite can be used again.";
    for (FragmentSprite* fragment : inUse) pool->destorySprite(fragment);
    pool->clear();
}

TEST_F(BattleTest, ABreakingGemReturnsToItsPoolAfterItsAnimation) {
    auto* pool = SuShiAnimeSpritePool::getInstance();
    pool->clear();
    pool->build();
    WeakPtr<SuShiAnimeSprite> gem = pool->getObject();
    field->addChild(gem);
    gem->autorelease();
    gem->build(GemColour::Attack);
    playFor(1);
    EXPECT_TRUE(gem->getParent());
    // The animation ends between 1 and 1.2 seconds after `build`.
    playFor(0.2);
    ASSERT_TRUE(gem);
    EXPECT_FALSE(gem->getParent());
    SuShiAnimeSprite* next = pool->getObject();
    EXPECT_EQ(next, gem);
    // The sprite goes back first, so that `clear` destroys it and the weak pointer becomes empty.
    pool->destorySprite(next);
    pool->clear();
    EXPECT_FALSE(gem);
}

}  // namespace
