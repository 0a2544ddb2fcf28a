#include <algorithm>
#include <chrono>
#include <functional>
#include <set>
#include <thread>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Widget.h"
#include "host/Finger.h"
#include "host/Game.h"

namespace {

constexpr Vec2 places[] = {{354, 519}, {784, 519}, {354, 269}, {784, 269}};  // middles of the slots
constexpr Vec2 cardToMiddle{217, 124};
constexpr const char* player = R"({"lv":20,"diamond":0,"stamina":90,"capital_city":"0",
    "cards":{"1_card":{"num":1,"lv":4},"2_card":{"num":1},"3_card":{"num":1},"6_card":{"num":1},"5_card":{"num":1}},
    "cities":{"0":{"status":2,"cur_conquer":9,"floors":{"1":{"status":1,"claims":3,"rooms":{"1":{"status":1}}}}},
              "1":{"status":1,"cur_conquer":1},"2":{"status":2},"3":{"status":2}},
    "teams":[{"cards":["1_card","2_card","3_card",""],"flag":"2"},{"cards":["","6_card","",""],"flag":"3"},{},{}],
    "pve":{"step":5,"picks":["1_card","2_card","3_card","5_card"],"order":["1_card","2_card","3_card","5_card"]}})";

void addCards(Node* node, std::vector<CardSprite*>& cards) {
    for (Node* child : node->getChildren()) {
        if (auto* card = dynamic_cast<CardSprite*>(child)) cards.push_back(card);
        addCards(child, cards);
    }
}

void addButtons(Node* node, std::vector<RefPtr<Node>>& buttons) {
    for (Node* child : node->getChildren()) {
        if (!child->isVisible()) continue;
        const auto* widget = dynamic_cast<Widget*>(child);
        if (widget && widget->isTouchEnabled()) buttons.emplace_back(child);
        addButtons(child, buttons);
    }
}

// What a finger touches one after the other.
struct Way {
    std::string names;
    std::vector<Vec2> taps;
};

std::string written(const std::vector<std::string>& ids) {
    std::string text;
    for (const std::string& id : ids) text += id.empty() ? "-" : id.substr(0, id.find('_'));
    return text;
}

