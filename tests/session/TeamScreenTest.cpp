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

constexpr Vec2 slots[] = {{354, 519}, {784, 519}, {354, 269}, {784, 269}};  // their middles
constexpr Vec2 middleOfCard{217, 124};  // relative to its lower left corner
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

struct Taps {
    std::string names;
    std::vector<Vec2> places;
};

// Writes a team as the numbers of its cards, with "-" for an empty slot: "12-3".
std::string written(const std::vector<std::string>& ids) {
    std::string text;
    for (const std::string& id : ids) text += id.empty() ? "-" : id.substr(0, id.find('_'));
    return text;
}

// The screen on which players choose the cards and the flag of their teams, connected to a real server.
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
    // The team as shown on the screen.
    static std::string shownTeam() {
        std::vector<CardSprite*> cards;
        addCards(Director::getInstance()->getRunningScene(), cards);
        std::vector<std::string> ids(4);
        for (const CardSprite* card : cards) {
            const Vec2 middle = card->getParent()->convertToWorldSpace(card->getPosition()) + middleOfCard;
            const auto* slot = std::ranges::find(slots, middle);
            if (slot == std::end(slots)) return "a card beside its slot";
            std::string& id = ids[static_cast<size_t>(slot - slots)];
            if (!id.empty()) return "two cards in a slot";
            id = card->id;
        }
        return written(ids);
    }
    // The team that the game uses for the next fight.
    std::string usedTeam() const { return written(Master::slotIds(game->myMaster->army)); }
    std::string usedTeamAndFlag(int mode) const {
        if (mode == ArmyMode::Arena) return written(game->arenaSelectedCards) + game->arenaTeamIndex;
        return usedTeam() + game->myMaster->army->name;
    }
    std::string storedTeam(int team = 0) {
        return written(stored()["teams"][team]["cards"].places<std::string>());
    }
    std::string storedFlag(int team = 0) { return stored()["teams"][team]["flag"].text(); }
    std::string storedTeamAndFlag(int mode) {
        if (mode != ArmyMode::Arena) return storedTeam() + storedFlag();
        const JsonDocument record = stored();
        return written(record["pve"]["order"].places<std::string>()) + record["pve"]["flag"].text();
    }
    // Opens the screen, moves a card and changes the flag.
    void changeTeam(int mode) {
        if (std::ranges::count(usedTeam(), '-') > 2) logInAs({player});  // earlier taps have removed cards
        SceneManager::getInctanse()->RunScece(Stage::ConquestMap);
        play(0.2f);
        game->loginAwards.clear();  // they would cover the screen
        game->fightType = FightType::Conquest;
        game->currentCityId = "1";
        game->currentStage = 1;
        if (mode == ArmyMode::Arena) {
            if (game->arenaStep != 5) logInAs({player});  // an earlier tap has ended the run
            game->arenaSubMode = ArenaOpponent::Computer;
            requests->send_checkArena("pve");
            play(1.5f);
        } else {
            open(mode);
        }
        if (isShown("Team 1")) tap("Team 1");
        const size_t card = shownTeam().find_first_not_of('-');
        ASSERT_LT(card, 4u) << usedTeamAndFlag(mode) << " stage " << stage();
        drag(slots[card], slots[(card + 1) % 4]);
        const std::string before = usedTeamAndFlag(mode);
        for (const char* arrow : {rightArrow, leftArrow}) {
            if (usedTeamAndFlag(mode) == before) tap(arrow);
        }
    }
    static std::vector<RefPtr<Node>> buttons() {
        std::vector<RefPtr<Node>> found;
        addButtons(Director::getInstance()->getRunningScene(), found);
        return found;
    }
};

