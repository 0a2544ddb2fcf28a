// Scrolling and filtering the list of all cards. The player has 300 cards: copies of the real ones with other
// names.
#include <random>

#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/Collection/Handbook.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/Text.h"
#include "host/NodeTree.h"

namespace {

// Card i of the list starts at i * 332.5, so card 4 starts at 1330. The tests work out scroll
// offsets and expected places from this width.
constexpr float cellWidth = 332.5f;
constexpr int allColours = 6;  // the filter that shows every colour

class HandbookTest : public SessionTest {
protected:
    // The order matters: the log-in provides the player whose cards `addCards` replaces, and the
    // screen opens only afterwards, so that its list is built from the new cards.
    HandbookTest() {
        logInAs({R"({"lv":20,"guidesDone":["conquer","gacha","cards"]})"});
        addCards();
        open(Stage::Handbook);
        table = tableBelow(SceneManager::getInctanse()->m_curLayer.get());
    }
    // A fatal assertion cannot be used in a constructor. Here it skips the test's body, so the
    // tests can use `table` without a null check.
    void SetUp() override { ASSERT_TRUE(table) << "The screen has no list."; }

    void addCards() const {
        constexpr int manyCards = 300;
        constexpr size_t cardsOfSeveralCities = 30;  // The arrows scroll from city to city.
        auto& own = game->myMaster->cards;
        const auto definitions = game->allCardBase;
        own.clear();
        for (int i = 0; i < manyCards; ++i) {
            const CardBase* definition = definitions[static_cast<size_t>(i) % cardsOfSeveralCities];
            CardSprite* card = CardSprite::create(definition->id, /*ownSide=*/true);
            card->setCardBase(definition);
            // Cards 0, 30 and 60 share a definition, so only the id and the name tell them apart.
            // `expectCardsInPlace` relies on the name to recognise each copy.
            card->id = format("%d_card", 1000 + i);
            card->name = format("Hero %d", i);
            card->lv = 1 + i % 15;
            card->num = i % 4;  // The player owns all cards except every fourth one.
            card->initDatafromLv(/*withCityBonus=*/false);
            own.pushBack(card);
        }
    }
    // Searches depth-first, starting with the node itself, and returns the first list it meets, or
    // null if there is none.
    static TableView* tableBelow(Node* node) {
        if (auto* table = dynamic_cast<TableView*>(node)) return table;
        for (Node* child : node->getChildren()) {
            if (TableView* found = tableBelow(child)) return found;
        }
        return nullptr;
    }
    // The offset is 0 at the start of the list and becomes negative further on: at -665, two whole
    // cells have left the view.
    float scrollPosition() const { return table->getContentOffset().x; }

    TableView* table = nullptr;
};

// --- Single actions

TEST_F(HandbookTest, ClosingACardKeepsTheScrollPosition) {
    constexpr Vec2 cardInTheMiddle{667, 375};
    // The extra half cell matters: a screen that restored only whole cells would end up at another
    // offset, and the exact comparison below would fail.
    const Vec2 scrolledFarRight{-23.5f * cellWidth, 0};
    table->setContentOffset(scrolledFarRight);
    playFrame();  // adds the cards that are in view now
    tapAndWait(cardInTheMiddle);
    ASSERT_TRUE(isShown(cardBackButton));
    tapAndWait(cardBackButton);
    EXPECT_FALSE(isShown(cardBackButton));
    EXPECT_EQ(table->getContentOffset(), scrolledFarRight);
}

TEST_F(HandbookTest, TheColourButtonOpensAndClosesTheFilter) {
    for (bool isOpen : {true, false, true}) {
        tapAndWait(coloursButton);
        EXPECT_EQ(isShown("colour_0"), isOpen);
    }
}

TEST_F(HandbookTest, TheArrowsScrollToTheCardsOfTheNextOrPreviousCity) {
    tap(leftArrow);
    EXPECT_EQ(scrollPosition(), 0) << "There is nothing before the first city.";
    tap(rightArrow);
    // Measured instead of calculated, because the width of a city depends on how many of the cards
    // belong to it.
    const float secondCity = scrollPosition();
    EXPECT_LT(secondCity, 0);
    tap(rightArrow);
    EXPECT_LT(scrollPosition(), secondCity);
    tap(leftArrow);
    EXPECT_EQ(scrollPosition(), secondCity);
}

TEST_F(HandbookTest, TheArrowsStartFromTheVisibleCity) {
    tap(rightArrow);
    const float secondCity = scrollPosition();
    // Changes the offset without using the arrows. If the screen counted presses instead of
    // looking at the offset, the next press would lead past the second city.
    table->setContentOffset({0, 0});  // as if a finger had scrolled back to the first city
    tap(rightArrow);
    EXPECT_EQ(scrollPosition(), secondCity);
}

// --- Random scrolling and filtering

class RandomHandbookTest : public HandbookTest {
protected:
    // Returns 0 to limit - 1; the limit must be positive. The plain remainder gives the same
    // numbers with every standard library, which the standard's distributions do not promise.
    int randomBelow(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }

