// The fixture for tests of the battle screen.
#include "BattleScreenFixture.h"

#include "Numbers.h"
#include "SceneManager.h"

void BattleScreenTest::startBattle() {
    SceneManager::getInctanse()->RunScece(Stage::TestBattle);
    battle = static_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    waitUntil([this] { return battle->gameStage == BattleStage::OwnAction; });
    wait(1);  // until the banner has announced the turn
}

void BattleScreenTest::waitUntil(const std::function<bool()>& condition) {
    for (int i = 0; i < 100 && !condition(); ++i) wait(0.1);
    ASSERT_TRUE(condition());
}

void BattleScreenTest::openPanel(CardSprite* card) {
    tap(card->getPosition());
    wait(0.1);
}

void BattleScreenTest::removeCard(CardSprite* card) {
    battle->leaveArmy(card->isOnOwnSide() ? battle->ownArmy : battle->enemyMaster->army, card);
    card->removeFromParent();
}
