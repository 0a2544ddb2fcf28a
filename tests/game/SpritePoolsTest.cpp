#include "BattleFixture.h"
#include "CoreFight/Board/SpritePools.h"

namespace {

TEST_F(BattleTest, OnlySoManySplintersFly) {
    auto* pool = FragmentSpritePool::getInstance();
    pool->clear();
    pool->build();
    std::vector<FragmentSprite*> flying;
    while (FragmentSprite* piece = pool->getObject()) flying.push_back(piece);
    EXPECT_EQ(flying.size(), 151u);
    pool->destorySprite(flying.back());
    flying.back() = pool->getObject();
    EXPECT_TRUE(flying.back());
    for (FragmentSprite* piece : flying) pool->destorySprite(piece);
    pool->clear();
}

// A broken gem shows its own kind, whatever it has shown before, and goes back after its animation.
TEST_F(BattleTest, BreakingGemsAreUsedAgain) {
    auto* pool = SuShiAnimeSpritePool::getInstance();
    pool->clear();
    pool->build();
    WeakPtr<SuShiAnimeSprite> gem = pool->getObject();
    field->addChild(gem);
    gem->autorelease();
    gem->build(6);
    seconds(1);
    EXPECT_TRUE(gem->getParent());
    seconds(0.2);
    ASSERT_TRUE(gem);
    EXPECT_FALSE(gem->getParent());
    SuShiAnimeSprite* next = pool->getObject();
    EXPECT_EQ(next, gem);
    pool->destorySprite(next);
    pool->clear();
    EXPECT_FALSE(gem);
}

}  // namespace
