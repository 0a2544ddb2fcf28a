#include "SceneManager.h"
#include "ScreenFixture.h"
#include "UI/HelpUILayer/TIPLayer.h"

namespace {

// Returns the horizontal positions of the items, from left to right.
std::vector<float> placesOf(Node* list) {
    std::vector<float> places;
    for (Node* child : find(list, "Panel_CARD")->getParent()->getChildren()) {
        if (findIfAny(child, "Image_JL0")) places.push_back(child->getPositionX());
    }
    return places;
}

TEST_F(ScreenTest, AwardsAreCentredInOneRow) {
    for (size_t count : {1, 2, 5, 8, 12}) {
        SCOPED_TRACE(count);
        screen->CreateTIPLayer(std::vector<itemMap>(count, {"diamond", 20, ""}), "Inside", nullptr);
        auto places = placesOf(screen->getChildren().back());
        ASSERT_EQ(places.size(), count);
        EXPECT_NEAR((places.front() + places.back()) / 2, 667, 0.5);
        EXPECT_GE(places.front(), 70);
        for (size_t i = 1; i < count; ++i) EXPECT_GT(places[i], places[i - 1]);
        EXPECT_TRUE(shown("Inside") && shown("Diamonds") && shown("20"));
        screen->getChildren().back()->removeFromParent();
    }
}

TEST_F(ScreenTest, ClosingTheAwardsCallsBackOnce) {
    const size_t before = screen->getChildren().size();
    screen->CreateTIPLayer(std::vector<itemMap>{}, {&listener, &Listener::yes});
    EXPECT_EQ(screen->getChildren().size(), before) << "Without awards, no box opens.";

    int calls = 0;
    for (const char* button : {"btn_GM", "btn_FH"}) {  // "OK" and the area beside the box
        screen->CreateTIPLayer({{"coin", 500, ""}, {"diamond", 20, ""}}, {&listener, &Listener::yes});
        seconds(0.7);
        EXPECT_TRUE(shown("Rewards") && shown("500"));
        tap(button);
        seconds(0.4);
        EXPECT_EQ(screen->getChildren().size(), before);
        EXPECT_EQ(listener.yesses, ++calls) << button;
    }
}

// Each award is shown until the player closes it, even if the screen changes in between.
TEST_F(ScreenTest, WaitingAwardsAreShownOneByOne) {
    const std::vector<std::string> titles{"For a gift", "For a task", "For a box"};
    const auto openAwards = [&] {
        return std::ranges::count_if(titles, [this](auto& one) { return shown(one); });
    };
    for (const std::string& title : titles) data->loginAwards.emplace_back().title = title;
    for (LoginAward& award : data->loginAwards) award.award = {{"coin", 500, ""}};

    screen->CreateTIPLayer("Are you sure?", nullptr, TIPLayer::Ok, nullptr);
    seconds(1);
    EXPECT_EQ(openAwards(), 0) << "Another box is open.";
    tap("OK");
    seconds(1);
    for (const std::string& title : titles) {
        EXPECT_TRUE(shown(title));
        EXPECT_EQ(openAwards(), 1);
        SceneManager::getInctanse()->RunScece(Stage::Hub);  // closes the award, which must appear again
        seconds(0.5);
        SceneManager::getInctanse()->RunScece(Stage::ArenaTicket);
        seconds(0.5);
        EXPECT_TRUE(shown(title));
        EXPECT_EQ(openAwards(), 1);
        tap("OK");
        seconds(0.5);
    }
    EXPECT_EQ(openAwards(), 0);
    EXPECT_TRUE(data->loginAwards.empty());
}

}  // namespace