// A finger in the four slots, with the server behind them. A team is written as the numbers of its cards.
class TeamScreenTest : public SessionTest {
protected:
    TeamScreenTest() {
        logInAs({player});
        open(ArmyMode::Normal);
    }
    void open(int mode) {
        SceneManager::getInctanse()->m_armyMode = mode;
        SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
        play(1.5f);
    }
    // As it stands on the screen.
    static std::string seen() {
        std::vector<CardSprite*> cards;
        addCards(Director::getInstance()->getRunningScene(), cards);
        std::vector<std::string> ids(4);
        for (const CardSprite* card : cards) {
            const Vec2 middle = card->getParent()->convertToWorldSpace(card->getPosition()) + cardToMiddle;
            const auto* slot = std::ranges::find(places, middle);
            if (slot == std::end(places)) return "a card beside its slot";
            std::string& id = ids[static_cast<size_t>(slot - places)];
            if (!id.empty()) return "two cards in a slot";
            id = card->id;
        }
        return written(ids);
    }
    // As the army has it, which fights.
    std::string kept() const { return written(Master::slotIds(game->myMaster->army)); }
    // The same with the flag, as game and server have them.
    std::string kept(int mode) const {
        if (mode == ArmyMode::Arena) return written(game->arenaSelectedCards) + game->arenaTeamIndex;
        return kept() + game->myMaster->army->name;
    }
    std::string savedWithFlag(int mode) {
        std::string flag;
        if (mode != ArmyMode::Arena) return saved(0, &flag) + flag;
        JsonDocument all("player", control("player", R"({"uid":")" + game->myMaster->uid + R"("})"));
        return written(all["pve"]["order"].places<std::string>()) + all["pve"]["flag"].text();
    }
    // Opens the screen and makes two changes there.
    void rearrange(int mode) {
        if (std::ranges::count(kept(), '-') > 2) logInAs({player});  // nearly all have left
        SceneManager::getInctanse()->RunScece(Stage::ConquestMap);
        play(0.2f);
        game->loginAwards.clear();  // they would lie over it
        game->fightType = FightType::Conquest;
        game->currentCityId = "1";
        game->currentStage = 1;
        if (mode == ArmyMode::Arena) {
            if (game->arenaStep != 5) logInAs({player});  // he has given his run up
            game->arenaSubMode = ArenaOpponent::Computer;
            requests->send_checkArena("pve");
            play(1.5f);
        } else {
            open(mode);
        }
        if (isShown("Team 1")) tap("Team 1");
        const size_t card = seen().find_first_not_of('-');
        ASSERT_LT(card, 4u) << kept(mode) << " stage " << stage();
        drag(places[card], places[(card + 1) % 4]);
        const std::string before = kept(mode);
        for (const char* arrow : {"btn_JTY", "btn_JTZ"}) {
            if (kept(mode) == before) tap(arrow);
        }
    }
    static std::vector<RefPtr<Node>> buttons() {
        std::vector<RefPtr<Node>> found;
        addButtons(Director::getInstance()->getRunningScene(), found);
        return found;
    }
    std::string saved(int team = 0, std::string* flag = nullptr) {
        JsonDocument all("player", control("player", R"({"uid":")" + game->myMaster->uid + R"("})"));
        const Json one = all["teams"][team];
        std::vector<std::string> ids;
        for (Json id : one["cards"].items()) ids.push_back(id.text());
        if (flag) *flag = one["flag"].text();
        return written(ids);
    }
};

TEST_F(TeamScreenTest, WhateverAFingerDoesNoCardIsLostOrDoubled) {
    struct Case {
        const char* what;
        std::function<void()> deed;
        const char* team;
    };
    const Case cases[] = {
        {"onto a free slot", [] { drag(places[0], places[3]); }, "-231"},
        {"onto a card", [] { drag(places[0], places[1]); }, "213-"},
        {"beside everything", [] { drag(places[0], {1000, 700}); }, "123-"},
        {"out of the window", [] { drag(places[0], {-300, 900}); }, "123-"},
        {"a call comes in", [] { drag(places[0], places[3], TouchPhase::Cancelled); }, "123-"},
        {"two fingers",
         [] {
             finger(TouchPhase::Began, places[0]);
             finger(TouchPhase::Began, places[1], 1);
             finger(TouchPhase::Moved, places[3], 1);
             finger(TouchPhase::Moved, places[3]);
             finger(TouchPhase::Ended, places[3], 1);
             finger(TouchPhase::Ended, places[3]);
         },
         "-231"},
        {"a save is answered meanwhile",
         [] {
             finger(TouchPhase::Began, places[0]);
             finger(TouchPhase::Moved, places[2]);
             Player::tap("btn_JTZ");
             finger(TouchPhase::Moved, places[3]);
             finger(TouchPhase::Ended, places[3]);
         },
         "123-"},
        {"he lets go before a save is answered",
         [this] {
             spoil("api/card/set_team", late);
             const Vec2 arrow = middleOf(shown("btn_JTZ"));
             finger(TouchPhase::Began, places[0]);
             finger(TouchPhase::Began, arrow, 1);
             finger(TouchPhase::Ended, arrow, 1);
             finger(TouchPhase::Moved, places[3]);
             finger(TouchPhase::Ended, places[3]);
             settle();
         },
         "-231"},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        logInAs({player});
        open(ArmyMode::Normal);
        ASSERT_EQ(seen(), "123-");
        one.deed();
        play(0.3f);
        EXPECT_EQ(seen(), one.team);
        tap("btn_JTY");  // another flag: the team is saved
        EXPECT_EQ(seen(), one.team);
        EXPECT_EQ(kept(), one.team);
        EXPECT_EQ(saved(), one.team);
    }
}

