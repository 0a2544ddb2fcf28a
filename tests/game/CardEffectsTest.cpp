/*
 * Plays card effects through the shared effect manager and checks what they leave behind: nodes,
 * map entries, card state, callbacks and notifications. Tests start effects on cards, let time
 * pass with playFor, and then end them or let them run out. A listener owned by the fixture
 * records callbacks and messages, while node counts under the field reveal anything that an effect
 * forgot to remove.
 */
#include "BattleFixture.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "SceneManager.h"
#include "engine/base/Faults.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Counts the whole subtree without the node itself, so a child with two children of its own counts
// as 3. A node left behind at any depth changes the result.
int countDescendants(Node* node) {
    int count = 0;
    for (Node* child : node->getChildren()) count += 1 + countDescendants(child);
    return count;
}

// Records the callbacks and messages that effects send.
struct Listener : Ref {
    void endEffect(Ref* sender) { callbackSenders.push_back(sender); }
    void continueTurn(Ref*) { ++continuedTurns; }
    void removeCard(Ref* card) { removedCard = card; }
    std::vector<Ref*> callbackSenders;
    int continuedTurns = 0;
    Ref* removedCard = nullptr;
};

class CardEffectsTest : public BattleTest {
protected:
    // Takes one of two routes. Types below FullScreenSkill get card, callback and field in a
    // single call. The others are created first, then configured, and only then put on the field.
    // The result is null if the manager creates no effect.
    BaseMethod* start(int type, CardSprite* on) {
        auto kind = EffectcyType(type);
        if (type < EffectKind::FullScreenSkill) {
            return manager->CreateSpecialEfficiency(kind, on, {listener.get(), &Listener::endEffect}, field);
        }
        BaseMethod* effect = manager->CreateSkillEfficiency(kind, on);
        if (!effect) return nullptr;
        effect->setResourse({"daoguang", "zhua", "zhua01"});
        effect->endPoint = {500, 100};
        effect->ADDMethodTarget({listener.get(), &Listener::endEffect});
        effect->effectCard = on;
        effect->ADDSpecialEfficiency(on, field);
        return effect;
    }
    void end(int type, CardSprite* on) { manager->RemoveSpecialEfficiency(EffectcyType(type), on); }

    // True if this effect calls its callback when it ends.
    static bool hasCallback(int type) {
        // The comparison needs EnhanceAttack to FullMagic to stay consecutive in the enum. A type
        // inserted between them is expected to call back too.
        return type == EffectKind::Dead || type == EffectKind::Flip || type == EffectKind::SkillAppearance ||
               (type >= EffectKind::EnhanceAttack && type <= EffectKind::FullMagic) ||
               type == EffectKind::MonomerSkill;
    }

    CardEffectcyManger* manager = CardEffectcyManger::getInstance();
    std::unique_ptr<Listener> listener = std::make_unique<Listener>();
};

// An effect can be ended at any moment, even during its first frame. Long ones still run after six seconds,
// the others have ended by themselves.
TEST_F(CardEffectsTest, EndedEffectsLeaveTheCardUnchanged) {
    for (int type = EffectKind::MyTurn; type <= EffectKind::FlightStateSkill; ++type) {
        for (double endedAfter : {0.0, 0.05, 0.3, 1.2, 6.0}) {
            SCOPED_TRACE("effect " + std::to_string(type) + " ended after " + std::to_string(endedAfter) +
                         " s");
            CardSprite* one = addCard(type % 8);
            one->dead_sound = "";
            // Counted after the card was added, so that its own nodes are part of both counts.
            const int before = countDescendants(field);
            listener->callbackSenders.clear();

            start(type, one);
            playFor(endedAfter);
            // Some effects have ended by themselves by now. Ending them once more must not call
            // back a second time, which the exact count below checks.
            end(type, one);
            playFor(4);

            EXPECT_EQ(countDescendants(field), before);
            EXPECT_TRUE(one->effectSpineMap.empty());
            EXPECT_FALSE(manager->hasEffect(EffectcyType(type), one));
            EXPECT_EQ(listener->callbackSenders.size(), hasCallback(type) ? 1u : 0u);
            EXPECT_FALSE(one->isBusy());
            // Comparing two truth values checks both directions: a leaving card must have moved,
            // and a card with another effect must be within 0.1 of its place.
            EXPECT_EQ(one->getPosition().distance(one->originPosition) < 0.1f, type != EffectKind::Leave);
            EXPECT_NEAR(one->getScale(), 1, 1e-3f);
            EXPECT_EQ(one->isVisible(), type != EffectKind::Dead);
            EXPECT_EQ(one->getOpacity(), 255);
            EXPECT_NEAR(one->costNode->getScale(), 0.7f, 1e-3f);
            one->removeFromParent();
        }
    }
}

