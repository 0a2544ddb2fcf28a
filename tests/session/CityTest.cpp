#include <algorithm>
#include <cstdlib>
#include <random>
#include <set>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/GuestKey.h"
#include "Tools/Settings.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Director.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"
#include "host/NodeTree.h"

namespace {

constexpr Size screen{1334, 750};
// The player owns the first city, is conquering the second one and could open the third one.
constexpr const char* conqueror = R"({"lv":9,"coin":5000,"stamina":90,
    "cities":{"0":{"status":2,"cur_conquer":9,"jeton":500,"reputation_lv":3},"1":{"status":1,"cur_conquer":2}}})";

class CityTest : public SessionTest {
protected:
    CityTest() { logInAs({guidesSeen(), conqueror}); }

    static Rect map() { return find(shown("daditu.csb"), "Panel_tujian")->getBoundingBox(); }

    // Skips the story before the battle, starts the battle and ends it at once.
    void fight(Outcome outcome) {
        skipStory(Stage::TeamFormation);
        startFight();
        endFight(outcome);
    }
    void endFight(Outcome outcome) {
        const bool won = outcome == Outcome::Victory;
        game->isFightWin = won;
        requests->send_fightEnd(won, false);
        settle();
        open(won ? Stage::Victory : Stage::Defeat);
        for (int i = 0; i < 40 && (stage() == Stage::Victory || stage() == Stage::Defeat); ++i) {
            const char* button = isShown("btn_GM") ? "btn_GM" : "OK";  // closes a new hero or an award
            isShown(button) ? tap(button) : tap(Vec2(30, 30));
            play(0.3f);
        }
        play(1);
    }
};

bool covers(const Rect& map) {
    constexpr float rounding = 0.5f;
    return map.getMinX() <= rounding && map.getMinY() <= rounding &&
           map.getMaxX() >= screen.width - rounding && map.getMaxY() >= screen.height - rounding;
}