TEST_F(TeamScreenTest, DraggingNeverLosesOrDuplicatesACard) {
    struct Case {
        const char* what;
        std::function<void()> dragCard;
        const char* expectedTeam;
    };
    const Case cases[] = {
        {"to an empty slot", [] { drag(slots[0], slots[3]); }, "-231"},
        {"to another card", [] { drag(slots[0], slots[1]); }, "213-"},
        {"to no slot", [] { drag(slots[0], {1000, 700}); }, "123-"},
        {"out of the window", [] { drag(slots[0], {-300, 900}); }, "123-"},
        {"a phone call cancels the touch", [] { drag(slots[0], slots[3], TouchPhase::Cancelled); }, "123-"},
        {"two fingers",
         [] {
             finger(TouchPhase::Began, slots[0]);
             finger(TouchPhase::Began, slots[1], 1);
             finger(TouchPhase::Moved, slots[3], 1);
             finger(TouchPhase::Moved, slots[3]);
             finger(TouchPhase::Ended, slots[3], 1);
             finger(TouchPhase::Ended, slots[3]);
         },
         "-231"},
        {"a reply arrives during the drag",
         [] {
             finger(TouchPhase::Began, slots[0]);
             finger(TouchPhase::Moved, slots[2]);
             Player::tap(leftArrow);
             finger(TouchPhase::Moved, slots[3]);
             finger(TouchPhase::Ended, slots[3]);
         },
         "123-"},
        {"a reply arrives after the drag",
         [this] {
             spoil("api/card/set_team", late);
             const Vec2 arrow = middleOf(shown(leftArrow));
             finger(TouchPhase::Began, slots[0]);
             finger(TouchPhase::Began, arrow, 1);
             finger(TouchPhase::Ended, arrow, 1);
             finger(TouchPhase::Moved, slots[3]);
             finger(TouchPhase::Ended, slots[3]);
             settle();
         },
         "-231"},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        logInAs({player});
        open(ArmyMode::Normal);
        ASSERT_EQ(shownTeam(), "123-");
        one.dragCard();
        play(0.3f);
        EXPECT_EQ(shownTeam(), one.expectedTeam);
        tap(rightArrow);  // changing the flag saves the team
        EXPECT_EQ(shownTeam(), one.expectedTeam);
        EXPECT_EQ(usedTeam(), one.expectedTeam);
        EXPECT_EQ(storedTeam(), one.expectedTeam);
    }
}

// Choosing a flag first saves the team with its old flag. The new one is saved when the player changes the
// team.
TEST_F(TeamScreenTest, EachTeamKeepsItsOwnFlag) {
    tap(leftArrow);
    EXPECT_EQ(storedTeam(0), "123-");
    EXPECT_EQ(storedFlag(0), "2");
    tap("Team 2");
    EXPECT_EQ(storedFlag(0), "0");
    EXPECT_EQ(shownTeam(), "-6--");
    EXPECT_EQ(usedTeam(), "-6--");
    tap("Team 1");
    EXPECT_EQ(shownTeam(), "123-");
    EXPECT_EQ(storedTeam(1), "-6--");
    EXPECT_EQ(storedFlag(1), "3");
}

TEST_F(TeamScreenTest, HoldingAFlagExplainsItWithoutChoosingIt) {
    finger(TouchPhase::Began, {420, 45});
    play(0.5f);
    EXPECT_TRUE(isShown("junqiXQ.csb"));
    EXPECT_TRUE(isShown("junqiXQ1.csb"));
    finger(TouchPhase::Ended, {420, 45});
    play(0.5f);
    EXPECT_FALSE(isShown("junqiXQ.csb"));
    EXPECT_EQ(game->myMaster->army->name, "2");
}

TEST_F(TeamScreenTest, ATaskReminderIsShownOnce) {
    game->remindTaskList.pushBack(autoreleased(new TaskInfo));
    for (bool isFirst : {true, false}) {
        open(ArmyMode::Normal);
        EXPECT_EQ(isShown("renwuneirong2.csb"), isFirst);
        play(3);
        EXPECT_FALSE(isShown("renwuneirong2.csb"));
    }
}

TEST_F(TeamScreenTest, ARefusedSaveKeepsTheChangesOnScreen) {
    drag(slots[0], slots[3]);
    for (const char* button : {"Team 2", backButton}) {
        spoil("api/card/set_team", refusal);
        tap(button);
        play(0.5f);
        ASSERT_TRUE(isShown("Not now.")) << button;
        tap("OK");
        play(1);
        EXPECT_EQ(stage(), Stage::TeamFormation);
        EXPECT_EQ(shownTeam(), "-231");
    }
    tap("Team 2");
    EXPECT_EQ(shownTeam(), "-6--");
    EXPECT_EQ(storedTeam(), "-231");
}