TEST_F(CardEffectsTest, AStatusThatReturnsDuringItsEndAnimationIsShownAgain) {
    for (int type = EffectKind::Frozen; type <= EffectKind::SignHero; ++type) {
        if (type == EffectKind::PoisonAction || type == EffectKind::PoisonRemove) continue;
        CardSprite* one = addCard();
        const int before = countDescendants(field);
        start(type, one);
        EXPECT_EQ(start(type, one), nullptr) << "A card has only one effect of each type.";
        playFor(5);
        // The reference for a completely shown status. Each round below starts from this state and
        // must return to it.
        const int shown = countDescendants(field);
        EXPECT_GT(shown, before);
        for (double duration : {5.0, 0.5, 1.2, 2.2}) {
            SCOPED_TRACE("effect " + std::to_string(type) + " ended after " + std::to_string(duration) +
                         " s");
            end(type, one);
            playFor(5);
            EXPECT_EQ(countDescendants(field), before);
            start(type, one);
            playFor(duration);
            end(type, one);
            // The end animation is still under way after 0.1 seconds. Whatever it removes when it
            // finishes must not include the nodes of the status started next.
            playFor(0.1);
            start(type, one);
            playFor(5);
            EXPECT_EQ(countDescendants(field), shown);
        }
        one->removeFromParent();
    }
}

// A shield closes for 1.1 seconds. Then it glows in three layers.
TEST_F(CardEffectsTest, AShieldThatReturnsAtOnceClosesCompletely) {
    CardSprite* one = addCard();
    start(EffectKind::DivineShield, one);
    playFor(0.5);
    end(EffectKind::DivineShield, one);
    start(EffectKind::DivineShield, one);
    // After this wait, the first shield began 1.4 seconds ago and the second only 0.9. A timer
    // left over from the first would already have added the third layer. Another 0.3 seconds bring
    // the second to 1.2, past the 1.1 it needs.
    playFor(0.9);
    EXPECT_FALSE(one->shieldSpine3) << "The second shield is still closing.";
    playFor(0.3);
    EXPECT_TRUE(one->shieldSpine3);
}

TEST_F(CardEffectsTest, TheBattleIsNotifiedWhenACardDiesOrLeaves) {
    auto* center = NotificationCenter::getInstance();
    center->addObserver(listener.get(), &Listener::continueTurn, "cmd_updateturn");
    center->addObserver(listener.get(), &Listener::removeCard, "cmd_fightremovedeadcard");
    CardSprite *dying = addCard(0), *leaving = addCard(5);
    Faults::clear();

    start(EffectKind::MyTurn, dying);
    start(EffectKind::Dead, dying);
    EXPECT_FALSE(manager->hasEffect(EffectKind::MyTurn, dying));
    // Together with the next wait, this encloses the message: it must come between 1.9 and 2.1
    // seconds after the start of the death.
    playFor(1.9);
    EXPECT_EQ(listener->continuedTurns, 0);
    playFor(0.2);
    EXPECT_EQ(listener->continuedTurns, 1);
    // The callback names the card itself and comes only once, although MyTurn was started with the
    // same callback.
    EXPECT_EQ(listener->callbackSenders, std::vector<Ref*>{dying});
    for (const Faults::Fault& fault : Faults::list()) {
        EXPECT_FALSE(fault.name.ends_with("/.mp3")) << "Cards without a death sound play none.";
    }

    start(EffectKind::Leave, leaving);
    playFor(0.6);
    EXPECT_EQ(listener->removedCard, static_cast<Node*>(leaving));
    EXPECT_TRUE(leaving->isLeave);
    EXPECT_FALSE(leaving->isLive);
    EXPECT_NEAR(leaving->getPositionX(), leaving->originPosition.x + 300, 0.1f);

    start(EffectKind::Dead, leaving);
    manager->ClearEffectData();
    playFor(3);
    EXPECT_EQ(listener->continuedTurns, 1) << "Clearing all effects drops their callbacks.";
}

// The animation of a caster continues in the background, while its callback continues the cast.
TEST_F(CardEffectsTest, ACastContinuesDuringTheCastersAnimation) {
    CardSprite* one = addCard();
    for (int again = 1; again <= 2; ++again) {
        start(EffectKind::SkillAppearance, one);
        // No time has been played since the start, so the callback runs within it. The second
        // start finds the first animation unfinished and must call back as well.
        EXPECT_EQ(listener->callbackSenders.size(), static_cast<size_t>(again));
        EXPECT_EQ(listener->callbackSenders.back(), field.get());
    }
}

// The tutorial explains this effect, so it must stay on the screen.
TEST_F(CardEffectsTest, TheTutorialKeepsRaisedHitPointsHighlighted) {
    SceneManager::getInctanse()->m_isNewBie = true;
    CardSprite* one = addCard();
    start(EffectKind::EnhanceHp, one);
    start(EffectKind::WeakenHp, one);
    playFor(3);
    EXPECT_TRUE(manager->hasEffect(EffectKind::EnhanceHp, one));
    EXPECT_FALSE(manager->hasEffect(EffectKind::WeakenHp, one));
}

// These two cards have the same name.
TEST_F(CardEffectsTest, CardsThatSwapPlacesKeepTheirEffects) {
    CardSprite *left = addCard(1), *right = addCard(2);
    start(EffectKind::Dizzy, left);
    start(EffectKind::Dizzy, right);
    EXPECT_EQ(manager->TransformAIntoB(EffectKind::Dizzy, left), "Anna_1_6");
    // Both cards now carry the other's number. If effects were looked up by the current tagID,
    // ending one would remove the effect of the other card and leave this card's map filled.
    std::swap(left->tagID, right->tagID);
    for (CardSprite* one : {left, right}) {
        EXPECT_TRUE(manager->hasEffect(EffectKind::Dizzy, one));
        end(EffectKind::Dizzy, one);
        EXPECT_TRUE(one->effectSpineMap.empty());
    }
}

}  // namespace
