// The game's window while another app is in front, or after it was minimised. `play` runs one step of a test
// in every third frame.
#include <thread>

#include "NetWork/HelperPVP.h"
#include "WaitFor.h"
#include "WindowFixture.h"

using namespace engine;

namespace {

// Phones can take the graphics context away while another app is in front.
TEST_F(WindowTest, TheWindowRecoversFromALostGraphicsContext) {
    std::string before;
    play({[&] { before = picture(); },
          [] {
              SDL_Window* shown = SDL_GL_GetCurrentWindow();
              SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
              SDL_GL_CreateContext(shown);
              push(SDL_RENDER_DEVICE_RESET);
          },
          [&] { EXPECT_TRUE(picture() == before); }});
}

TEST_F(WindowTest, ALowMemoryWarningDoesNotChangeTheDisplayedPicture) {
    std::string before;
    play({[&] { before = picture(); }, [] { push(SDL_APP_LOWMEMORY); },
          [&] { EXPECT_TRUE(picture() == before); }});
}

TEST_F(WindowTest, TheScreenMayTurnOffWhileTheGameIsInTheBackground) {
    // `play` runs no steps while the game is in the background, so a second thread brings the game back.
    std::thread player;
    const auto returnWhenScreenMayTurnOff = [] {
        waitFor([] { return SDL_IsScreenSaverEnabled() == SDL_TRUE; });
        push(SDL_APP_DIDENTERFOREGROUND);
    };
    play({[] { EXPECT_FALSE(SDL_IsScreenSaverEnabled()); },
          [&] {
              push(SDL_APP_WILLENTERBACKGROUND);
              player = std::thread(returnWhenScreenMayTurnOff);
          },
          [] { EXPECT_FALSE(SDL_IsScreenSaverEnabled()) << "the game is in front again"; }});
    player.join();
    EXPECT_EQ(game.events, "sleeps wakes ");
    EXPECT_TRUE(game.canScreenTurnOff);
}

TEST_F(WindowTest, ADuelContinuesInAMinimisedWindow) {
    auto& connection = HelperPVP::getInstance()->m_socket;
    connection = std::make_unique<WebSocket>();  // exists only during a duel
    // If the game sleeps by mistake, this wakes it up again. Otherwise, the test would never end.
    game.afterSleep = [] { pushWindow(SDL_WINDOWEVENT_RESTORED); };
    play({[] { pushWindow(SDL_WINDOWEVENT_MINIMIZED); },
          [] { EXPECT_TRUE(SDL_IsScreenSaverEnabled()) << "nobody looks at the game"; }});
    connection = nullptr;
    EXPECT_EQ(game.events, "") << "the game does not sleep";
}

}  // namespace