// Taps every button on the screen, and every button that appears then, until a tap opens another screen.
TEST_F(TeamScreenTest, EveryWayOutSavesTheTeam) {
    for (int mode : {ArmyMode::Normal, ArmyMode::Arena}) {
        std::vector<Taps> attempts{
            {"a card", {slots[1]}}, {"a slot", {slots[0]}}, {"a slot", {slots[3]}}, {}};
        std::set<int> nextScreens;
        changeTeam(mode);
        const std::string changed = usedTeamAndFlag(mode);
        ASSERT_NE(changed, storedTeamAndFlag(mode));
        Game::leaveScreen();  // as when the window is closed
        EXPECT_EQ(storedTeamAndFlag(mode), changed);
        for (size_t i = 0; i < attempts.size(); ++i) {
            const Taps taps = attempts[i];
            SCOPED_TRACE(format("mode %d:", mode) + taps.names);
            changeTeam(mode);
            ASSERT_EQ(usedTeamAndFlag(mode), shownTeam() + usedTeamAndFlag(mode).substr(4));
            ASSERT_NE(usedTeamAndFlag(mode), storedTeamAndFlag(mode));
            std::string team;
            std::vector<RefPtr<Node>> before;
            for (const Vec2& place : taps.places) {
                team = usedTeamAndFlag(mode);
                before = buttons();
                tap(place);
                play(0.5f);
            }
            if (stage() != Stage::TeamFormation) {
                nextScreens.insert(stage());
                EXPECT_EQ(storedTeamAndFlag(mode), team);
            } else if (taps.places.size() < (mode == ArmyMode::Arena ? 3u : 2u)) {
                for (const RefPtr<Node>& button : buttons()) {
                    if (std::ranges::count(before, button) > 0) continue;
                    attempts.push_back({taps.names + " " + button->getName(), taps.places});
                    attempts.back().places.push_back(middleOf(button.get()));
                }
            }
        }
        EXPECT_TRUE(nextScreens.contains(Stage::Store));
        EXPECT_GE(nextScreens.size(), 3u);
    }
}

// The screen shows two copies of a card, but the stored team contains only one, which the player keeps.
TEST_F(TeamScreenTest, DismissedCopiesLeaveTheTeam) {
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
    tap(slots[2]);
    play(1);
    tap(firstCard);
    play(0.5f);
    pick(addToTeamButton);
    ASSERT_EQ(shownTeam(), "121-");
    tap(slots[3]);
    play(1);
    pick(sixth.c_str());
    pick(dismissTab);
    pick(dismissAllSparesButton);  // dismisses all copies but one of every card
    pick(okButton);
    EXPECT_EQ(game->myMaster->getMyTargetIndexCardBase("1_card")->num, 1);
    EXPECT_EQ(usedTeam(), "12--");
}

// The reply to a dismissal in the picker contains the stored team, which must not replace the one on screen.
TEST_F(TeamScreenTest, DismissingACardInThePickerKeepsTheTeam) {
    change(R"({"teams":[{"cards":["1_card","2_card","",""],"flag":"0"}]})");
    logIn();
    open(ArmyMode::Normal);
    const auto press = [](auto where) {
        tap(where);
        play(1);
    };
    press(slots[0]);
    press(getCardButton);
    press(slots[0]);
    press(game->getTargetIndexCardBase("3_card")->name.c_str());
    press(addToTeamButton);
    ASSERT_EQ(shownTeam(), "32--");
    press(slots[2]);
    press(game->getTargetIndexCardBase("1_card")->name.c_str());
    press(dismissTab);
    press(dismissOneButton);
    press(okButton);
    play(3);
    EXPECT_EQ(game->myMaster->getMyTargetIndexCardBase("1_card")->num, 0);
    EXPECT_EQ(usedTeam(), "32--");
}

// The game reports the end of the guide before it starts the fight. Both replies are late here.
TEST_F(TeamScreenTest, ImpatientTapsStartAGuidedFightOnce) {
    change(R"({"stamina":50,"next_recover_stamina_time":2147483647,
        "teams":[{"cards":["1_card","2_card","3_card","5_card"],"flag":"0"}]})");
    logIn();
    game->guideFlags = {{"conquer", 1}};
    game->isFunctionGuide = true;
    game->currentCityId = "1";
    game->currentStage = 1;
    open(ArmyMode::Normal);
    MaskLayer::getInstance()->DetachMaskLayer();
    MaskLayer::getInstance()->guideStep = 11;  // the guide points at the button
    spoil("api/charactor/turn_guide_flags", R"({"do":"late","seconds":0.5})");
    spoil("api/dungeon/start", R"({"do":"late","seconds":0.5})");
    const Vec2 start = middleOf(shown(startButton));
    for (int i = 0; i < 30; ++i) {
        finger(TouchPhase::Began, start);
        finger(TouchPhase::Ended, start);
        std::this_thread::sleep_for(
            std::chrono::milliseconds(20));  // lets the replies arrive between the taps
    }
    play(1);
    settle();
    EXPECT_EQ(stage(), Stage::BattleLoading);
    EXPECT_EQ(ownedThere()["stamina"], 50 - game->getCurrentConquerStamina("1", 1));
}

