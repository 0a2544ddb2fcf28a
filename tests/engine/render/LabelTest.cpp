// Texts: their size, line breaks, and glyphs for the names of players from all over the world.
#include "engine/draw/FontFace.h"
#include "engine/draw/Label.h"
#include "engine/render/DrawingFixture.h"

using namespace engine;

namespace {

constexpr const char* font = "msyh.ttf";  // the game's usual font
constexpr float fontSize = 26;

struct LabelTest : DrawingTest {
    // Without these links, the folder of the test would contain no fonts, because it is the only
    // resource root.
    LabelTest() { files.linkFonts(); }
    // This body runs before the members of the base classes are destroyed, so the list still has
    // the faults of the test. Every test here therefore also checks that nothing was reported,
    // even the one that asks for a missing font.
    ~LabelTest() override { EXPECT_TRUE(Faults::list().empty()); }

    static Size measure(const char* text) { return Label::measure(text, font, fontSize); }

    static constexpr int canvasSize = 100;

    // Draws a text in the middle of the canvas. Returns the positions of all bright pixels.
    std::vector<Vec2> draw(const char* text, float size) {
        // A test may draw several texts in turn, and the label of the previous one would otherwise
        // be counted too.
        root->removeAllChildren();
        Label* label = Label::create(text, font, size);
        label->setTextColor(green);
        label->setPosition(canvasSize / 2, canvasSize / 2);
        root->addChild(label);
        canvas.draw(root);
        std::vector<Vec2> pixels;
        for (int y = 0; y < canvasSize; ++y) {
            for (int x = 0; x < canvasSize; ++x) {
                // The text is green, so this channel alone shows how strongly a pixel is covered.
                // The threshold leaves out the faint pixels at the edges of the strokes.
                if (canvas.at(x, y).g > 99) pixels.emplace_back(x, y);
            }
        }
        return pixels;
    }
};

// Sizes

TEST_F(LabelTest, TheWidthGrowsWithTheTextAndTheFontSize) {
    const Size word = measure("Lamplighter");
    EXPECT_GT(word.width, 100);
    EXPECT_LT(word.width, 160);
    // Doubling the font size doubles the width without rounding to whole points.
    EXPECT_FLOAT_EQ(Label::measure("Lamplighter", font, 2 * fontSize).width, 2 * word.width);
    EXPECT_NEAR(measure("灯火").width, 2 * fontSize, 0.5) << "Chinese characters are square";
}

TEST_F(LabelTest, EmptyAndInvalidTextsCanBeMeasured) {
    // Neither byte can occur in valid UTF-8.
    const char* invalidUtf8 = "\xff\xc0";
    EXPECT_EQ(measure(""), Size());
    EXPECT_GT(measure(invalidUtf8).width, 0) << "the text is shown somehow";
}

TEST_F(LabelTest, AMissingFontIsReplacedByTheUsualOne) {
    EXPECT_EQ(Label::measure("Lamplighter", "黑体", fontSize), measure("Lamplighter"));
}

TEST_F(LabelTest, AnOutlineDoesNotChangeTheSize) {
    Label* label = Label::create("Lamplighter", font, fontSize);
    label->enableOutline(black, 3);
    EXPECT_EQ(label->getContentSize(), measure("Lamplighter"));
}

TEST_F(LabelTest, ALineIsBrokenIfItIsTooLong) {
    // The line feed alone makes two lines as long as no width is set.
    Label* label = Label::create("one two\nthree 小镇的灯火", font, fontSize);
    EXPECT_EQ(label->countLines(), 2);
    // The word is between 100 and 160 points wide, so this is at most 112. The five Chinese
    // characters need about 130 points, so the break has to fall between two of them. A break only
    // at the space would lead to a fourth line.
    const float width = measure("Lamplighter").width * 0.7f;
    // The height of 0 sets no limit: the label becomes as high as its lines.
    label->setDimensions({width, 0});
    EXPECT_EQ(label->getContentSize().width, width);
    EXPECT_EQ(label->countLines(), 3) << "only the second line is too long";
    label->setLineHeight(40);
    EXPECT_EQ(label->getContentSize().height, 3 * 40);
}

TEST_F(LabelTest, KerningIsAddedAfterEachCharacter) {
    Label* label = Label::create("0", font, fontSize);
    label->setAdditionalKerning(2);
    // Even a single character gets the extra space, so the kerning also follows the last character
    // of a text.
    EXPECT_FLOAT_EQ(label->getContentSize().width, measure("0").width + 2);
}

// Glyphs. If a font lacks a character, another font is used for the whole word.

TEST_F(LabelTest, NamesInAllAlphabetsCanBeDisplayed) {
    FontFace* face = FontFace::find(font);
    for (const char32_t* name : {U"Ağaoğlu", U"Nguyễn", U"Иван", U"Αλέξης", U"한글", U"灯火", U"דוד", U"محمد",
                                 U"♥★♫", U"😀🔥", U"🏳️‍🌈", U"🥰🫶🟠", U"Ann", U"e\u0301"}) {
        for (const ShapedGlyph& glyph : face->shape(name)) {
            const bool isVisible = glyph.advance != 0;  // some characters only affect their neighbours
            // Glyph 0 is what a font shows for a character that it lacks. Joiners and variation
            // selectors, as in the rainbow flag, may end up with it as long as they take up no
            // space.
            const bool isMissing = glyph.glyph == 0 && isVisible;
            EXPECT_FALSE(isMissing) << static_cast<unsigned>(glyph.character);
        }
    }
}

TEST_F(LabelTest, AWordDoesNotMixFonts) {
    FontFace* face = FontFace::find(font);
    const auto glyphs = face->shape(U"Ann Ağa");
    // Index 0 is the first letter of "Ann", and 4 and 5 are "A" and "ğ" in "Ağa". The usual font
    // has an "A", but this one has to come from the same font as its neighbour.
    EXPECT_EQ(glyphs[0].face, face);
    EXPECT_EQ(glyphs[4].face, glyphs[5].face) << "only the second letter is missing in the usual font";
}

TEST_F(LabelTest, TextIsVisible) {
    EXPECT_GT(draw("国", 80).size(), 1000u);
}

TEST_F(LabelTest, SomeEmojiAreDrawnAsOutlines) {
    const size_t brightPixels = draw("🥺", 60).size();
    EXPECT_GT(brightPixels, 300u);
    // A filled disc with a diameter of 60 pixels would have about 2800 bright pixels.
    EXPECT_LT(brightPixels, 2000u) << "the shapes are not filled";
}

// Each text begins with a wide letter, so most bright pixels are on the side where the text begins.
TEST_F(LabelTest, HebrewIsDrawnFromRightToLeft) {
    // The first letter decides the direction of the whole text. In the last case, the Latin
    // letters come first, so they stay on the left although a Hebrew letter follows.
    struct Case {
        const char *what, *text;
        bool beginsLeft;
    };
    const Case cases[] = {
        {.what = "only Latin letters", .text = "W.", .beginsLeft = true},
        {.what = "only Hebrew letters", .text = "ש.י", .beginsLeft = false},
        {.what = "both, beginning with Latin letters", .text = "WW .י", .beginsLeft = true},
    };
    for (const Case& c : cases) {
        const std::vector<Vec2> pixels = draw(c.text, 30);
        const auto leftPixels =
            std::ranges::count_if(pixels, [](Vec2 pixel) { return pixel.x < canvasSize / 2; });
        // The label is centred on the canvas, so the middle of the canvas is also the middle of
        // the text. The cast avoids comparing a signed number with an unsigned one.
        const bool isMostlyLeft = leftPixels > static_cast<long>(pixels.size()) / 2;
        EXPECT_EQ(isMostlyLeft, c.beginsLeft) << c.what;
    }
}

}  // namespace
