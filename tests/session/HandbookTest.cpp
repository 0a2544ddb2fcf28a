#include <random>

#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/Collection/Handbook.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Text.h"
#include "host/NodeTree.h"

namespace {

constexpr int manyCards = 300;
constexpr float cellWidth = 332.5f;
constexpr int allColours = 6;

// The collection screen with 300 cards: copies of the real ones under other names.
class HandbookTest : public SessionTest {
protected:
    HandbookTest() {
        logInAs({R"({"lv":20,"guidesDone":["conquer","gacha","cards"]})"});
        auto& own = game->myMaster->cards;
        const auto definitions = game->allCardBase;
        own.clear();
        for (int i = 0; i < manyCards; ++i) {
            const CardBase* definition = definitions[static_cast<size_t>(i) % 30];
            CardSprite* card = CardSprite::create(definition->id, true);
            card->setCardBase(definition);
            card->id = format("%d_card", 1000 + i);
            card->name = format("Hero %d", i);
            card->lv = 1 + i % 15;
            card->num = i % 4;
            card->initDatafromLv(false);
            own.pushBack(card);
        }
        SceneManager::getInctanse()->RunScece(Stage::Handbook);
        play(0.5f);
        table = tableBelow(SceneManager::getInctanse()->m_curLayer.get());
    }

    static TableView* tableBelow(Node* node) {
        if (auto* table = dynamic_cast<TableView*>(node)) return table;
        for (Node* child : node->getChildren()) {
            if (TableView* found = tableBelow(child)) return found;
        }
        return nullptr;
    }
    // Returns the cards that the tab and the colour filter show, in their order.
    std::vector<const CardSprite*> filtered(bool owned, int colour) const {
        std::vector<const CardSprite*> cards;
        for (const CardSprite* card : game->myMaster->cards) {
            const bool fits = colour == allColours || std::ranges::count(card->type, colour) > 0;
            if (fits && (card->num > 0) == owned) cards.push_back(card);
        }
        return cards;
    }
    static void expectCardsInPlace(TableView* table, const std::vector<const CardSprite*>& cards) {
        const float left = -table->getContentOffset().x;
        for (int i = 0; i < static_cast<int>(cards.size()); ++i) {
            const float place = cellWidth * static_cast<float>(i);
            const bool isInView =
                place + cellWidth > left + 1 && place < left + table->getViewSize().width - 1;
            TableViewCell* cell = table->cellAtIndex(i);
            ASSERT_EQ(cell != nullptr, isInView) << i;
            if (!cell) continue;
            EXPECT_EQ(cell->getPositionX(), place);
            const CardSprite* card = cards[static_cast<size_t>(i)];
            EXPECT_TRUE(findShown(cell, card->name)) << i;
            EXPECT_EQ(find<Text>(cell, levelText)->getString(), std::to_string(card->lv)) << i;
            EXPECT_EQ(find<Text>(cell, armourText)->getString(), std::to_string(card->currentArror)) << i;
        }
    }

    static void swipe(float fromX, float way) {
        constexpr float y = 400;
        Input::touch(0, TouchPhase::Began, {fromX, y});
        for (int i = 1; i <= 4; ++i) {
            Input::touch(0, TouchPhase::Moved, {fromX + way * static_cast<float>(i) / 4, y});
            Director::getInstance()->step(1.f / 60);
        }
        Input::touch(0, TouchPhase::Ended, {fromX + way, y});
    }

    TableView* table;  // the list of cards
};

TEST_F(HandbookTest, ScrollingAndFilteringKeepTheCardsInOrder) {
    std::mt19937 random(7);
    auto below = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    int colour = allColours;
    bool owned = true;
    for (int round = 0; round < 100; ++round) {
        switch (below(6)) {
            case 0:
                owned = !owned;
                tap(owned ? ownedTab : missingTab);
                break;
            case 1: {
                constexpr int filters = allColours + 1;
                int next = below(filters);
                if (next == colour) next = (next + 1) % filters;  // choosing a colour again does nothing
                tap(coloursButton);
                play(0.2f);
                tap(format("colour_%d", next));
                colour = next;
                break;
            }
            default: {
                const float x = static_cast<float>(300 + below(800));
                const float way = static_cast<float>((below(2) ? 50 : -50) * (1 + below(12)));
                swipe(x, way);
                play(static_cast<float>(below(10)) / 10);  // the list may still be gliding afterwards
            }
        }
        SCOPED_TRACE(testing::Message() << round << " colour " << colour << " owned " << owned);
        expectCardsInPlace(table, filtered(owned, colour));
        if (HasFailure()) return;
    }
}

TEST_F(HandbookTest, ClosingACardKeepsTheScrollPosition) {
    const Vec2 far{-23.5f * cellWidth, 0};
    table->setContentOffset(far);
    play(0.5f);
    constexpr Vec2 cardInTheMiddle{667, 375};
    tap(cardInTheMiddle);
    play(1);
    ASSERT_TRUE(isShown(cardBackButton));
    tap(cardBackButton);
    play(0.5f);
    EXPECT_FALSE(isShown(cardBackButton));
    EXPECT_EQ(table->getContentOffset(), far);
}

TEST_F(HandbookTest, TheColourButtonOpensAndClosesTheFilter) {
    for (bool isOpen : {true, false, true}) {
        tap(coloursButton);
        play(0.7f);
        EXPECT_EQ(isShown("colour_0"), isOpen);
    }
}

// The arrows choose the next or the previous city. This scrolls to the city's first card, and scrolling marks
// the city of the visible cards.
TEST_F(HandbookTest, TheMarkedCityMatchesTheVisibleCards) {
    tap(leftArrow);
    EXPECT_EQ(table->getContentOffset().x, 0) << "The first city is already marked.";
    tap(rightArrow);
    const float first = table->getContentOffset().x;
    EXPECT_LT(first, 0);
    tap(rightArrow);
    EXPECT_LT(table->getContentOffset().x, first);
    tap(leftArrow);
    EXPECT_EQ(table->getContentOffset().x, first);

    table->setContentOffset({0, 0});  // scrolls back like a finger
    tap(rightArrow);
    EXPECT_EQ(table->getContentOffset().x, first) << "Scrolling had marked the first city again.";
}

}  // namespace
