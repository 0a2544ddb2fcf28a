#include "BattleFixture.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "SceneManager.h"
#include "engine/base/Faults.h"
#include "engine/base/NotificationCenter.h"

namespace {

int nodesBelow(Node* node) {
    int count = 0;
    for (Node* child : node->getChildren()) count += 1 + nodesBelow(child);
    return count;
}

struct Told : Ref {
    void end(Ref* sender) { senders.push_back(sender); }
    void turn(Ref*) { ++turns; }
    void left(Ref* card) { gone = card; }
    std::vector<Ref*> senders;
    int turns = 0;
    Ref* gone = nullptr;
};

class CardEffectsTest : public BattleTest {
protected:
    BaseMethod* start(int type, CardSprite* on) {
        auto kind = EffectcyType(type);
        if (type < EffectKind::FullScreenSkill) {
            return manager->CreateSpecialEfficiency(kind, on, {told.get(), &Told::end}, field);
        }
        BaseMethod* effect = manager->CreateSkillEfficiency(kind, on);
        if (!effect) return nullptr;
        effect->setResourse({"daoguang", "zhua", "zhua01"});
        effect->endPoint = {500, 100};
        effect->ADDMethodTarget({told.get(), &Told::end});
        effect->effectCard = on;
        effect->ADDSpecialEfficiency(on, field);
        return effect;
    }
    void end(int type, CardSprite* on) { manager->RemoveSpecialEfficiency(EffectcyType(type), on); }

    static bool tellsItsEnd(int type) {
        return type == EffectKind::Dead || type == EffectKind::Flip || type == EffectKind::SkillAppearance ||
               (type >= EffectKind::EnhanceAttack && type <= EffectKind::FullMagic) ||
               type == EffectKind::MonomerSkill;
    }

