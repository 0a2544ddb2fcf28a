// Texts that are broken into lines: plain ones, and rich texts, which also contain pictures.
#include "engine/UiFixture.h"
#include "engine/draw/Label.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr const char* font = "msyh.ttf";
constexpr float fontSize = 20;

float widthOf(const char* text) {
    return Label::measure(text, font, fontSize).width;
}

struct TextTest : UiTest {};

TEST_F(TextTest, AWidgetIsAsWideAsItsText) {
    const Size line = Text::create("one two three", font, fontSize)->getContentSize();
    EXPECT_EQ(line.width, widthOf("one two three"));
}

TEST_F(TextTest, ANarrowWidgetGrowsDownwards) {
    Text* text = Text::create("one two three", font, fontSize);
    const Size line = text->getContentSize();
    text->setContentSize({line.width / 2 + 5, 0});
    EXPECT_GT(text->getContentSize().height, line.height * 1.5f);
    text->setContentSize({line.width, 300});
    EXPECT_EQ(text->getContentSize().height, 300) << "a height that was set is kept";
}

// Each line of a rich text has room for two and a half words. The parts of the lines are child nodes of the
// text.
struct RichTextTest : UiTest {
    void add(const std::string& words) const {
        text->addText(/*tag=*/0, /*color=*/{}, /*opacity=*/255, words, font, fontSize);
    }
    Vec2 positionOf(size_t part) const { return text->getChildren()[part]->getPosition(); }

    const float lineWidth = widthOf("word ") * 2.5f;
    RichText* text = RichText::create({lineWidth, 200});
};

TEST_F(RichTextTest, TextIsWrappedBetweenWords) {
    add("word word word");
    EXPECT_LE(text->getTextSize().width, lineWidth);
    ASSERT_EQ(text->getChildren().size(), 2u);
    EXPECT_EQ(positionOf(0).x, 0);
    EXPECT_LT(positionOf(1).y, positionOf(0).y);
}

TEST_F(RichTextTest, APictureFollowsTheLastWord) {
    writePicture("coin.png", 30, 30);
    add("word");
    text->addPicture(/*tag=*/1, /*color=*/{}, /*opacity=*/255, "coin.png");
    add("\nend");
    text->getTextSize();  // arranges the parts
    ASSERT_EQ(text->getChildren().size(), 3u);
    EXPECT_EQ(positionOf(1).y, positionOf(0).y);
    EXPECT_GT(positionOf(1).x, 0);
    EXPECT_LT(positionOf(2).y, positionOf(0).y);
    EXPECT_EQ(positionOf(2).x, 0);
}

TEST_F(RichTextTest, AWordThatIsLongerThanTheLineIsSplit) {
    add(std::string(60, 'w'));
    EXPECT_LE(text->getTextSize().width, lineWidth);
    EXPECT_GT(text->getChildren().size(), 1u);
}

TEST_F(RichTextTest, AWordIsNotSplitAtItsApostrophe) {
    add("word don\u2019t");
    text->setContentSize({widthOf("word don\u2019"), 200});  // "don’" would fit into the first line
    text->getTextSize();                                     // arranges the parts
    ASSERT_EQ(text->getChildren().size(), 2u);
    EXPECT_EQ(dynamic_cast<Label*>(text->getChildren()[1])->getString(), "don\u2019t");
}

}  // namespace