TEST_F(CityTest, TheMapNeitherJumpsNorShowsItsEdgeWhenSeveralFingersMoveIt) {
    open(Stage::WorldMap);
    std::mt19937 dice(1);
    auto below = [&](float end) { return std::uniform_real_distribution<float>(0, end)(dice); };
    std::map<int, Vec2> down;
    for (int move = 0; move < 1500; ++move) {
        const int id = static_cast<int>(below(3));
        const auto finger = down.find(id);
        const Rect before = map();
        if (finger == down.end()) {
            down[id] = {below(screen.width), below(screen.height)};
            Input::touch(id, TouchPhase::Began, down[id]);
            EXPECT_NEAR(map().getMinX(), before.getMinX(), 0.5f) << "move " << move;
            EXPECT_NEAR(map().size.width, before.size.width, 0.5f) << "move " << move;
        } else if (below(1) < 0.85f) {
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
    for (const auto& [id, place] : down) Input::touch(id, TouchPhase::Cancelled, place);
    play(1);

    Node* city = shown("btn_WK0");
    ASSERT_TRUE(city);
    auto middle = [&] { return city->getParent()->convertToWorldSpace(city->getPosition()); };
    for (int i = 0; i < 40 && !Rect(100, 100, 1100, 500).contains(middle()); ++i) {
        const Vec2 way = (Vec2(667, 375) - middle()) * std::min(1.f, 90 / middle().distance({667, 375}));
        Input::touch(0, TouchPhase::Began, {667, 375});
        Input::touch(0, TouchPhase::Moved, Vec2(667, 375) + way);
        Input::touch(0, TouchPhase::Ended, Vec2(667, 375) + way);
        play(0.1f);
    }
    tap(middle());
    play(1);
    EXPECT_EQ(stage(), Stage::CityHub);
}

// The next screen appears at once under the finger and must ignore the second tap.
TEST_F(CityTest, ADoubleTapOpensOnlyOneScreen) {
    auto tapTwice = [](Vec2 place) {
        for (int i = 0; i < 2; ++i) {
            tap(place);
            play(0.05f);
        }
    };
    open(Stage::WorldMap);
    Node* city = shown("btn_WK0");
    ASSERT_TRUE(city);
    tapTwice(city->getParent()->convertToWorldSpace(city->getPosition()));
    play(1);
    EXPECT_EQ(stage(), Stage::CityHub);
    EXPECT_FALSE(isShown(textOf("key82"))) << "the city hall";

    openCity("1", Stage::ConquestMap);
    tapTwice({1284, 700});
    play(1);
    EXPECT_EQ(stage(), Stage::WorldMap);
}

TEST_F(CityTest, OpeningACityRequiresALevelAndCostsGold) {
    const int level = game->getTargetIndexCurentCityData("2")->needUserLevel;
    const int price = game->OpenCityCostCoin(game->getTargetIndexCurentCityData("2"));
    struct Case {
        const char* what;
        int level, coins;
        const char* answer;
    };
    for (const Case& one : {Case{"level too low", level - 1, price, "key71"},
                            {"one coin short", level, price - 1, "key72"},
                            {"exactly enough", level, price, ""}}) {
        SCOPED_TRACE(one.what);
        logInAs({guidesSeen(), conqueror, R"({"cities":{"1":{"status":2},"2":{"status":0}}})",
                 format(R"({"lv":%d,"coin":%d})", one.level, one.coins)});
        openCity("2", Stage::OpenCity);
        tap("btn_JS");
        const bool opens = !*one.answer;
        EXPECT_EQ(heard("common_city_open.mp3"), opens ? 1 : 0);
        play(1);
        const int numberInAnswer = one.level < level ? level : one.coins;
        EXPECT_EQ(isShown(format(textOf(opens ? "key71" : one.answer), numberInAnswer)), !opens);
        EXPECT_EQ(game->getTargetIndexCurentCityData("2")->status, opens ? 1 : 0);
        EXPECT_EQ(game->myMaster->coin, opens ? 0 : one.coins);
        EXPECT_EQ(ownedThere()["coin"], opens ? 0 : one.coins);
    }
}

TEST_F(CityTest, ACityIsConqueredStageByStage) {
    auto* city = game->getTargetIndexCurentCityData("1");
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
    tap("btn_1_1");
    fight(Outcome::Defeat);
    EXPECT_EQ(city->curConquer, 2) << "After a defeat, the next stage stays the same.";
    for (int next = 2; next <= stages; ++next) {
        SCOPED_TRACE(next);
        change(R"({"stamina":90})");
        openCity("1", Stage::ConquestMap);
        const bool hasBox = next > 2 && std::ranges::count(game->getCurrentConquerBoxAward("1"), next - 1);
        EXPECT_EQ(isShown(textOf("key108")), hasBox);
        if (hasBox) tap("OK");
        tap(format("btn_1_%d", next - 1));
        fight(Outcome::Victory);
        city = game->getTargetIndexCurentCityData("1");
        EXPECT_EQ(city->curConquer, next + 1);
        if (next < stages) continue;
        EXPECT_EQ(city->status, 2);
        skipStory(Stage::WorldMap);
        play(4);
        EXPECT_TRUE(isShown(textOf("key108"))) << "the box behind the last stage";
        tap("OK");
    }
    openCity("1", Stage::CityHub);
    EXPECT_TRUE(isShown("btn_TZ"));
    openCity("1", Stage::Replays);
    tap("btn_1_2");
    fight(Outcome::Victory);
    for (int i = 0; i < 10 && stage() != Stage::Replays; ++i) play(0.5f);
    EXPECT_EQ(stage(), Stage::Replays);
    tap("btn_1_2");
    skipStory(Stage::TeamFormation);
    startFight();
    EXPECT_EQ(stored()["battle"]["stage"].number(), 3) << "The chosen stage is fought.";
    expectBothSidesAgree();
}

TEST_F(CityTest, AStoryDimsTheCharacterWhoIsNotSpeaking) {
    openCity("1", Stage::ConquestMap);
    tap("btn_1_1");
    const auto story = game->getTalkStringFromData("1", 2, true);
    ASSERT_GT(story.size(), 1u);
    std::set<std::string> sides;
    for (const TalkDialogue* line : story) {
        SCOPED_TRACE(line->text);
        ASSERT_TRUE(isShown(line->text));
        const bool isHero = line->side == "0";
        sides.insert(line->side);
        EXPECT_EQ(shown("Image_ZJ")->getColor() == Color3B(), isHero);
        EXPECT_EQ(shown("Image_NPC")->getColor() == Color3B(), !isHero);
        EXPECT_EQ(isShown("Image_MZBG"), isHero);
        tap(Vec2(667, 300));
    }
    EXPECT_EQ(sides.size(), 2u);
}

// Even if the player closed the game right after the last battle, the celebration is shown on the next visit.
TEST_F(CityTest, AConqueredCityIsCelebratedOnceBeforeItsGuideBegins) {
    open(Stage::WorldMap);
    change(R"({"cities":{"1":{"status":2}}})");
    logIn();
    game->guideFlags = {{"city", 1}};
    game->isFunctionGuide = true;
    open(Stage::WorldMap);
    play(1.5f);
    tap("btn_WK1");
    EXPECT_EQ(stage(), Stage::WorldMap) << "The city opens only after the fireworks.";
    play(3);
    EXPECT_TRUE(isShown(textOf("key108"))) << "the box behind the last stage";
    const std::string guide = game->getLanguageFromConfig("function_guide", 0, "chengshi");
    EXPECT_FALSE(isShown(guide));
    tap("OK");
    play(2);
    EXPECT_TRUE(isShown(guide));

    game->guideFlags.clear();
    open(Stage::WorldMap);
    play(4);
    EXPECT_FALSE(isShown(textOf("key108")));
}

// A device remembers the conquered cities of each player. Without such a record, for example on a new phone,
// only a city that was conquered on this device is celebrated.
TEST_F(CityTest, ANewDeviceCelebratesOnlyNewlyConqueredCities) {
    const auto isCelebrated = [this] {
        open(Stage::WorldMap);
        play(1);
        return isShown("free");
    };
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
    KeyValueStore::getInstance()->setString("free cities of " + GuestKey::alias(game->myMaster->uid),
                                            "00000");
    EXPECT_TRUE(isCelebrated()) << "An older version stored the record before the last conquest.";

    const std::string here = Settings::current().gameServer;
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
        {R"({"cities":{"1":{"status":0}}})", "btn_WK1"},
        {R"({"cities":{"1":{"status":1}}})", "btn_WK1"},
        {R"({"lv":40,"cities":{"1":{"status":2},"2":{"status":2},"3":{"status":0}}})", "btn_WK3"},
        {R"({"capital_city":"4","cities":{"1":{"status":2},"2":{"status":2},"3":{"status":2},"4":{"status":2}}})",
         "btn_ZF"}};
    for (const Case& one : cases) {
        SCOPED_TRACE(one.record);
        logInAs({guidesSeen(), conqueror, one.record});
        open(Stage::WorldMap);
        play(1.5f);
        const Node* city = shown(one.city);
        ASSERT_TRUE(city);
        EXPECT_TRUE(
            Rect(200, 180, 934, 480).contains(city->getParent()->convertToWorldSpace(city->getPosition())));
    }
}

TEST_F(CityTest, TheCapitalPaysOnceADay) {
    openCity("0", Stage::CityHub);
    tap(textOf("key89"));
    play(1);
    tap("btn_QB");
    play(1);
    EXPECT_TRUE(isShown("Image_SW3")) << "the reputation level";
    EXPECT_FALSE(isShown("Image_SW4"));
    tap("btn_YY");
    play(1);
    tap("btn_KSZD");
    play(1);
    EXPECT_EQ(game->capitalCity, "0");
    logIn();
    open(Stage::WorldMap);
    const int coins = game->myMaster->coin;
    tap("btn_ZF");
    play(1);
    EXPECT_GT(game->myMaster->coin, coins);
    EXPECT_EQ(game->myMaster->coin, ownedThere()["coin"]);
    tap("OK");
    play(2);
    EXPECT_FALSE(isShown("btn_ZF"));
    logIn();
    open(Stage::WorldMap);
    EXPECT_FALSE(isShown("btn_ZF"));

    constexpr int day = 24 * 60 * 60;
    control("clock", format(R"({"add":%d})", day));
    game->serverTimeOffset += day;
    play(2);  // midnight passes while the map is open
    tap("btn_ZF");
    play(1);
    expectBothSidesAgree();
    tap("OK");
    play(2);
    EXPECT_FALSE(isShown("btn_ZF"));
}

TEST_F(CityTest, ChangingTheCapitalCostsThePriceOnTheScreen) {
    logInAs({guidesSeen(), conqueror, R"({"capital_city":"0","diamond":150,"cities":{"1":{"status":2}}})"});
    auto choose = [&](const char* city) {
        openCity(city, Stage::CityHub);
        tap(textOf("key89"));
        play(1);
        const auto* label = dynamic_cast<Text*>(shown("Text_XH"));
        const int price = label ? std::atoi(label->getString().c_str()) : 0;
        tap("btn_KSZD");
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
    tap(textOf("key91"));
    play(1);
    Input::touch(0, TouchPhase::Began, {900, 350});
    for (int x = 900; x > 200; x -= 70) {
        Input::touch(0, TouchPhase::Moved, {static_cast<float>(x), 350});
        Director::getInstance()->step(1.f / 60);
    }
    Input::touch(0, TouchPhase::Ended, {200, 350});
    play(2);
    const std::vector<ReputationShopConfig> goods = game->GetReputationShopItemMap("0");
    ASSERT_GT(goods.size(), 6u);
    const int coins = game->myMaster->coin;
    tap(game->getNameFromItemMap(goods[6].award.front()));
    play(1);
    EXPECT_EQ(game->myMaster->coin, coins + goods[6].award.front().count);
    EXPECT_EQ(game->myMaster->coin, ownedThere()["coin"]);
    EXPECT_TRUE(isShown(textOf("key531")));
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
    tap(textOf("key91"));
    play(1);
    const ReputationShopConfig offer = game->GetReputationShopItemMap("0").front();
    const std::string hero = offer.award.front().name;
    tap(game->getNameFromItemMap(offer.award.front()));
    play(1);
    EXPECT_EQ(stored()["cards"][hero]["num"].number(), 0);
    tap("btn_XZ");
    play(4);
    EXPECT_EQ(textOf(shown("lable_NAME")), game->getTargetIndexCardBase(hero)->name);
    tap("btn_GM");  // closes the hero's introduction
    play(2);
    EXPECT_EQ(stored()["cards"][hero]["num"].number(), 1);
    EXPECT_EQ(game->getTargetIndexCurentCityData("0")->jeton, 500 - offer.price);
    expectBothSidesAgree();
}

// --- Challenge rooms

class ChallengeTest : public CityTest {
protected:
    // Opens the challenge screen. `floorStatus` and `claims` describe the first floor, `firstRoom` is a
    // patch.
    void enter(int floorStatus, int claims, const char* firstRoom) {
        logInAs({guidesSeen(), conqueror,
                 format(R"({"diamond":100,"cities":{"0":{"floors":{"1":{"status":%d,"claims":%d,
                     "refill":%ld,"rooms":{"1":%s,"2":{},"3":{},"4":{},"5":{}}},"2":{},"3":{},"4":{}}}}})",
                        floorStatus, claims, game->getTimeStampStr() + 3600, firstRoom)});
        openCity("0", Stage::CityHub);
        tap("btn_TZ");
        play(2);
        ASSERT_EQ(stage(), Stage::Challenge);
    }
    void winRoom() {
        std::string bonus = "Bonus: " + textOf(shown("Text_JLTJNR0"));
        if (isShown("Text_JLTJNR1")) bonus += "\n" + textOf(shown("Text_JLTJNR1"));
        tap("btn_XYB");
        skipStory(Stage::TeamFormation);
        EXPECT_TRUE(isShown(bonus)) << bonus;
        fight(Outcome::Victory);
        skipStory(Stage::Challenge);
        play(3);
    }
    static bool isBoxBurning() {
        const Node* box = shown("Image_BX");
        const auto isLight = [box](const Node* one) {
            return dynamic_cast<const Spine*>(one) && one->isVisible() &&
                   one->getPosition() == box->getPosition();
        };
        return std::ranges::any_of(box->getParent()->getChildren(), isLight);
    }
    static constexpr Vec2 besideAwards{667, 690};
    static void openBox() {
        tap("Image_BX");
        play(1);
        for (int i = 0; i < 8 && isShown("HuoDeNew.csb"); ++i) {  // a new hero covers the awards
            tap("OK");
            play(1);
        }
    }
    ChallengeUserData& floor() { return game->getTargetIndexCurentCityData("0")->challenges.at("1"); }
    // One digit for each room: 0 locked, 1 open, 2 passed.
    std::string rooms() {
        std::string statuses;
        for (const auto& [key, room] : floor().rooms) statuses += std::to_string(room.status);
        return statuses;
    }
};

