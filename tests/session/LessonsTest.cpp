#include "CoreFight/AI.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/scene/Touch.h"
#include "host/players/Fighter.h"
#include "host/players/Pupil.h"

namespace {

// The tutorial battles ("lessons"), each with the story before it. The server only knows the first three.
class LessonsTest : public SessionTest {
protected:
    static SceneManager& scenes() { return *SceneManager::getInctanse(); }
    static MaskLayer& mask() { return *MaskLayer::getInstance(); }
    static PlayLayer* battle() { return dynamic_cast<PlayLayer*>(scenes().m_curLayer.get()); }

    void begin(int number) {
        lesson = number;
        scenes().RunScece(Stage::Login);
        play(0.1f);
        logInAs({format(R"({"name":"Tansy %d","newbie_step":%d})", ++players, number)});
        requests->gotoMianOrNewBie();
    }
    bool isOver() const { return !scenes().m_isNewBie || scenes().m_newBieStep != lesson; }

    void touch(Vec2 from, Vec2 to) const {
        Input::touch(0, TouchPhase::Began, from);
        play(0.05f);
        if (from != to) Input::touch(0, TouchPhase::Moved, to);
        Input::touch(0, TouchPhase::Ended, to);
    }
    void followGuide() {
        if (const auto next = Pupil::next()) touch(next->from, next->to);
    }
    void touchAnywhere() const {
        auto anywhere = [] {
            return Vec2{static_cast<float>(Random::arc4random() % 1334),
                        static_cast<float>(Random::arc4random() % 650)};  // never the settings button above
        };
        const Vec2 from = anywhere();
        touch(from, Random::arc4random() % 2 ? from : anywhere());
    }
    std::string position() const {
        return "step " + std::to_string(mask().guideStep) + " of lesson " + std::to_string(lesson) +
               ", stage " + std::to_string(scenes().m_curStage);
    }

