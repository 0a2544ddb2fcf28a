#include <algorithm>
#include <fstream>
#include <sstream>

#include "BoardFixture.h"
#include "CoreFight/SkillManage.h"
#include "engine/base/Random.h"

namespace {

std::string table(const char* name) {
    std::ifstream file(std::string(PELMIX_FOLDER) + "/assets/tables/" + name);
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
}

// Battles with the cards and skills of the game, played to the end by two computers.
class WholeBattleTest : public BoardTest, public testing::WithParamInterface<int> {
protected:
    WholeBattleTest() {
        data->cardConfig = table("card_config.json");
        data->skillConfig = table("skill_config.json");
        data->aniConfig = table("ani_config.json");
        data->createAllCardData();
        for (CardBase* card : data->allCardBase) {
            card->attack = {12};
            card->defense = {2};
            card->hp = {15};
            card->maxmp = {2};
        }
        Random::seed(static_cast<uint32_t>(GetParam()));
        isDuel = GetParam() % 2 == 0;  // with a clock, against a computer that takes its time
        data->isPvpAiFight = isDuel;
        if (isDuel) data->fightType = FightType::Ladder;
        data->pvpMaxRound = mostRounds;
        for (Master* side : {data->specialMaster, data->enemyMaster}) {
            std::vector<std::string> ids;
            for (int i = 0; i < 4; ++i) ids.push_back(any(data->allCardBase)->id);
            side->nature.fill(50);
            side->createArmy(ids, side->army, side != data->enemyMaster, {5, 5, 5, 5});
            names += (names.empty() ? "" : " against ");
            for (const std::string& id : ids) names += id + " ";
        }
    }

    template <class T>
    static T any(const std::vector<T>& list) {
        return list[Random::arc4random() % list.size()];
    }

    // What a player can do: pick for a skill that waits, cast, or exchange two gems.
    void play() {
        auto* skills = SkillManage::getInstance();
        if (skills->ISOpenTwoclick_CardSprite()) {
            std::vector<CardSprite*> free;
            for (Army* army : {battle->ownArmy, battle->enemyMaster->army}) {
                std::copy_if(army->cards.begin(), army->cards.end(), std::back_inserter(free),
                             [](CardSprite* card) { return card->isLive && !card->isLock; });
            }
            if (!free.empty()) return battle->SelectTargetCard(any(free));
        }
        if (skills->ISOpenTwoclick_SushiSprite()) {
            SushiSprite* gem = battle->sushiMatrix[Random::arc4random() % 64];
            if (!gem->isLock) drag(gem->getRow(), gem->getCol(), gem->getRow(), gem->getCol());
            return;
        }
        if (isDuel && Random::arc4random() % 50 != 0) return;  // he lets his time run out now and then
        if (!PlayLayer::m_isTouchEnable || battle->isActionOver || battle->isInputLocked || !skills->isIdle)
            return;
        for (CardSprite* card : battle->ownArmy->cards) {
            if (card->isLive && card->isCanSkill && card->ISCanUseSkill() && !PlayLayer::ISLockSkill &&
                Random::arc4random() % 2 == 0) {
                return battle->OpenTargeCP_Skill(card);
            }
        }
        battle->AILogic(nullptr);
    }

    void checkBoard() {
        for (int cell = 0; cell < board::cells; ++cell) {
            SushiSprite* gem = battle->sushiMatrix[cell];
            ASSERT_TRUE(gem) << cell;
            ASSERT_EQ(gem->getCellIndex(), cell);
            if (gem->isBusy()) continue;
            ASSERT_EQ(gem->getPosition(), battle->positionOfItem(cell / 8, cell % 8));
        }
    }

    static constexpr int mostRounds = 200;
    std::string names;
    bool isDuel = false;
};

TEST_P(WholeBattleTest, ComesToAnEnd) {
    SCOPED_TRACE(names);
    enter();
    int round = 0, waited = 0;
    while (battle->isFightActive && data->roundCount < mostRounds) {
        seconds(0.1);
        if (battle->gameStage == BattleStage::OwnAction) play();
        if (battle->isBoardSettled) checkBoard();
        if (HasFatalFailure()) return;
        waited = data->roundCount == std::exchange(round, data->roundCount) ? waited + 1 : 0;
        ASSERT_LT(waited, 3000) << "round " << round << ", stage " << battle->gameStage << ", idle "
                                << SkillManage::getInstance()->isIdle << ", shown "
                                << SkillManage::getInstance()->isSkillEffectOver << ", settled "
                                << battle->isBoardSettled << ", over " << battle->isActionOver << ", passes "
                                << battle->isTurnPass;
    }
    EXPECT_LT(data->roundCount, mostRounds);
}

INSTANTIATE_TEST_SUITE_P(Seeds, WholeBattleTest, testing::Range(1, 11));

}  // namespace