TEST_F(TeamScreenTest, TheScreenCanBeClosedWithAnEmptyTeam) {
    change(R"({"teams":[{"cards":["1_card","2_card","3_card",""],"flag":"2"},{},{},{}]})");
    logIn();
    open(ArmyMode::Normal);
    tap("Team 2");
    play(0.5f);
    EXPECT_EQ(shownTeam(), "----");
    tap("Team 3");
    play(0.5f);
    tap(backButton);
    play(2);
    EXPECT_NE(stage(), Stage::TeamFormation);
    logIn();
    EXPECT_EQ(usedTeam(), "123-") << "The next fight needs a team with cards.";
}

// One finger is on a flag while another one starts the fight.
TEST_F(TeamScreenTest, ChoosingAFlagTooLateDoesNotBlockTheFight) {
    change(R"({"teams":[{"cards":["1_card","2_card","3_card","5_card"],"flag":"0"}]})");
    logIn();
    game->fightType = FightType::Conquest;
    game->currentCityId = "1";
    game->currentStage = 1;
    open(ArmyMode::Normal);
    spoil("api/dungeon/start", late);
    const Vec2 flag{330, 45}, start = middleOf(shown(startButton));
    finger(TouchPhase::Began, flag);
    finger(TouchPhase::Began, start, 1);
    finger(TouchPhase::Ended, start, 1);
    finger(TouchPhase::Ended, flag);
    play(0.5f);
    EXPECT_EQ(stage(), Stage::BattleLoading);
}

TEST_F(TeamScreenTest, EveryTypeOfFightUsesTheShownTeamAndFlag) {
    struct Case {
        const char* what;
        int type, mode;
    };
    const Case cases[] = {{"a stage", FightType::Conquest, ArmyMode::Normal},
                          {"a replay", FightType::Replay, ArmyMode::Normal},
                          {"a room", FightType::ChallengeRoom, ArmyMode::Normal},
                          {"the city war", FightType::CityWar, ArmyMode::Normal},
                          {"the arena", FightType::Arena, ArmyMode::Arena}};
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        logInAs({player, R"({"nature":[7,7,7,7,7,7],
            "cities":{"0":{"floors":{"1":{"rooms":{"2":{"status":1}}}}}}})"});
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
        game->challengeFloor = "1";
        game->challengeRoom = "2";  // the first room lends its own team
        game->arenaSelectedCards = {"1_card", "2_card", "3_card", "5_card"};
        if (one.mode == ArmyMode::Arena) {
            change(R"({"pve":{"flag":"0"},"teams":[{"cards":["1_card","","",""],"flag":"3"}]})");
            requests->send_checkArena("pve");
            play(1.5f);
            tap(rightArrow);  // the next flag
        } else {
            open(one.mode);
            tap("Team 2");
            tap(leftArrow);  // the flag of the city that its card is from
        }
        drag(slots[1], slots[0]);
        const int armour = game->myMaster->army->getArror();
        tap(startButton);
        if (isShown(okButton)) tap(okButton);  // starts although slots are empty
        awaitBattle();
        play(1);
        auto* field = dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
        ASSERT_TRUE(field);
        EXPECT_EQ(written(Master::slotIds(field->ownArmy)), one.mode == ArmyMode::Arena ? "2135" : "6---");
        EXPECT_NE(field->enemyMaster->nature.front(), 7) << "The enemy does not have the player's elements.";
        if (one.mode == ArmyMode::Arena) {
            EXPECT_EQ(game->arenaTeamIndex, "2") << "The arena's flag is not the one of the first team.";
            EXPECT_EQ(stored()["pve"]["flag"].text(), "2");
            continue;
        }
        EXPECT_EQ(field->ownArmy->getArror(), armour)
            << "The flag gives the same armour as on the team screen.";
        EXPECT_EQ(storedTeam(1), "6---");
        EXPECT_EQ(storedFlag(1), "2");
        EXPECT_EQ(storedTeam(0), "123-") << "The first team stays the same.";
    }
}

}  // namespace