TEST_F(ChallengeTest, TheBoxOpensAfterAllFiveRooms) {
    enter(1, 3, R"({"status":1})");
    tap("Image_BX");
    play(1);
    EXPECT_TRUE(isShown("宝箱奖励内容") || isShown(textOf("宝箱奖励内容"))) << "the content of the box";
    tap("OK");
    play(1);
    for (const char* expectedRooms : {"21000", "22100", "22210", "22221", "22222"}) {
        SCOPED_TRACE(expectedRooms);
        change(R"({"stamina":90})");
        winRoom();
        EXPECT_EQ(rooms(), expectedRooms);
    }

    openBox();
    EXPECT_TRUE(isBoxBurning());
    tap(besideAwards);
    play(9);
    EXPECT_FALSE(isBoxBurning());
    EXPECT_EQ(rooms(), "10000");
    EXPECT_TRUE(isShown("2/3"));
    EXPECT_TRUE(isShown("btn_XYB"));
    expectBothSidesAgree();

    enter(2, 3, R"({"status":2})");
    openBox();
    tap(besideAwards);
    play(2);
    tap("bnt_FH");  // while the rooms are being locked
    play(2);
    EXPECT_EQ(stage(), Stage::CityHub);
}

std::vector<int> lifeOf(const Army* army) {
    std::vector<int> lives;
    for (const CardSprite* card : army->cards) lives.push_back(card->currentHp);
    return lives;
}