    // Starts one of the lessons that the server does not know, so the test writes the server's replies.
    void beginOffline(int number, const std::string& enemies) {
        auto reply = [](const std::string& data) {
            return R"({"do":"text","text":"{\"timestamp\":1800000000,\"update_userInfo\":{},\"data\":)" +
                   data + "}\"}";
        };
        spoil("api/dungeon/start", reply(R"({\"enemy_team\":[)" + enemies + R"(],\"enemy_lv\":[1,1,1,1]})"));
        spoil("api/dungeon/end", reply(R"({\"exp\":1})"));
        begin(number);
        game->guideMod = 1;
    }
    // True if the guide's mask lets all touches through to the battle.
    bool mayTouchBattle() const {
        return battle() && mask().maskRoot && mask().eatOutsideTouches && mask().touchRect.size.width <= 0 &&
               !mask().touchListener->isSwallowTouches();
    }
    void fight() {
        const auto next = fighter.next();
        if (next) touch(next->from, next->to);
    }
    // Makes the next move of a puzzle battle: a certain swap first, then only skills. Lesson 6 also
    // needs any swap as its third move. `mistake` is the number of the move to be replaced with a wrong swap.
    void solve(int mistake) {
        PlayLayer& field = *battle();
        const int moves = mask().battleGuideCounter;
        if (field.skillPanelLayer || SkillManage::getInstance()->ISOpenTwoclick_CardSprite()) return fight();
        if (field.gameStage != BattleStage::OwnAction || !field.isBoardSettled || !field.maySwap()) return;
        if (moves == mistake || (lesson == 6 && moves == 2)) return swapAnything();
        if (moves == 0)
            return touch(lesson == 4 ? field.GetBallPostion(3, 3) : field.GetBallPostion(4, 4),
                         field.GetBallPostion(3, 4));
        for (CardSprite* card : field.ownArmy->cards) {
            if (field.mayCast(card)) return tap(card->convertToWorldSpace({20, 20}));
        }
    }
    void swapAnything() const {
        AI* ai = AI::getInstance();
        ai->createTwoConnectArray(battle()->sushiMatrix);
        const SelectWay& way = *ai->selectWays.front();
        touch(battle()->GetBallPostion(way.fromSushi->getRow(), way.fromSushi->getCol()),
              battle()->GetBallPostion(way.toSushi->getRow(), way.toSushi->getCol()));
    }
    Fighter fighter;
    int lesson = 0, players = 0;
    static constexpr int mostSteps = 800;
};

TEST_F(LessonsTest, RandomAndEarlyTouchesDoNotBlockTheTutorial) {
    for (int number = 0; number < 3; ++number) {
        for (uint32_t seed : {1, 2, 3, 4, 5, 6, 7, 8, 9, 25}) {  // 25 touches gems that are still falling
            SCOPED_TRACE(testing::Message() << "seed " << seed);
            Random::seed(seed);
            begin(number);
            for (int i = 0; i < mostSteps && !isOver(); ++i) {
                play(0.1f * static_cast<float>(Random::arc4random() % 8));
                Random::arc4random() % 2 ? touchAnywhere() : followGuide();
            }
            ASSERT_TRUE(isOver()) << position();
        }
    }
}

// The requests at the end of a lesson and at the start of the next one fail once each.
TEST_F(LessonsTest, ServerErrorsDoNotBlockTheTutorial) {
    constexpr const char *retry = okButton, *leave = cancelButton;
    const std::pair<const char*, const char*> troubles[] = {
        {refusal, retry}, {loseReply, retry}, {loseReply, leave}, {R"({"do":"refuse"})", leave}};
    for (int number = 0; number < 3; ++number) {
        for (const auto& [fault, button] : troubles) {
            SCOPED_TRACE(std::string(fault) + button);
            control("reset", "{}");
            begin(number);
            for (int i = 0; i < 60 && stage() != Stage::Battle; ++i) play(0.5f);
            spoil("api/dungeon/end", fault);
            if (number < 2) {
                spoil("api/charactor/set_newbie_step", fault);
                spoil("api/dungeon/start", fault);
            }
            const int next = number < 2 ? Stage::Battle : Stage::Hub;
            bool hasLeft = false;
            for (int i = 0; i < mostSteps && !(hasLeft && stage() == next); ++i) {
                play(0.5f);
                hasLeft = hasLeft || (isOver() && stage() != Stage::Battle);
                if (isShown("Not now.")) {
                    tap("OK");
                } else if (isShown(connectionLost)) {
                    tap(button);
                } else if (stage() == Stage::Login && isShown(loginButton)) {
                    tap(loginButton);
                } else {
                    followGuide();
                }
            }
            EXPECT_TRUE(isOver() && stage() == next) << position();
            EXPECT_EQ(stored()["newbie_step"].number(), number < 2 ? number + 1 : 8);
            EXPECT_EQ(stored()["counts"]["guided"].number(), number + 1) << "Each lesson pays once.";
        }
    }
}

TEST_F(LessonsTest, TheLessonsWithoutRiddlesCanBeWon) {
    for (int number : {3, 5, 7}) {
        beginOffline(number, R"(\"53_card\")");
        for (int i = 0; i < mostSteps && !isOver(); ++i) {
            play(0.5f);
            mayTouchBattle() ? fight() : followGuide();
        }
        EXPECT_TRUE(isOver()) << position();
    }
}

// After a wrong swap, the guide explains the mistake and the battle starts over.
TEST_F(LessonsTest, RiddlesStartOverAfterAMistake) {
    constexpr int never = -1;
    const std::pair<int, std::vector<int>> puzzles[] = {{4, {never, 1, 2}}, {6, {never, 1, 3}}};
    for (const auto& [number, mistakes] : puzzles) {
        for (int mistake : mistakes) {
            SCOPED_TRACE(mistake);
            beginOffline(number, R"(\"53_card\")");
            bool hasErred = false;
            for (int i = 0; i < mostSteps && !isOver(); ++i) {
                play(0.5f);
                hasErred = hasErred || mask().guideStep >= 200;  // the steps that explain a mistake
                mayTouchBattle() ? solve(hasErred ? never : mistake) : followGuide();
            }
            EXPECT_TRUE(isOver()) << position();
            EXPECT_EQ(hasErred, mistake != never);
        }
    }
}

}  // namespace