TEST_F(TeamScreenTest, AFlagCountsFromTheAnswerOnAndGoesWithItsTeam) {
    std::string flag;
    tap("btn_JTY");
    EXPECT_EQ(saved(0, &flag), "123-");
    EXPECT_EQ(flag, "2") << "the old one is saved with the team";
    tap("Team 2");
    saved(0, &flag);
    EXPECT_EQ(flag, "3");
    EXPECT_EQ(seen(), "-6--");
    EXPECT_EQ(kept(), "-6--");
    tap("Team 1");
    EXPECT_EQ(seen(), "123-");
    EXPECT_EQ(saved(1, &flag), "-6--");
    EXPECT_EQ(flag, "3");
}

TEST_F(TeamScreenTest, AFlagThatIsHeldSaysWhatItGivesAndIsNotChosen) {
    finger(TouchPhase::Began, {420, 45});
    play(0.5f);
    EXPECT_TRUE(isShown("junqiXQ.csb"));
    EXPECT_TRUE(isShown("junqiXQ1.csb"));
    finger(TouchPhase::Ended, {420, 45});
    play(0.5f);
    EXPECT_FALSE(isShown("junqiXQ.csb"));
    EXPECT_EQ(game->myMaster->army->name, "2");
}

TEST_F(TeamScreenTest, HeIsRemindedOfATaskOnce) {
    game->remindTaskList.pushBack(handOut(new TaskInfo));
    for (bool isFirst : {true, false}) {
        open(ArmyMode::Normal);
        EXPECT_EQ(isShown("renwuneirong2.csb"), isFirst);
        play(3);
        EXPECT_FALSE(isShown("renwuneirong2.csb"));
    }
}

TEST_F(TeamScreenTest, ARefusedSaveLeavesTheScreenAsItWas) {
    drag(places[0], places[3]);
    for (const char* button : {"Team 2", "btn_FH"}) {
        spoil("api/card/set_team", refusal);
        tap(button);
        play(0.5f);
        ASSERT_TRUE(isShown("Not now.")) << button;
        tap("OK");
        play(1);
        EXPECT_EQ(stage(), Stage::TeamFormation);
        EXPECT_EQ(seen(), "-231");
    }
    tap("Team 2");
    EXPECT_EQ(seen(), "-6--");
    EXPECT_EQ(saved(), "-231");
}

// Presses all that can be pressed, and all that this opens, until something leads out.
TEST_F(TeamScreenTest, WhateverWayLeadsOutTheTeamIsSaved) {
    for (int mode : {ArmyMode::Normal, ArmyMode::Arena}) {
        std::vector<Way> ways{{"a card", {places[1]}}, {"a slot", {places[0]}}, {"a slot", {places[3]}}, {}};
        std::set<int> ends;
        rearrange(mode);
        const std::string last = kept(mode);
        ASSERT_NE(last, savedWithFlag(mode));
        Game::leaveScreen();  // the window is closed
        EXPECT_EQ(savedWithFlag(mode), last);
        for (size_t i = 0; i < ways.size(); ++i) {
            const Way way = ways[i];
            SCOPED_TRACE(format("mode %d:", mode) + way.names);
            rearrange(mode);
            ASSERT_EQ(kept(mode), seen() + kept(mode).substr(4));
            ASSERT_NE(kept(mode), savedWithFlag(mode));
            std::string team;
            std::vector<RefPtr<Node>> before;
            for (const Vec2& place : way.taps) {
                team = kept(mode);
                before = buttons();
                tap(place);
                play(0.5f);
            }
            if (stage() != Stage::TeamFormation) {
                ends.insert(stage());
                EXPECT_EQ(savedWithFlag(mode), team);
            } else if (way.taps.size() < (mode == ArmyMode::Arena ? 3u : 2u)) {
                for (const RefPtr<Node>& button : buttons()) {
                    if (std::ranges::count(before, button) > 0) continue;
                    ways.push_back({way.names + " " + button->getName(), way.taps});
                    ways.back().taps.push_back(middleOf(button.get()));
                }
            }
        }
        EXPECT_TRUE(ends.contains(Stage::Store));
        EXPECT_GE(ends.size(), 3u);
    }
}

