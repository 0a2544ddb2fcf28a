// The world map: moving it with several fingers, and opening the cities on it.
#include <algorithm>
#include <map>
#include <random>

#include "CityFixture.h"
#include "UI/ScreenTools.h"

namespace {

constexpr Size screen{1334, 750};
constexpr float rounding = 0.5f;  // the greatest rounding error of a place on the map

class WorldMapTest : public CityFixture {
protected:
    static Rect map() { return find(shown("daditu.csb"), "Panel_tujian")->getBoundingBox(); }
    static bool coversScreen(const Rect& area) {
        return area.getMinX() <= rounding && area.getMinY() <= rounding &&
               area.getMaxX() >= screen.width - rounding && area.getMaxY() >= screen.height - rounding;
    }
    static Vec2 placeOfCity(const char* button) {
        const Node* city = shown(button);
        require(city, std::string(button) + " is not on the map.");
        return city->getParent()->convertToWorldSpace(city->getPosition());
    }
    static Vec2 placeOfFirstCity() { return placeOfCity(cityButtons[0]); }
    // Returns a patch that sets the statuses of the cities from the second one on.
    static std::string withLaterCities(const std::vector<CityStatus::Value>& statuses) {
        std::string cities;
        int city = 1;
        for (CityStatus::Value status : statuses) {
            if (!cities.empty()) cities += ",";
            cities += format(R"("%d":{"status":%d})", city++, status);
        }
        return R"({"cities":{)" + cities + "}}";
    }

    // Drags the map until the first city is away from the edges of the screen.
    static void dragFirstCityIntoView() {
        constexpr Vec2 centre{667, 375};
        constexpr int mostDrags = 40;
        constexpr float longestDrag = 90;
        const Rect awayFromEdges(100, 100, 1100, 500);
        for (int i = 0; i < mostDrags && !awayFromEdges.contains(placeOfFirstCity()); ++i) {
            const Vec2 missing = centre - placeOfFirstCity();
            const Vec2 end = centre + missing * std::min(1.f, longestDrag / missing.length());
            drag(centre, end);
        }
    }
    static void doubleTap(Vec2 place) {
        tap(place);
        tapAndWait(place);
    }
};

class ThreeFingers {
public:
    enum Movement { Touched, Moved, Lifted };

    // Moves a random finger: it touches the screen, moves on it or leaves it.
    Movement moveOne() {
        const int id = static_cast<int>(randomBelow(3));
        const auto finger = touching.find(id);
        if (finger == touching.end()) {
            touching[id] = {randomBelow(screen.width), randomBelow(screen.height)};
            Input::touch(id, TouchPhase::Began, touching[id]);
            return Touched;
        }
        if (happens(0.85f)) {
            constexpr float longestMove = 80;  // in each direction
            const Vec2 move{randomBelow(2 * longestMove) - longestMove,
                            randomBelow(2 * longestMove) - longestMove};
            finger->second = finger->second + move;
            Input::touch(id, TouchPhase::Moved, finger->second);
            return Moved;
        }
        // This is far from the place where the finger came down, so the touch is not a tap that opens a city.
        constexpr Vec2 farAway{-500, -500};
        Input::touch(id, happens(0.2f) ? TouchPhase::Cancelled : TouchPhase::Ended, farAway);
        touching.erase(finger);
        return Lifted;
    }
    void leaveScreen() const {
        for (const auto& [id, place] : touching) Input::touch(id, TouchPhase::Cancelled, place);
    }

private:
    float randomBelow(float end) { return std::uniform_real_distribution<float>(0, end)(dice); }
    bool happens(float probability) { return randomBelow(1) < probability; }

    std::mt19937 dice{1};
    std::map<int, Vec2> touching;
};

TEST_F(WorldMapTest, TheMapNeitherJumpsNorShowsItsEdgeWhenSeveralFingersMoveIt) {
    open(Stage::WorldMap);
    ThreeFingers fingers;
    constexpr int moves = 1500;
    for (int move = 0; move < moves; ++move) {
        SCOPED_TRACE(move);
        const Rect before = map();
        if (fingers.moveOne() == ThreeFingers::Touched) {
            EXPECT_NEAR(map().getMinX(), before.getMinX(), rounding);
            EXPECT_NEAR(map().getMinY(), before.getMinY(), rounding);
            EXPECT_NEAR(map().size.width, before.size.width, rounding);
        }
        playFrame();
        ASSERT_TRUE(coversScreen(map()));
        ASSERT_EQ(stage(), Stage::WorldMap);
    }
    fingers.leaveScreen();
    playFrame();
    dragFirstCityIntoView();
    tapAndWait(placeOfFirstCity());
    EXPECT_EQ(stage(), Stage::CityHub) << "A single finger can still open a city.";
}

// The next screen appears at once under the finger and must ignore the second tap.
TEST_F(WorldMapTest, ADoubleTapOnACityOpensOnlyTheCity) {
    constexpr const char* titleOfCityHall = "City levels";
    open(Stage::WorldMap);
    doubleTap(placeOfFirstCity());
    EXPECT_EQ(stage(), Stage::CityHub);
    EXPECT_FALSE(isShown(titleOfCityHall));
}

TEST_F(WorldMapTest, ADoubleTapOnTheBackButtonLeadsToTheMap) {
    openCity("1", Stage::ConquestMap);
    doubleTap(backCorner);
    EXPECT_EQ(stage(), Stage::WorldMap);
}

TEST_F(WorldMapTest, TheMapOpensAtTheNextCityOrTheCapitalsChest) {
    constexpr auto closed = CityStatus::Closed, beingConquered = CityStatus::BeingConquered,
                   conquered = CityStatus::Conquered;
    const struct {
        const char* what;
        std::vector<CityStatus::Value> cities;  // the statuses from the second city on
        const char* inView;
        const char* record = "{}";
    } cases[] = {
        {.what = "the second city is closed", .cities = {closed}, .inView = cityButtons[1]},
        {.what = "the second city is being conquered", .cities = {beingConquered}, .inView = cityButtons[1]},
        {.what = "the fourth city is next",
         .cities = {conquered, conquered, closed},
         .inView = cityButtons[3],
         .record = R"({"lv":40})"},
        {.what = "all cities are conquered",
         .cities = {conquered, conquered, conquered, conquered},
         .inView = capitalAwardButton,
         .record = R"({"capital_city":"4"})"}};
    constexpr float secondsUntilMapRests = 1.5f;
    const Rect middleOfScreen(200, 180, 934, 480);
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        logInAs({guidesSeen(), conqueror, one.record, withLaterCities(one.cities)});
        open(Stage::WorldMap);
        play(secondsUntilMapRests);
        EXPECT_TRUE(middleOfScreen.contains(placeOfCity(one.inView)));
    }
}

}  // namespace
