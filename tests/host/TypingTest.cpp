// Texts on their way from the keyboard to a text field. Asian input methods first show a text that is still
// being composed, and enter it later. `play` runs its functions one after the other, a few frames apart.
#include "WindowFixture.h"
#include "engine/scene/Touch.h"

using namespace engine;

namespace {

class TypingTest : public WindowTest {
protected:
    // The window receives text events directly, because not every platform accepts them in SDL's queue.
    void enter(const char* letters) {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        std::snprintf(event.text.text, sizeof event.text.text, "%s", letters);
        window->handle(event);
    }
    void compose(const char* letters) {
        SDL_Event event{};
        event.type = SDL_TEXTEDITING;
        std::snprintf(event.edit.text, sizeof event.edit.text, "%s", letters);
        window->handle(event);
    }
    // SDL sends long texts as another kind of event.
    void composeLong(const char* letters) {
        SDL_Event event{};
        event.type = SDL_TEXTEDITING_EXT;
        event.editExt.text = SDL_strdup(letters);  // the window frees the copy
        window->handle(event);
    }
};

TEST_F(TypingTest, TextBeingComposedIsShownButNotYetEntered) {
    std::string before;
    play({[&] { box->openKeyboard(); }, [&] { before = picture(); }, [&] { compose("ni"); },
          [&] {
              EXPECT_TRUE(picture() != before);
              EXPECT_EQ(box->getText(), "");
              compose("");
              enter("你");
          }});
    EXPECT_EQ(box->getText(), "你");
}

TEST_F(TypingTest, AnEmojiMayArriveInTwoHalves) {
    play({[&] { box->openKeyboard(); },
          [&] {  // the surrogate pair from Java, each half encoded by itself
              enter("a\xed\xa0\xbd");
              enter("\xed\xb8\x80");
          },
          [&] {
              EXPECT_EQ(box->getText(), "a😀");
              pushKey(SDL_KEYDOWN, SDLK_BACKSPACE);
          }});
    EXPECT_EQ(box->getText(), "a");
}

// Some Korean input methods send the key that ends a syllable, such as the space bar, before the finished
// syllable. The text field has to swap them.
TEST_F(TypingTest, TheKeyThatEndsASyllableMayArriveBeforeTheSyllable) {
    play({[&] { box->openKeyboard(); },
          [&] {
              compose("녕");
              enter(" ");
              compose("");
              enter("녕");
          },
          [&] {
              EXPECT_EQ(box->getText(), "녕 ");
              pushKey(SDL_KEYDOWN, SDLK_BACKSPACE);
              pushKey(SDL_KEYDOWN, SDLK_BACKSPACE);
          }});
    EXPECT_EQ(box->getText(), "");
}

TEST_F(TypingTest, TappingOutsideATextFieldEntersTheComposedText) {
    play({[&] { box->openKeyboard(); }, [&] { composeLong("わたしのなまえはなかの"); },
          [] { Input::touch(0, TouchPhase::Began, {900, 100}); }});
    EXPECT_FALSE(box->isOpen());
    EXPECT_EQ(box->getText(), "わたしのなまえはなかの");
}

TEST_F(TypingTest, ClosingTheKeyboardEntersTheComposedText) {
    play({[&] { box->openKeyboard(); }, [&] { compose("녕"); }, [] { SDL_StopTextInput(); }});
    EXPECT_FALSE(box->isOpen());
    EXPECT_EQ(box->getText(), "녕");
}

}  // namespace