// Two of a kind stand on the screen, one in the saved team: the server leaves him that one.
TEST_F(TeamScreenTest, CopiesThatAreGivenAwayLeaveTheTeam) {
    change(R"({"cards":{"1_card":{"num":2,"lv":4},"6_card":{"num":3}},
        "teams":[{"cards":["1_card","2_card","",""],"flag":"0"}]})");
    logIn();
    open(ArmyMode::Normal);
    const auto pick = [](const char* name) {
        tap(name);
        play(0.5f);
    };
    const std::string first = game->getTargetIndexCardBase("1_card")->name,
                      sixth = game->getTargetIndexCardBase("6_card")->name;
    tap(places[2]);
    play(1);
    tap(Vec2(300, 300));
    play(0.5f);
    pick("btn_SZ");
    ASSERT_EQ(seen(), "121-");
    tap(places[3]);
    play(1);
    pick(sixth.c_str());
    pick("btn_FJ");
    pick("btn_YH3");  // all but one of every card
    pick("btn_QD");
    EXPECT_EQ(game->myMaster->getMyTargetIndexCardBase("1_card")->num, 1);
    EXPECT_EQ(kept(), "12--");
}

// Releasing somebody out of the picker brings back the team that was saved.
TEST_F(TeamScreenTest, WhoeverStandsInTheTeamIsNotOfferedForIt) {
    change(R"({"teams":[{"cards":["1_card","2_card","",""],"flag":"0"}]})");
    logIn();
    open(ArmyMode::Normal);
    const auto press = [](auto where) {
        tap(where);
        play(1);
    };
    press(places[0]);
    press("btn_XZ");
    press(places[0]);
    press(game->getTargetIndexCardBase("3_card")->name.c_str());
    press("btn_SZ");
    ASSERT_EQ(seen(), "32--");
    press(places[2]);
    press(game->getTargetIndexCardBase("1_card")->name.c_str());
    press("btn_FJ");
    press("btn_YH1");
    press("btn_QD");
    play(3);
    EXPECT_EQ(game->myMaster->getMyTargetIndexCardBase("1_card")->num, 0);
    EXPECT_EQ(kept(), "32--");
}

// Its start is reported by way of the guide's end, which may take long.
TEST_F(TeamScreenTest, AGuidedFightIsPaidOnce) {
    change(R"({"stamina":50,"next_recover_stamina_time":2147483647,
        "teams":[{"cards":["1_card","2_card","3_card","5_card"],"flag":"0"}]})");
    logIn();
    game->guideFlags = {{"conquer", 1}};
    game->isFunctionGuide = true;
    game->currentCityId = "1";
    game->currentStage = 1;
    open(ArmyMode::Normal);
    MaskLayer::getInstance()->DetachMaskLayer();
    MaskLayer::getInstance()->guideStep = 11;  // it waits for the button
    spoil("api/charactor/turn_guide_flags", R"({"do":"late","seconds":0.5})");
    spoil("api/dungeon/start", R"({"do":"late","seconds":0.5})");
    const Vec2 start = middleOf(shown("btn_KSZD"));
    for (int i = 0; i < 30; ++i) {
        finger(TouchPhase::Began, start);
        finger(TouchPhase::Ended, start);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));  // its answer is under way
    }
    play(1);
    settle();
    EXPECT_EQ(stage(), Stage::BattleLoading);
    EXPECT_EQ(ownedThere()["stamina"], 50 - game->getCurrentConquerStamina("1", 1));
}

