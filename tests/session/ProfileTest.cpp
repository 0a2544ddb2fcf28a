// The player's profile, on which they assign element points. These points strengthen cards.
#include "SessionTest.h"
#include "engine/scene/Node.h"

namespace {

class ElementPointsTest : public SessionTest {
protected:
    // The player has three points for the first element and two free ones.
    ElementPointsTest() {
        logInAs({R"({"lv":20,"nature":[3,0,0,0,0,0],"nature_remain":2,"items":{"elementrefresh_item":1}})"});
        open(Stage::Profile);
    }
    void TearDown() override { expectServerAgrees(); }

    // The points of each of the six elements, and then the free ones.
    std::string points() const {
        std::string text;
        for (int owned : game->myMaster->nature) text += std::to_string(owned) + " ";
        return text + "+" + std::to_string(game->myMaster->natureRemain);
    }
};

TEST_F(ElementPointsTest, AFreePointIsAddedToAnElement) {
    tapAndWait(addPointButton);  // of the last element
    EXPECT_EQ(points(), "3 0 0 0 0 1 +1");
}

TEST_F(ElementPointsTest, ReassigningPointsKeepsTheirSum) {
    tapAndWait(reassignButton);
    tap(plusButton);
    tapAndWait(savePointsButton);
    EXPECT_EQ(points(), "0 0 0 0 0 1 +4");
    EXPECT_EQ(game->allItems.elementRefreshItem, 0);
    tapAndWait(reassignButton);
    EXPECT_TRUE(isShown("You need element powder.")) << "Each change costs an item.";
}

TEST_F(ElementPointsTest, LeavingWithoutSavingChangesNothing) {
    tapAndWait(reassignButton);
    tap(plusButton);
    EXPECT_TRUE(isShown(savePointsButton));
    open(Stage::Hub);
    EXPECT_EQ(points(), "3 0 0 0 0 0 +2");
}

TEST_F(ElementPointsTest, AMessageIsInTheMiddleOfTheScreen) {
    constexpr float screenWidth = 1334;
    changeAndLogIn(R"({"nature":[0,0,0,0,0,0]})");
    open(Stage::Profile);
    constexpr const char* noPoints = "You have no element points to move yet.";
    tap(reassignButton);
    awaitShown(noPoints);
    Node* message = shown(noPoints);
    const Size size = message->getContentSize();
    EXPECT_NEAR(message->convertToWorldSpace({size.width / 2, 0}).x, screenWidth / 2, 1);
}

}  // namespace