    void switchTab() {
        showsOwned = !showsOwned;
        tap(showsOwned ? ownedTab : missingTab);
    }
    void chooseAnotherColour() {
        constexpr int filters = allColours + 1;
        // The step is 1 to 6 in a circle of 7, so it never comes back to the start. From filter 6,
        // the random numbers 0 and 5 lead to (6 + 1 + 0) % 7 = 0 and (6 + 1 + 5) % 7 = 5.
        colour = (colour + 1 + randomBelow(filters - 1)) % filters;  // any filter except for the current one
        const std::string filter = format("colour_%d", colour);
        // The button toggles the filter, so the filter must be closed here. Otherwise this tap
        // would hide the colours, and the wait would fail.
        tap(coloursButton);
        awaitShown(filter);
        tap(filter);
    }
    void swipe() {
        constexpr float y = 400;
        constexpr int steps = 4;
        const auto from = static_cast<float>(300 + randomBelow(800));
        // Between 50 and 600 in either direction. For example, the random numbers 0 and 3 give -50
        // * 4 = -200, which the loop below splits into four moves of -50.
        const auto distance = static_cast<float>((randomBelow(2) ? 50 : -50) * (1 + randomBelow(12)));
        finger(TouchPhase::Began, {from, y});
        for (int i = 1; i <= steps; ++i)
            finger(TouchPhase::Moved, {from + distance * static_cast<float>(i) / steps, y});
        finger(TouchPhase::Ended, {from + distance, y});
        play(static_cast<float>(randomBelow(10)) / 10);  // the list may still be gliding afterwards
    }

    // Returns the cards that the tab and the colour filter show, in their order.
    std::vector<const CardSprite*> expectedCards() const {
        std::vector<const CardSprite*> cards;
        for (const CardSprite* card : game->myMaster->cards) {
            // A card can have several colours, and one match is enough.
            const bool fits = colour == allColours || std::ranges::count(card->type, colour) > 0;
            if (fits && (card->num > 0) == showsOwned) cards.push_back(card);
        }
        return cards;
    }
    // Calculates from the offset which cards must be in view, then compares this with the cells
    // that the list really has. It must run after the action has updated `showsOwned` and
    // `colour`, because `expectedCards` depends on them.
    void expectCardsInPlace() const {
        const auto cards = expectedCards();
        const float left = -scrollPosition(), right = left + table->getViewSize().width;
        for (int i = 0; i < static_cast<int>(cards.size()); ++i) {
            SCOPED_TRACE(i);
            const float place = cellWidth * static_cast<float>(i);
            constexpr float rounding = 1;
            // More than one unit of the card must be visible. At left = 332.5, card 0 ends exactly
            // at the edge and needs no cell, while card 1 needs one.
            const bool isInView = place + cellWidth > left + rounding && place < right - rounding;
            TableViewCell* cell = table->cellAtIndex(i);
            ASSERT_EQ(cell != nullptr, isInView);
            if (!cell) continue;
            const CardSprite* card = cards[static_cast<size_t>(i)];
            EXPECT_EQ(cell->getPositionX(), place);
            EXPECT_TRUE(findShown(cell, card->name));
            EXPECT_EQ(find<Text>(cell, levelText)->getString(), std::to_string(card->lv));
            EXPECT_EQ(find<Text>(cell, armourText)->getString(), std::to_string(card->currentArror));
        }
    }

    // The fixed seed repeats the same actions in every run, so a failing round can be reproduced.
    std::mt19937 random{7};
    // These two must match what the screen shows when it opens, because the first round may be a
    // swipe that changes neither.
    bool showsOwned = true;
    int colour = allColours;
};

TEST_F(RandomHandbookTest, ScrollingAndFilteringKeepTheCardsInOrder) {
    // Stops at the first failure, since each round continues from the state that the previous one
    // left.
    for (int round = 0; round < 100 && !HasFailure(); ++round) {
        SCOPED_TRACE(testing::Message() << "round " << round);
        switch (randomBelow(6)) {
            case 0: switchTab(); break;
            case 1: chooseAnotherColour(); break;
            default: swipe();  // most of the time
        }
        SCOPED_TRACE(testing::Message() << "colour " << colour);
        expectCardsInPlace();
    }
}

}  // namespace