// As the later teams are at first.
TEST_F(TeamScreenTest, ATeamWithoutCardsHoldsNobody) {
    change(R"({"teams":[{"cards":["1_card","2_card","3_card",""],"flag":"2"},{},{},{}]})");
    logIn();
    open(ArmyMode::Normal);
    tap("Team 2");
    play(0.5f);
    EXPECT_EQ(seen(), "----");
    tap("Team 3");
    play(0.5f);
    tap("btn_FH");
    play(2);
    EXPECT_NE(stage(), Stage::TeamFormation);
    logIn();
    EXPECT_EQ(kept(), "123-") << "somebody must fight";
}

// One finger rests on a flag while another one starts the fight.
TEST_F(TeamScreenTest, AFlagThatIsChosenTooLateDoesNotHoldTheFightUp) {
    change(R"({"teams":[{"cards":["1_card","2_card","3_card","5_card"],"flag":"0"}]})");
    logIn();
    game->fightType = FightType::Conquest;
    game->currentCityId = "1";
    game->currentStage = 1;
    open(ArmyMode::Normal);
    spoil("api/dungeon/start", late);
    const Vec2 flag{330, 45}, start = middleOf(shown("btn_KSZD"));
    finger(TouchPhase::Began, flag);
    finger(TouchPhase::Began, start, 1);
    finger(TouchPhase::Ended, start, 1);
    finger(TouchPhase::Ended, flag);
    play(0.5f);
    EXPECT_EQ(stage(), Stage::BattleLoading);
}

TEST_F(TeamScreenTest, EveryKindOfFightBeginsWithTheTeamOfTheScreen) {
    struct Case {
        const char* what;
        int type, mode;
    };
    const Case cases[] = {{"a stage", FightType::Conquest, ArmyMode::Normal},
                          {"a stage again", FightType::Replay, ArmyMode::Normal},
                          {"a room", FightType::ChallengeRoom, ArmyMode::Normal},
                          {"the war", FightType::CityWar, ArmyMode::Normal},
                          {"the arena", FightType::Arena, ArmyMode::Arena}};
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        logInAs({player, R"({"nature":[7,7,7,7,7,7]})"});
        if (one.type == FightType::CityWar) {
            requests->send_CityWarInfo();
            settle();
            requests->send_SearchOppentInfo();
            settle();
        }
        const bool isConquest = one.type == FightType::Conquest;
        game->fightType = one.type;
        game->currentCityId = isConquest ? "1" : "0";
        game->currentStage = 1;
        game->challengeFloor = game->challengeRoom = "1";
        game->arenaSelectedCards = {"1_card", "2_card", "3_card", "5_card"};
        if (one.mode == ArmyMode::Arena) {
            change(R"({"pve":{"flag":"0"},"teams":[{"cards":["1_card","","",""],"flag":"3"}]})");
            requests->send_checkArena("pve");
            play(1.5f);
            tap("btn_JTY");  // the next flag
        } else {
            open(one.mode);
        }
        drag(places[0], places[1]);
        tap("btn_KSZD");
        if (isShown("btn_QD")) tap("btn_QD");  // there is room for more cards
        for (int i = 0; i < 20 && stage() != Stage::Battle; ++i) play(0.5f);
        ASSERT_EQ(stage(), Stage::Battle);
        play(1);
        auto* field = dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
        ASSERT_TRUE(field);
        EXPECT_EQ(written(Master::slotIds(field->ownArmy)), one.mode == ArmyMode::Arena ? "2135" : "213-");
        EXPECT_NE(field->enemyMaster->nature.front(), 7) << "the enemy has elements of his own";
        if (one.mode != ArmyMode::Arena) continue;
        EXPECT_EQ(game->arenaTeamIndex, "2") << "not that of the team at home";
        EXPECT_EQ(stored()["pve"]["flag"].text(), "2");
    }
}

}  // namespace
