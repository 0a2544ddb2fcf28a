#include "CoreFight/PlayLayer.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Random.h"
#include "engine/scene/Touch.h"
#include "host/drive/Fighter.h"
#include "host/drive/Pupil.h"

namespace {

// The scripted battles, each from its story to the next one's.
class LessonsTest : public SessionTest {
protected:
    static SceneManager& scenes() { return *SceneManager::getInctanse(); }
    static MaskLayer& mask() { return *MaskLayer::getInstance(); }
    static PlayLayer* battle() { return dynamic_cast<PlayLayer*>(scenes().m_curLayer.get()); }

    void begin(int number) {
        lesson = number;
        scenes().RunScece(Stage::Login);
        play(0.1f);
        logInAs({R"({"newbie_step":)" + std::to_string(number) + "}"});
        requests->gotoMianOrNewBie();
    }
    bool isOver() const { return !scenes().m_isNewBie || scenes().m_newBieStep != lesson; }

    void touch(Vec2 from, Vec2 to) const {
        Input::touch(0, TouchPhase::Began, from);
        play(0.05f);
        if (from != to) Input::touch(0, TouchPhase::Moved, to);
        Input::touch(0, TouchPhase::Ended, to);
    }
    void doAsTold() {
        if (const auto next = Pupil::next()) touch(next->from, next->to);
    }
    void touchAnywhere() const {
        auto anywhere = [] {
            return Vec2(static_cast<float>(Random::arc4random() % 1334),
                        static_cast<float>(Random::arc4random() % 650));  // the gear above leads out
        };
        const Vec2 from = anywhere();
        touch(from, Random::arc4random() % 2 ? from : anywhere());
    }
    std::string where() const {
        return "step " + std::to_string(mask().guideStep) + " of lesson " + std::to_string(lesson) +
               ", stage " + std::to_string(scenes().m_curStage);
    }

    // In the later ones the server has no part: its replies are made here.
    void beginLater(int number, const std::string& enemies) {
        auto reply = [](const std::string& data) {
            return R"({"do":"text","text":"{\"timestamp\":1800000000,\"update_userInfo\":{},\"data\":)" +
                   data + "}\"}";
        };
        spoil("api/dungeon/start", reply(R"({\"enemy_team\":[)" + enemies + R"(],\"enemy_lv\":[1,1,1,1]})"));
        spoil("api/dungeon/end", reply(R"({\"exp\":1})"));
        begin(number);
        game->guideMod = 1;
    }
    // What the mask lets through to the battle.
    bool isFree() const {
        return battle() && mask().maskRoot && mask().eatOutsideTouches && mask().touchRect.size.width <= 0 &&
               !mask().touchListener->isSwallowTouches();
    }
    void fight() {
        const auto next = fighter.next();
        if (next) touch(next->from, next->to);
    }
    Fighter fighter;
    int lesson = 0;
    static constexpr int longest = 400;
};

// Whatever he touches meanwhile, what he is told to do leads on.
TEST_F(LessonsTest, NobodyIsStuckWhoTouchesAtRandomAndTooEarly) {
    for (int number = 0; number < 3; ++number) {
        for (uint32_t seed = 1; seed <= 10; ++seed) {
            SCOPED_TRACE(testing::Message() << "seed " << seed);
            Random::seed(seed);
            begin(number);
            for (int i = 0; i < longest && !isOver(); ++i) {
                play(0.1f * static_cast<float>(Random::arc4random() % 8));
                Random::arc4random() % 2 ? touchAnywhere() : doAsTold();
            }
            ASSERT_TRUE(isOver()) << where();
        }
    }
}

TEST_F(LessonsTest, ThreeOfTheLaterOnesAreWonBetweenTwoStories) {
    for (int number : {3, 5, 7}) {
        beginLater(number, R"(\"53_card\")");
        for (int i = 0; i < longest && !isOver(); ++i) {
            play(0.5f);
            isFree() ? fight() : doAsTold();
        }
        EXPECT_TRUE(isOver()) << where();
    }
}

}  // namespace