    CardEffectcyManger* manager = CardEffectcyManger::getInstance();
    std::unique_ptr<Told> told = std::make_unique<Told>();
};

// Every effect, ended after a while: at once, in the middle of its beginning, later, or by itself. Then it
// has told whoever asked, once, and the card stands as it stood.
TEST_F(CardEffectsTest, NothingStaysOnTheCard) {
    for (int type = 1; type <= 34; ++type) {
        for (double moment : {0.0, 0.05, 0.3, 1.2, 6.0}) {
            SCOPED_TRACE("effect " + std::to_string(type) + " ended after " + std::to_string(moment) + " s");
            CardSprite* one = card(type % 8);
            one->dead_sound = "";
            int before = nodesBelow(field);
            told->senders.clear();

            start(type, one);
            seconds(moment);
            end(type, one);
            seconds(4);

            EXPECT_EQ(nodesBelow(field), before);
            EXPECT_TRUE(one->effectSpineMap.empty());
            EXPECT_FALSE(manager->hasEffect(EffectcyType(type), one));
            EXPECT_EQ(told->senders.size(), tellsItsEnd(type) ? 1u : 0u);
            EXPECT_FALSE(one->isBusy());
            EXPECT_EQ(one->getPosition().distance(one->originPosition) < 0.1f, type != EffectKind::Leave);
            EXPECT_NEAR(one->getScale(), 1, 1e-3f);
            EXPECT_EQ(one->isVisible(), type != EffectKind::Dead);
            EXPECT_EQ(one->getOpacity(), 255);
            EXPECT_NEAR(one->costNode->getScale(), 0.7f, 1e-3f);
            one->removeFromParent();
        }
    }
}

// A status that comes back while its end is still being shown is shown again, and goes again.
TEST_F(CardEffectsTest, AStatusCanComeBackAtOnce) {
    for (int type = EffectKind::Frozen; type <= EffectKind::SignHero; ++type) {
        if (type == EffectKind::PoisonAction || type == EffectKind::PoisonRemove) continue;
        CardSprite* one = card();
        int before = nodesBelow(field);
        start(type, one);
        EXPECT_EQ(start(type, one), nullptr) << "only one of a kind";
        seconds(5);
        int shown = nodesBelow(field);
        EXPECT_GT(shown, before);
        for (double lasted : {5.0, 0.5, 1.2, 2.2}) {
            SCOPED_TRACE("effect " + std::to_string(type) + " came back after " + std::to_string(lasted) +
                         " s");
            end(type, one);
            seconds(5);
            EXPECT_EQ(nodesBelow(field), before);
            start(type, one);
            seconds(lasted);
            end(type, one);
            seconds(0.1);
            start(type, one);
            seconds(5);
            EXPECT_EQ(nodesBelow(field), shown);
        }
        one->removeFromParent();
    }
}

TEST_F(CardEffectsTest, TheBattleHearsOfDeathAndDesertion) {
    auto* center = NotificationCenter::getInstance();
    center->addObserver(told.get(), &Told::turn, "cmd_updateturn");
    center->addObserver(told.get(), &Told::left, "cmd_fightremovedeadcard");
    CardSprite *dying = card(0), *leaving = card(5);
    Faults::clear();

    start(EffectKind::MyTurn, dying);
    start(EffectKind::Dead, dying);
    EXPECT_FALSE(manager->hasEffect(EffectKind::MyTurn, dying));
    seconds(1.9);
    EXPECT_EQ(told->turns, 0);
    seconds(0.2);
    EXPECT_EQ(told->turns, 1);
    EXPECT_EQ(told->senders, std::vector<Ref*>{dying});
    for (const Faults::Fault& fault : Faults::list()) {
        EXPECT_FALSE(fault.name.ends_with("/.mp3")) << "who has no last cry dies in silence";
    }

    start(EffectKind::Leave, leaving);
    seconds(0.6);
    EXPECT_EQ(told->gone, static_cast<Node*>(leaving));
    EXPECT_TRUE(leaving->isLeave && !leaving->isLive);
    EXPECT_NEAR(leaving->getPositionX(), leaving->originPosition.x + 300, 0.1f);

    start(EffectKind::Dead, leaving);
    manager->ClearEffectData();
    seconds(3);
    EXPECT_EQ(told->turns, 1) << "nobody waits for it any more";
}

// A cast goes on inside the call that shows the caster.
TEST_F(CardEffectsTest, ACasterAppearsWithinTheCall) {
    CardSprite* one = card();
    for (int again = 1; again <= 2; ++again) {
        start(EffectKind::SkillAppearance, one);
        EXPECT_EQ(told->senders.size(), static_cast<size_t>(again));
        EXPECT_EQ(told->senders.back(), field.get());
    }
}

TEST_F(CardEffectsTest, AGuideLeavesRaisedValuesStanding) {
    SceneManager::getInctanse()->m_isNewBie = true;
    CardSprite* one = card();
    start(EffectKind::EnhanceHp, one);
    start(EffectKind::WeakenHp, one);
    seconds(3);
    EXPECT_TRUE(manager->hasEffect(EffectKind::EnhanceHp, one));
    EXPECT_FALSE(manager->hasEffect(EffectKind::WeakenHp, one));
    SceneManager::getInctanse()->m_isNewBie = false;
}

// Two copies of one card exchange their places: each keeps what it has.
TEST_F(CardEffectsTest, EffectsStayWithTheirCard) {
    CardSprite *left = card(1), *right = card(2);
    start(EffectKind::Dizzy, left);
    start(EffectKind::Dizzy, right);
    EXPECT_EQ(manager->TransformAIntoB(EffectKind::Dizzy, left), "Anna_1_6");
    left->cardChangeTagIdRefush(2);
    right->cardChangeTagIdRefush(1);
    std::swap(left->tagID, right->tagID);
    for (CardSprite* one : {left, right}) {
        end(EffectKind::Dizzy, one);
        EXPECT_TRUE(one->effectSpineMap.empty());
    }
}

}  // namespace
