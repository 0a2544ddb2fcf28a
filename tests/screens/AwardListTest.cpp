// The box that shows the player's awards, and the queue of awards that wait to be shown.
#include "SceneManager.h"
#include "ScreenFixture.h"
#include "UI/HelpUILayer/TIPLayer.h"

namespace {

class AwardListTest : public ScreenTest {
protected:
    void openAwards(const std::vector<itemMap>& awards) {
        screen->CreateTIPLayer(awards, {&listener, &Listener::yes});
    }
    size_t children() { return screen->getChildren().size(); }
};

// Returns the horizontal positions of the items in the order in which they were created.
std::vector<float> placesOf(Node* box) {
    std::vector<float> places;
    // The items are siblings of the template "Panel_CARD". Each has a picture "Image_JL0".
    for (Node* child : find(box, "Panel_CARD")->getParent()->getChildren()) {
        if (findIfAny(child, "Image_JL0")) places.push_back(child->getPositionX());
    }
    return places;
}

TEST_F(AwardListTest, AwardsAreCentredInOneRow) {
    constexpr float screenCentre = 667, halfItem = 70;
    for (size_t count : {1, 2, 5, 8, 12}) {
        SCOPED_TRACE(count);
        screen->CreateTIPLayer(std::vector<itemMap>(count, {"diamond", 20, ""}), "Title", nullptr);
        Node* box = screen->getChildren().back();
        const std::vector<float> places = placesOf(box);
        ASSERT_EQ(places.size(), count);
        EXPECT_NEAR((places.front() + places.back()) / 2, screenCentre, 0.5);
        EXPECT_GE(places.front(), halfItem) << "The edge of the screen cuts off the first item.";
        for (size_t i = 1; i < count; ++i) EXPECT_GT(places[i], places[i - 1]);
        for (const char* text : {"Title", "Diamonds", "20"}) EXPECT_TRUE(isShown(text)) << text;
        box->removeFromParent();
    }
}

TEST_F(AwardListTest, ClosingTheBoxCallsBackOnce) {
    const size_t childrenBefore = children();
    constexpr double openingSeconds = 0.7;
    const char* ok = "btn_GM";
    const char* outside = "btn_FH";  // an invisible button around the box
    for (const char* button : {ok, outside}) {
        SCOPED_TRACE(button);
        listener.yesses = 0;
        openAwards({{"coin", 500, ""}, {"diamond", 20, ""}});
        play(openingSeconds);
        EXPECT_TRUE(isShown("Rewards"));
        EXPECT_TRUE(isShown("500"));
        tap(button);
        ASSERT_TRUE(playUntil([&] { return children() == childrenBefore; }));
        EXPECT_EQ(listener.yesses, 1);
    }
}

TEST_F(AwardListTest, NoBoxOpensWithoutAwards) {
    const size_t childrenBefore = children();
    openAwards({});
    EXPECT_EQ(children(), childrenBefore);
}

// Three awards that the server has sent at login.
class WaitingAwardsTest : public ScreenTest {
protected:
    WaitingAwardsTest() {
        for (const std::string& title : titles) {
            LoginAward& award = data->loginAwards.emplace_back();
            award.title = title;
            award.award = {{"coin", 500, ""}};
        }
    }

    static void open(enum_LyaerStage stage) {
        SceneManager::getInctanse()->RunScece(stage);
        letScreenChange();
    }
    std::ptrdiff_t countShownAwards() {
        return std::ranges::count_if(titles, [](const std::string& title) { return isShown(title); });
    }

    const std::vector<std::string> titles{"For a gift", "For a task", "For a box"};
};

TEST_F(WaitingAwardsTest, AnAwardWaitsUntilTheOpenBoxIsClosed) {
    screen->CreateTIPLayer("Are you sure?", nullptr, TIPLayer::Ok, nullptr);
    letScreenChange();
    EXPECT_EQ(countShownAwards(), 0);
    tapAndWait("OK");
    EXPECT_EQ(countShownAwards(), 1);
}

TEST_F(WaitingAwardsTest, AwardsAreShownOneByOne) {
    open(Stage::Hub);
    for (const std::string& title : titles) {
        EXPECT_TRUE(isShown(title));
        EXPECT_EQ(countShownAwards(), 1);
        tapAndWait("OK");
    }
    EXPECT_EQ(countShownAwards(), 0);
    EXPECT_TRUE(data->loginAwards.empty());
}

// A change of the screen closes the box before the player has confirmed the award.
TEST_F(WaitingAwardsTest, UnconfirmedAwardsAreShownAgainOnTheNextScreen) {
    for (auto stage : {Stage::Hub, Stage::ArenaTicket}) {
        open(stage);
        EXPECT_TRUE(isShown(titles.front()));
        EXPECT_EQ(countShownAwards(), 1);
    }
}

}  // namespace