TEST_F(ChallengeTest, ABorrowedTeamIsReturnedAfterTheBattle) {
    auto nextFighters = [this] {  // copied as the next battle copies them
        const RefPtr<Master> side = new Master(game->myMaster);
        side->release();
        return Master::slotIds(side->army);
    };
    for (Outcome outcome : {Outcome::Victory, Outcome::Defeat}) {
        enter(1, 3, R"({"status":1})");
        change(R"({"cities":{"1":{"status":2}},"teams":[{"cards":["1_card","","",""],"flag":"1"}]})");
        logIn();
        openCity("0", Stage::Challenge);
        const auto own = nextFighters();
        for (CardBase* card : game->allCardBase) card->lv = 9;  // as the collection does for owned cards
        tap("btn_XYB");
        skipStory(Stage::TeamFormation);
        EXPECT_TRUE(isShown("Bonus: Keep all 4 alive until turn 13"));
        EXPECT_NE(nextFighters(), own);
        EXPECT_EQ(game->specialMaster->army->cards.front()->lv, 1);
        const auto lent = Master::slotIds(game->specialMaster->army);
        drag({354, 519}, {784, 269});
        EXPECT_EQ(Master::slotIds(game->specialMaster->army), lent) << "Lent heroes cannot be moved.";
        tap("btn_JTZ");  // the flag of Larkhaven, which strengthens these heroes
        play(0.5f);
        const auto lives = lifeOf(game->specialMaster->army);
        startFight();
        auto* battle = dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
        ASSERT_TRUE(battle);
        EXPECT_EQ(lifeOf(battle->ownArmy), lives) << "The battle uses the values of the team screen.";
        endFight(outcome);
        skipStory(Stage::Challenge);
        EXPECT_EQ(nextFighters(), own);
        EXPECT_EQ(stored()["cards"]["1_card"]["exp"].number(), 0) << "The player's own hero did not fight.";
    }
}

