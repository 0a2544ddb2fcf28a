// Text fields: which characters they accept, and when the keyboard opens and closes.
#include "engine/UiFixture.h"
#include "engine/ui/EditBox.h"

using namespace engine;

namespace {

// The fixture is the delegate of its own field. The scene belongs to the base class and exists
// before the member initializers run, so the box can be added there, and it is ready when the
// constructor's body uses it.
struct EditBoxTest : UiTest, EditBoxDelegate {
    EditBoxTest() {
        box->setPosition({200, 100});
        box->setDelegate(this);
    }
    void editBoxReturn(EditBox*) override { ++returns; }

    EditBox* addBox() const {
        EditBox* made = EditBox::create({200, 40});
        scene->addChild(made);
        return made;
    }
    // The text is sent to the input and not to a certain field, so it reaches whichever field has
    // the keyboard open. The step lets the game handle it.
    static void type(const std::string& text) {
        Input::text(text);
        step();
    }

    EditBox* box = addBox();
    int returns = 0;  // how many times the player has finished typing
};

constexpr const char* rainbowFlag = "🏳️‍🌈";  // four Unicode characters, but players see one

// Characters

TEST_F(EditBoxTest, TheLengthIsLimitedInVisibleCharacters) {
    box->setMaxLength(4);
    box->openKeyboard();
    // The letters a, 中, 文 and b fill the four places, so c and d are dropped. Two backspaces free
    // two places, which the flag and the accented e then fill, although together they consist of
    // six Unicode characters.
    type("a中文\tbcd");
    EXPECT_EQ(box->getText(), "a中文b") << "the tab is ignored";
    type("\b\b");
    EXPECT_EQ(box->getText(), "a中");
    type(std::string(rainbowFlag) + "e\u0301");
    EXPECT_EQ(box->getText(), std::string("a中") + rainbowFlag + "e\u0301");
    type("\b\b");
    EXPECT_EQ(box->getText(), "a中") << "a visible character is deleted as a whole";
}

TEST_F(EditBoxTest, TheLengthCanAlsoBeLimitedInBytes) {
    constexpr int characters = 4, bytes = 5;
    box->setMaxLength(characters, bytes);
    box->openKeyboard();
    // The a takes one byte and 中 takes three, so one of the five bytes is left. The flag needs far
    // more and is refused as a whole, but the z still fits.
    type("a中");
    type(rainbowFlag);
    EXPECT_EQ(box->getText(), "a中") << "a character that is too long is not cut";
    type("z");
    EXPECT_EQ(box->getText(), "a中z");
}

TEST_F(EditBoxTest, InvisibleAndInvalidCharactersAreIgnored) {
    box->openKeyboard();
    // The last string holds the bytes of a lone surrogate, which valid UTF-8 may not contain.
    const char *rightToLeftMark = "\u202e", *spaceWithoutWidth = "\u200b", *halfAnEmoji = "\xed\xa0\xbd";
    for (const char* text : {rightToLeftMark, spaceWithoutWidth, halfAnEmoji}) type(text);
    EXPECT_EQ(box->getText(), "");
}

TEST_F(EditBoxTest, ANumericFieldAcceptsOnlyNumbers) {
    box->setNumeric(true);
    // The rule also applies to text that is set by code: the letter is dropped, and the minus sign
    // at the start stays.
    box->setText("-1a2");
    EXPECT_EQ(box->getText(), "-12");
}

TEST_F(EditBoxTest, TypingReplacesTheSuggestionUnlessTheFirstKeyIsBackspace) {
    struct Case {
        const char *what, *typed, *text;
    };
    constexpr const char* suggestion = "Wren";
    // A backspace as the first key turns the suggestion into ordinary text: "Wren" becomes "Wre",
    // and the s is added to it.
    const Case cases[] = {{"a letter replaces it", "M", "M"},
                          {"after a backspace, it can be edited", "\bs", "Wres"},
                          {"without typing, it stays", "", suggestion}};
    for (const Case& c : cases) {
        box->suggest(suggestion);
        box->openKeyboard();
        type(c.typed);
        EXPECT_EQ(box->getText(), c.text) << c.what;
        // The next case uses the same field. Its keyboard has to be opened anew, because only the
        // first key after opening decides what happens to the suggestion.
        box->closeKeyboard();
    }
}

// The keyboard

TEST_F(EditBoxTest, ATapOpensTheKeyboard) {
    // Text typed while the keyboard is closed is lost and not kept for later: after the tap, the
    // field contains one x and not two.
    type("x");
    EXPECT_EQ(box->getText(), "");
    tap({200, 100});
    EXPECT_TRUE(box->isOpen());
    type("x");
    EXPECT_EQ(box->getText(), "x");
}

TEST_F(EditBoxTest, ReturnOrATapElsewhereClosesTheKeyboard) {
    box->openKeyboard();
    // The line break ends the typing. The delegate is told once for each closing, whether it was
    // caused by this key or by a tap elsewhere.
    type("a\n");
    EXPECT_FALSE(box->isOpen());
    EXPECT_EQ(returns, 1);
    box->openKeyboard();
    tap({600, 600});
    EXPECT_FALSE(box->isOpen());
    EXPECT_EQ(returns, 2);
}

TEST_F(EditBoxTest, TheKeyboardClosesWhenTheFieldLeavesTheScene) {
    box->openKeyboard();
    // Calling these directly makes the field leave and enter again while it remains a child of the
    // scene. The only child left at the end must therefore be the field itself.
    box->onExit();
    box->onEnter();
    EXPECT_FALSE(box->isOpen());
    EXPECT_FALSE(Input::hasTextReader());
    EXPECT_EQ(scene->getChildren().size(), 1u)
        << "the field has removed the node that waits for taps elsewhere";
}

TEST_F(EditBoxTest, RemovingATextFieldDoesNotCloseTheKeyboardOfAnotherField) {
    EditBox* other = addBox();
    box->openKeyboard();
    // The second field takes over the keyboard. When the first one is removed afterwards, it may
    // close only a keyboard that is still its own, or the typed letter would be lost.
    other->openKeyboard();
    box->removeFromParent();
    type("a");
    EXPECT_EQ(other->getText(), "a");
}

}  // namespace
