/*
 * Plays the world map and the cities behind it as a player would: taps and drags go to the shown
 * screens, and the results are read from the game's data and from the server's record. The tests
 * start from the player in `conqueror`, some after logging in a new one with patches that set the
 * values a case needs. Helpers locate the map and its cities anew for each use, since dragging
 * moves them. `play` lets animations and replies finish, so its place between a tap and a check
 * matters. Where a test logs in again, it checks what the server or the device has kept.
 */
#include <algorithm>
#include <cstdlib>
#include <random>
#include <set>

#include "CityFixture.h"
#include "CoreFight/Cards/CardBase.h"
#include "Tools/GuestKey.h"
#include "Tools/Settings.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Director.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Text.h"
#include "host/NodeTree.h"

namespace {

constexpr Size screen{1334, 750};

class CityTest : public CityFixture {
protected:
    static Rect map() { return find(shown("daditu.csb"), "Panel_tujian")->getBoundingBox(); }
    static Vec2 middleOfFirstCity() {
        const Node* city = shown(cityButtons[0]);
        return city->getParent()->convertToWorldSpace(city->getPosition());
    }
    // Drags the map until the first city is away from the edges of the screen.
    static void dragFirstCityIntoView() {
        constexpr Vec2 centre{667, 375};
        constexpr float longestDrag = 90;
        // The limit of 40 drags ends the loop if the map stops at its edge before the city is in
        // view.
        for (int i = 0; i < 40 && !Rect(100, 100, 1100, 500).contains(middleOfFirstCity()); ++i) {
            const Vec2 missing = centre - middleOfFirstCity();
            // If the city is 300 units from the centre, the finger moves 90 / 300 = 0.3 of the
            // way, which is 90 units. At 45 units, the factor is capped at 1 and one drag covers
            // the whole way. The length cannot be 0 here, because the loop ends once the city is
            // near the centre.
            const Vec2 end = centre + missing * std::min(1.f, longestDrag / missing.length());
            Input::touch(0, TouchPhase::Began, centre);
            Input::touch(0, TouchPhase::Moved, end);
            Input::touch(0, TouchPhase::Ended, end);
            play(0.1f);
        }
    }
    // The number of the next stage to conquer. Replies replace the city's record, so it is read again each
    // time.
    int nextStage() const { return game->getTargetIndexCurentCityData("1")->curConquer; }
    // Stages count from 1 but their buttons from 0, so stage 3 is `btn_1_2`.
    static void tapStage(int number) { tap(format("btn_1_%d", number - 1)); }
};

// True if the map leaves no gap at any edge of the screen. Half a unit is allowed for rounding.
bool covers(const Rect& map) {
    constexpr float rounding = 0.5f;
    return map.getMinX() <= rounding && map.getMinY() <= rounding &&
           map.getMaxX() >= screen.width - rounding && map.getMaxY() >= screen.height - rounding;
}

TEST_F(CityTest, TheMapNeitherJumpsNorShowsItsEdgeWhenSeveralFingersMoveIt) {
    open(Stage::WorldMap);
    // The fixed seed repeats the same touches in each run, so the move number in a failure message
    // leads back to the same step.
    std::mt19937 dice(1);
    auto below = [&](float end) { return std::uniform_real_distribution<float>(0, end)(dice); };
    // Holds the last place of each finger on the screen, so the touches form proper sequences: a
    // finger goes down before it moves or lifts.
    std::map<int, Vec2> down;
    for (int move = 0; move < 1500; ++move) {
        const int id = static_cast<int>(below(3));
        const auto finger = down.find(id);
        const Rect before = map();
        if (finger == down.end()) {
            down[id] = {below(screen.width), below(screen.height)};
            Input::touch(id, TouchPhase::Began, down[id]);
            // Putting down another finger must neither shift nor zoom the map, even if others
            // already hold it.
            EXPECT_NEAR(map().getMinX(), before.getMinX(), 0.5f) << "move " << move;
            EXPECT_NEAR(map().size.width, before.size.width, 0.5f) << "move " << move;
        } else if (below(1) < 0.85f) {
            // The finger moves up to 80 units in each direction and may leave the screen. The map
            // must still stop at its edges.
            finger->second = finger->second + Vec2{below(160) - 80, below(160) - 80};
            Input::touch(id, TouchPhase::Moved, finger->second);
        } else {
            // The finger is lifted far from where it touched down, so no city opens.
            Input::touch(id, below(1) < 0.2f ? TouchPhase::Cancelled : TouchPhase::Ended, {-500, -500});
            down.erase(finger);
        }
        Director::getInstance()->step(1.f / 60);
        ASSERT_TRUE(covers(map())) << "move " << move;
        ASSERT_EQ(stage(), Stage::WorldMap);
    }
    // Fingers that are still down are cancelled, not ended, so they do not count as taps and the
    // single finger below starts alone.
    for (const auto& [id, place] : down) Input::touch(id, TouchPhase::Cancelled, place);
    play(1);

    dragFirstCityIntoView();
    tap(middleOfFirstCity());
    play(1);
    EXPECT_EQ(stage(), Stage::CityHub) << "A single finger can still open a city.";
}

// The next screen appears at once under the finger and must ignore the second tap.
TEST_F(CityTest, ADoubleTapOpensOnlyOneScreen) {
    // The place is fixed before the first tap, so the second tap hits the same spot on whatever
    // screen is there 0.05 seconds later.
    auto tapTwice = [](Vec2 place) {
        for (int i = 0; i < 2; ++i) {
            tap(place);
            play(0.05f);
        }
    };
    open(Stage::WorldMap);
    tapTwice(middleOfFirstCity());
    play(1);
    EXPECT_EQ(stage(), Stage::CityHub);
    EXPECT_FALSE(isShown("City levels")) << "the city hall";

    openCity("1", Stage::ConquestMap);
    constexpr Vec2 backCorner{1284, 700};
    tapTwice(backCorner);
    play(1);
    EXPECT_EQ(stage(), Stage::WorldMap);
}

TEST_F(CityTest, OpeningACityRequiresALevelAndCostsGold) {
    const int level = game->getTargetIndexCurentCityData("2")->needUserLevel;
    const int price = game->OpenCityCostCoin(game->getTargetIndexCurentCityData("2"));
    const std::string levelTooLow = format("Reach level %d to open this city.", level);
    const std::string tooLittleGold = format("You have %d gold. This costs more.", price - 1);
    struct Case {
        const char* what;
        int level, coins;
        std::string message;
    };
    // An empty message marks the case in which the city opens. The cases lie directly at both
    // limits: one level or one coin less is refused.
    for (const Case& one : {Case{"level too low", level - 1, price, levelTooLow},
                            {"one coin short", level, price - 1, tooLittleGold},
                            {"exactly enough", level, price, ""}}) {
        SCOPED_TRACE(one.what);
        // The second city is conquered and the third is closed, so only level and gold decide. The
        // last patch replaces the level and gold of `conqueror`.
        logInAs({guidesSeen(), conqueror, R"({"cities":{"1":{"status":2},"2":{"status":0}}})",
                 format(R"({"lv":%d,"coin":%d})", one.level, one.coins)});
        openCity("2", Stage::OpenCity);
        tap(openRoadButton);
        const bool opens = one.message.empty();
        EXPECT_EQ(heard("common_city_open.mp3"), opens ? 1 : 0);
        play(1);
        for (const std::string& message : {levelTooLow, tooLittleGold})
            EXPECT_EQ(isShown(message), message == one.message) << message;
        EXPECT_EQ(game->getTargetIndexCurentCityData("2")->status, opens ? 1 : 0);
        EXPECT_EQ(game->myMaster->coin, opens ? 0 : one.coins);
        EXPECT_EQ(ownedThere()["coin"], opens ? 0 : one.coins);
    }
}

TEST_F(CityTest, ACityIsConqueredStageByStage) {
    const int stages = game->getCurrentCityConquerNUm("1");
    open(Stage::WorldMap);
    openCity("1", Stage::ConquestMap);
    const int firstBox = game->getCurrentConquerBoxAward("1").front();
    tap(format("Image_1_%d", firstBox - 1));
    play(1);
    for (const itemMap& item : game->getCurrentConquerBoxAwardList("1", firstBox))
        EXPECT_TRUE(isShown(std::to_string(item.count))) << "The content of the box is shown in advance.";
    tap("OK");
    play(1);
    tapStage(2);
    fight(Outcome::Defeat);
    EXPECT_EQ(nextStage(), 2) << "After a defeat, the next stage stays the same.";
    for (int next = 2; next <= stages; ++next) {
        SCOPED_TRACE(next);
        // The stamina is filled up in each round, so the number of stages does not matter.
        change(R"({"stamina":90})");
        openCity("1", Stage::ConquestMap);
        // The box on the map belongs to the stage just won: with next = 4, it is the box of stage
        // 3. Round 2 expects none, because the test has not won stage 1 itself.
        const bool hasBox = next > 2 && std::ranges::count(game->getCurrentConquerBoxAward("1"), next - 1);
        EXPECT_EQ(isShown("A chest!"), hasBox);
        if (hasBox) tap("OK");
        tapStage(next);
        fight(Outcome::Victory);
        EXPECT_EQ(nextStage(), next + 1);
        if (next < stages) continue;
        EXPECT_TRUE(game->IsCityConquered("1"));
        skipStory(Stage::WorldMap);
        play(4);
        EXPECT_TRUE(isShown("A chest!")) << "the box behind the last stage";
        tap("OK");
    }
    openCity("1", Stage::CityHub);
    EXPECT_TRUE(isShown(challengeButton));
    openCity("1", Stage::Replays);
    tapStage(3);
    fight(Outcome::Victory);
    // The way back can take a while, so the test looks every half second for up to five seconds.
    for (int i = 0; i < 10 && stage() != Stage::Replays; ++i) play(0.5f);
    EXPECT_EQ(stage(), Stage::Replays);
    tapStage(3);
    skipStory(Stage::TeamFormation);
    startFight();
    EXPECT_EQ(stored()["battle"]["stage"].number(), 3) << "The chosen stage is fought.";
    expectBothSidesAgree();
}

TEST_F(CityTest, AStoryDimsTheCharacterWhoIsNotSpeaking) {
    openCity("1", Stage::ConquestMap);
    tap(stageButtons[1]);
    const auto story = game->getTalkStringFromData("1", 2, true);
    ASSERT_GT(story.size(), 1u);
    // Collects who has spoken. If all lines came from one side, the checks in the loop would pass
    // without showing a change of speaker, so both sides must occur.
    std::set<std::string> sides;
    for (const TalkDialogue* line : story) {
        SCOPED_TRACE(line->text);
        ASSERT_TRUE(isShown(line->text));
        const bool isHero = line->side == "0";
        sides.insert(line->side);
        constexpr Color3B white;  // the other character is dimmed
        EXPECT_EQ(shown(heroInStory)->getColor() == white, isHero);
        EXPECT_EQ(shown(guestInStory)->getColor() == white, !isHero);
        EXPECT_EQ(isShown("Image_MZBG"), isHero);
        tap(Vec2(667, 300));
    }
    EXPECT_EQ(sides.size(), 2u);
}

// Even if the player closed the game right after the last battle, the celebration is shown on the next visit.
TEST_F(CityTest, AConqueredCityIsCelebratedOnceBeforeItsGuideBegins) {
    // This visit lets the device record that the city is not yet conquered. The change below
    // happens without a battle on this device, so only the comparison with this record can reveal
    // it.
    open(Stage::WorldMap);
    change(R"({"cities":{"1":{"status":2}}})");
    logIn();
    // The guide is ready to start on the map at the same time as the celebration, so the order of
    // the two is tested.
    game->guideFlags = {{"city", 1}};
    game->isFunctionGuide = true;
    open(Stage::WorldMap);
    play(1.5f);
    tap(cityButtons[1]);
    EXPECT_EQ(stage(), Stage::WorldMap) << "The city opens only after the fireworks.";
    play(3);
    EXPECT_TRUE(isShown("A chest!")) << "the box behind the last stage";
    const std::string guide = game->getLanguageFromConfig("function_guide", 0, "chengshi");
    EXPECT_FALSE(isShown(guide));
    tap("OK");
    play(2);
    EXPECT_TRUE(isShown(guide));

    // With the guide gone, only a second celebration could show the box again.
    game->guideFlags.clear();
    open(Stage::WorldMap);
    play(4);
    EXPECT_FALSE(isShown("A chest!"));
}

// A device remembers the conquered cities of each player. Without such a record, for example on a new phone,
// only a city that was conquered on this device is celebrated.
TEST_F(CityTest, ANewDeviceCelebratesOnlyNewlyConqueredCities) {
    const auto isCelebrated = [this] {
        open(Stage::WorldMap);
        play(1);
        return isShown("free");
    };
    // The second round is a new player on the same device, whose celebration the first player's
    // record must not suppress.
    for (int player = 0; player < 2; ++player) {
        SCOPED_TRACE(player);
        logInAs({guidesSeen(), conqueror});
        const int last = game->getCurrentCityConquerNUm("1");
        change(format(R"({"cities":{"1":{"cur_conquer":%d}}})", last));
        logIn();
        openCity("1", Stage::ConquestMap);
        if (isShown("OK")) tap("OK");
        tap(format("btn_1_%d", last - 1));
        fight(Outcome::Victory);
        skipStory(Stage::WorldMap);
        play(6);  // the map zooms in first
        EXPECT_TRUE(isShown("free"));
        tap("OK");  // the box behind the last stage
        EXPECT_FALSE(isCelebrated()) << "A city is celebrated once.";
        logIn();
        EXPECT_FALSE(isCelebrated()) << "The device remembers the celebration after a restart.";
    }
    logInAs({guidesSeen(), conqueror});
    EXPECT_FALSE(isCelebrated()) << "This city was conquered long ago.";

    logInAs({guidesSeen(), conqueror});
    // This record does not count the first city as conquered, though the server does, so the city
    // looks new. The player's alias in the key keeps the record apart from those of other players.
    KeyValueStore::getInstance()->setString("free cities of " + GuestKey::alias(game->myMaster->uid),
                                            "00000");
    EXPECT_TRUE(isCelebrated()) << "An older version stored the record before the last conquest.";

    const std::string here = Settings::current().gameServer;
    // The order matters: first the other server, where the first city is not conquered, then back
    // here, where it is. If both shared one record, the visit elsewhere would make the city look
    // new on return.
    for (const bool isOnOtherServer : {true, false}) {
        Settings::current().gameServer = isOnOtherServer ? "http://friend:1998/" : here;
        change(format(R"({"cities":{"0":{"status":%d}}})", isOnOtherServer ? 1 : 2));
        logIn();
        EXPECT_FALSE(isCelebrated()) << "The player starts over on another server and comes back.";
    }
}

TEST_F(CityTest, TheMapOpensAtTheNextCityOrAtTheCapitalsAward) {
    struct Case {
        const char *record, *city;
    };
    const Case cases[] = {
        {R"({"cities":{"1":{"status":0}}})", cityButtons[1]},
        {R"({"cities":{"1":{"status":1}}})", cityButtons[1]},
        {R"({"lv":40,"cities":{"1":{"status":2},"2":{"status":2},"3":{"status":0}}})", cityButtons[3]},
        {R"({"capital_city":"4","cities":{"1":{"status":2},"2":{"status":2},"3":{"status":2},"4":{"status":2}}})",
         capitalAwardButton}};
    for (const Case& one : cases) {
        SCOPED_TRACE(one.record);
        logInAs({guidesSeen(), conqueror, one.record});
        open(Stage::WorldMap);
        play(1.5f);
        const Node* city = shown(one.city);
        ASSERT_TRUE(city);
        // The area keeps 200 units free at the left and right of the 1334 units wide screen, so a
        // city that is barely in view at the edge fails.
        EXPECT_TRUE(
            Rect(200, 180, 934, 480).contains(city->getParent()->convertToWorldSpace(city->getPosition())));
    }
}

TEST_F(CityTest, TheCapitalPaysOnceADay) {
    openCity("0", Stage::CityHub);
    tap("City hall");
    play(1);
    tap(reputationTab);
    play(1);
    EXPECT_TRUE(isShown("Image_SW3")) << "the reputation level";
    EXPECT_FALSE(isShown("Image_SW4"));
    tap(cityDetailsTab);
    play(1);
    tap(makeCapitalButton);
    play(1);
    EXPECT_EQ(game->capitalCity, "0");
    logIn();
    open(Stage::WorldMap);
    const int coins = game->myMaster->coin;
    tap(capitalAwardButton);
    play(1);
    EXPECT_GT(game->myMaster->coin, coins);
    EXPECT_EQ(game->myMaster->coin, ownedThere()["coin"]);
    tap("OK");
    play(2);
    EXPECT_FALSE(isShown(capitalAwardButton));
    logIn();
    open(Stage::WorldMap);
    EXPECT_FALSE(isShown(capitalAwardButton));

    constexpr int day = 24 * 60 * 60;
    control("clock", format(R"({"add":%d})", day));
    // The server's clock and the game's clock move by the same day. If only one did, the two would
    // disagree on whether the award is due.
    game->serverTimeOffset += day;
    play(2);  // midnight passes while the map is open
    tap(capitalAwardButton);
    play(1);
    expectBothSidesAgree();
    tap("OK");
    play(2);
    EXPECT_FALSE(isShown(capitalAwardButton));
}

TEST_F(CityTest, ChangingTheCapitalCostsThePriceOnTheScreen) {
    logInAs({guidesSeen(), conqueror, R"({"capital_city":"0","diamond":150,"cities":{"1":{"status":2}}})"});
    auto choose = [&](const char* city) {
        openCity(city, Stage::CityHub);
        tap("City hall");
        play(1);
        const auto* label = dynamic_cast<Text*>(shown(capitalPriceText));
        const int price = label ? std::atoi(label->getString().c_str()) : 0;
        tap(makeCapitalButton);
        play(1);
        tap(okButton);
        play(1);
        return price;
    };
    const int price = choose("1");
    EXPECT_GT(price, 0);
    EXPECT_EQ(game->capitalCity, "1");
    EXPECT_EQ(game->myMaster->diamond, 150 - price);
    EXPECT_EQ(ownedThere()["diamond"], 150 - price);
    choose("0");
    EXPECT_EQ(game->capitalCity, "1") << "The player cannot pay a second time.";
    EXPECT_EQ(ownedThere()["diamond"], 150 - price);
}

TEST_F(CityTest, TheShopsSecondPageSellsWhatItShows) {
    openCity("0", Stage::CityHub);
    tap("Market");
    play(1);
    Input::touch(0, TouchPhase::Began, {900, 350});
    // Each of the ten moves gets its own frame, so the page follows a gradual drag from 900
    // towards 200 and does not see a jump.
    for (int x = 900; x > 200; x -= 70) {
        Input::touch(0, TouchPhase::Moved, {static_cast<float>(x), 350});
        Director::getInstance()->step(1.f / 60);
    }
    Input::touch(0, TouchPhase::Ended, {200, 350});
    play(2);
    const std::vector<ReputationShopConfig> goods = game->GetReputationShopItemMap("0");
    // Goods 6 are the first on the second page and goods 5 the last on the first page. The check
    // keeps both indexes within the list.
    ASSERT_GT(goods.size(), 6u);
    const int coins = game->myMaster->coin;
    tap(game->getNameFromItemMap(goods[6].award.front()));
    play(1);
    EXPECT_EQ(game->myMaster->coin, coins + goods[6].award.front().count);
    EXPECT_EQ(game->myMaster->coin, ownedThere()["coin"]);
    EXPECT_TRUE(isShown("It is yours!"));
    play(3);
    tap("turn");  // back to the first page
    play(1);
    tap(game->getNameFromItemMap(goods[5].award.front()));
    play(1);
    EXPECT_EQ(game->myMaster->heroSoul, ownedThere()["heroSoul"]);
    EXPECT_EQ(game->getTargetIndexCurentCityData("0")->jeton, 500 - goods[6].price - goods[5].price);
}

TEST_F(CityTest, TheMarketShowsAHeroBeforeThePurchase) {
    openCity("0", Stage::CityHub);
    tap("Market");
    play(1);
    const ReputationShopConfig offer = game->GetReputationShopItemMap("0").front();
    const std::string hero = offer.award.front().name;
    tap(game->getNameFromItemMap(offer.award.front()));
    play(1);
    // The first tap only introduces the hero, so the server must not have stored the card yet. The
    // purchase needs the second button.
    EXPECT_EQ(stored()["cards"][hero]["num"].number(), 0);
    tap(getCardButton);
    play(4);
    EXPECT_EQ(textOf(shown("lable_NAME")), game->getTargetIndexCardBase(hero)->name);
    tap(closeGiftButton);  // closes the hero's introduction
    play(2);
    EXPECT_EQ(stored()["cards"][hero]["num"].number(), 1);
    EXPECT_EQ(game->getTargetIndexCurentCityData("0")->jeton, 500 - offer.price);
    expectBothSidesAgree();
}

}  // namespace