TEST_F(ChallengeTest, ThePlusButtonsOpenTheShop) {
    for (const auto& [plus, goods] : {std::pair("btn_DB", "Jar of souls"), std::pair("btn_QJ", "Purse")}) {
        enter(1, 3, R"({"status":1})");
        tap(plus);
        play(1);
        EXPECT_TRUE(isShown(goods));
    }
}

TEST_F(ChallengeTest, AFloorCanBeUnlockedWithGoldOrDiamonds) {
    for (const char* currency : {"coin", "diamond"}) {
        SCOPED_TRACE(currency);
        const bool isGold = std::string(currency) == "coin";
        const char* button = isGold ? "btn_JB" : "btn_ZUAN";
        const int price = isGold ? game->unlockChallengeFloorCoin : game->unlockChallengeFloorDiamond;
        enter(0, 0, "{}");
        change(format(R"({"%s":%d})", currency, price - 1));
        logIn();
        openCity("0", Stage::Challenge);
        tap(button);
        play(1);
        EXPECT_TRUE(isShown(format(textOf(isGold ? "key528" : "key529"), game->myMaster->coin)));

        change(format(R"({"%s":%d})", currency, price));
        logIn();
        openCity("0", Stage::Challenge);
        tap(button);
        play(8);
        EXPECT_EQ(rooms(), "10000");
        EXPECT_TRUE(isShown("btn_XYB"));
        EXPECT_EQ(ownedThere()[currency], 0);
        EXPECT_EQ(ownedHere()[currency], 0);
    }
}

