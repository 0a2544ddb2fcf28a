/*
 * Logs a player in at a chosen lesson and plays it through simulated touches. begin() has to come
 * first, because it sets `lesson`, with which isLessonOver() compares the game's own tutorial
 * step. From then on a test alternates between letting time pass and touching, usually where Pupil
 * says the guide wants the next touch.
 */
#pragma once

#include <functional>
#include <string>

#include "CoreFight/PlayLayer.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"
#include "host/players/Pupil.h"

// The tutorial battles ("lessons"), each with the story before it.
class LessonsFixture : public SessionTest {
protected:
    static constexpr int mostSteps = 800;  // A lesson that takes more steps is stuck.

    static SceneManager& scenes() { return *SceneManager::getInctanse(); }
    static MaskLayer& guide() { return *MaskLayer::getInstance(); }

    void begin(int number) {
        lesson = number;
        open(Stage::Login);
        // The counter gives each player of a test a different name: "Tansy 1", then "Tansy 2".
        logInAs({format(R"({"name":"Tansy %d","newbie_step":%d})", ++players, number)});
        requests->gotoMianOrNewBie();
    }
    bool isLessonOver() const { return !scenes().m_isNewBie || scenes().m_newBieStep != lesson; }
    void expectLessonIsOver() const {
        EXPECT_TRUE(isLessonOver()) << "Lesson " << lesson << " is stuck in step " << guide().guideStep
                                    << " on screen " << stage();
    }

    // Calls `makeTouch` every half second until `isDone`, or until the player is stuck.
    static void touchUntil(const std::function<bool()>& isDone, const std::function<void()>& makeTouch) {
        // `isDone` is asked before each step, so nothing is touched if it already holds. 800 steps
        // of 0.5 s are 400 s of play, plus the touches.
        for (int i = 0; i < mostSteps && !isDone(); ++i) {
            play(0.5f);
            makeTouch();
        }
    }
    static void touch(Vec2 from, Vec2 to) {
        constexpr float secondsOfTouch = 0.05f;
        Input::touch(0, TouchPhase::Began, from);
        play(secondsOfTouch);
        if (from != to) Input::touch(0, TouchPhase::Moved, to);
        Input::touch(0, TouchPhase::Ended, to);
    }
    static void followGuide() {
        // Touches nothing while the guide expects no touch.
        if (const auto next = Pupil::next()) touch(next->from, next->to);
    }

    int lesson = 0, players = 0;
};
