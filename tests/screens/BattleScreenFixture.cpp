// The fixture for tests of the battle screen.
#include "BattleScreenFixture.h"

#include "Numbers.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"

// Opens the test battle and changes its cards from outside. It sets `battle` before its first
// wait, and the slot helpers and `removeCard` rely on that pointer, so it has to run first.
void BattleScreenTest::startBattle() {
    SceneManager::getInctanse()->RunScece(Stage::TestBattle);
    battle = static_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    ASSERT_TRUE(playUntil([this] { return battle->gameStage == BattleStage::OwnAction; }));
    constexpr double bannerSeconds = 1;  // the time in which a banner announces the turn
    play(bannerSeconds);
}

void BattleScreenTest::openPanel(CardSprite* card) {
    tapWithoutWaiting(card->getPosition());
}

void BattleScreenTest::reinforce(Side side, const std::vector<Reinforcement>& cards) {
    for (const auto& [card, slot] : cards) {
        // The three lists are parallel: the same index in each describes one card, so they must
        // grow together.
        data->summonCardIds.emplace_back(card);
        data->summonCardLevels.push_back(levelOfReinforcements);
        data->summonCardSlots.push_back(slot);
    }
    data->summonFromGuide = side == Side::Own;
    post("cmd_createCardIn");
}

void BattleScreenTest::removeCard(CardSprite* card) {
    battle->leaveArmy(card->isOnOwnSide() ? battle->ownArmy : battle->enemyMaster->army, card);
    card->removeFromParent();
}