TEST_F(ChallengeTest, ReopeningARoomCostsDiamonds) {
    enter(2, 3, R"({"status":2,"score":1})");
    EXPECT_EQ(textOf(shown("Text_ZUANX")), std::to_string(game->refreshChallengeRoomDiamond));
    tap("btn_SX");
    play(1);
    EXPECT_EQ(rooms(), "10000");
    EXPECT_EQ(ownedThere()["diamond"], 100 - game->refreshChallengeRoomDiamond);
    EXPECT_FALSE(isShown("btn_SX"));
    winRoom();
    EXPECT_EQ(rooms(), "21000");
}

TEST_F(ChallengeTest, TheButtonReopensTheRoomOnTheScreen) {
    const char* passed = R"({"status":2,"score":1})";
    enter(2, 3, passed);
    change(format(R"({"cities":{"0":{"floors":{"1":{"rooms":{"3":%s}}}}}})", passed));
    logIn();
    openCity("0", Stage::Challenge);
    const Json table = game->challengeConfig.json()["0"]["1"];
    tap(table["rooms"]["3"]["name"].text());
    tap(table["name"].text());  // the floor's name, which shows its first room again
    tap("btn_SX");
    play(1);
    EXPECT_EQ(rooms(), "10200");
    tap(table["rooms"]["3"]["name"].text());
    tap("btn_SX");
    play(1);
    EXPECT_EQ(rooms(), "10100");
}

TEST_F(ChallengeTest, RewardClaimsRefillWhileTheScreenIsOpen) {
    enter(2, 1, R"({"status":2})");
    EXPECT_TRUE(isShown("1/3"));
    for (const char* claims : {"2/3", "3/3"}) {
        EXPECT_TRUE(isShown("Text_SJWB"));
        floor().freshAwardCntTime = static_cast<int>(game->getTimeStampStr());
        play(1.5f);
        EXPECT_TRUE(isShown(claims));
    }
    EXPECT_FALSE(isShown("Text_SJWB")) << "All claims are back, so there is no countdown.";
}

}  // namespace
