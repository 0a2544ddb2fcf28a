#include <gtest/gtest.h>

#include "TemporaryFolder.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/PathTools.h"
#include "Tools/StringTools.h"

using namespace engine;

namespace {

using Strings = std::vector<std::string>;

class TextsTest : public testing::Test {
protected:
    TextsTest() {
        folder.write("languages.xml", R"(<languages>
            <language id="en">
              <text key="key1" value="Gold"/>
              <text key="key1" value="Silver"/>
              <text value="again"/>
              <text key="key2" value="two\nlines"/>
              <text key="key3" value="say &quot;&amp;key1&amp;&quot;"/>
              <text key="key4" value="round &amp;key4&amp;"/>
            </language>
            <language id="en"><text key="key1" value="Copper"/></language>
            <language id="cn"><text key="key1" value="金"/></language>
          </languages>)");
        MultiLanguageTools::getInstance()->readFromFile();
    }
    TemporaryFolder folder;
};

TEST_F(TextsTest, TheFirstTextOfAKeyWins) {
    auto* texts = MultiLanguageTools::getInstance();
    EXPECT_EQ(texts->ConvertByLanguage("key1"), "Gold");
    EXPECT_EQ(texts->ConvertByLanguage("cn", "key1"), "金");
    EXPECT_EQ(texts->ConvertByLanguage("key2"), "two\nlines");
    EXPECT_EQ(texts->ConvertByLanguage("en", "key2"), "two\\nlines");
    EXPECT_EQ(texts->ConvertByLanguage("key9"), "");
    folder.write("languages.xml", "<broken");
    texts->readFromFile();
    EXPECT_EQ(texts->ConvertByLanguage("key1"), "");
}

TEST_F(TextsTest, RepliesGetTheirWordsAndKeepEverythingElse) {
    struct Case {
        std::string reply, expected;
    };
    std::string many, manyExpected;
    for (int i = 0; i < 50; ++i) {
        many += "&key1&,";
        manyExpected += "Gold,";
    }
    const Case cases[] = {
        {R"({"a":"Tom & Ann","b":"Max & Kim"})", R"({"a":"Tom & Ann","b":"Max & Kim"})"},
        {R"({"a":"&key1&","b":"x & &key1&"})", R"({"a":"Gold","b":"x & Gold"})"},
        {R"("&key2&")", R"("two\nlines")"},
        {R"("&key3&")", R"("say \"Gold\"")"},
        {R"("&key99&")", R"("")"},
        {many, manyExpected},
    };
    for (const Case& c : cases) EXPECT_EQ(StringTools::convertJsonReplaceLanguage(c.reply), c.expected);
    // A text that brings itself back ends all the same.
    EXPECT_TRUE(StringTools::convertJsonReplaceLanguage("&key4&").starts_with("round round"));
}

TEST(StringTools, SplitsAndReplaces) {
    EXPECT_EQ(StringTools::splitString("a,,b,", ","), (Strings{"a", "", "b", ""}));
    EXPECT_EQ(StringTools::splitString("", ","), Strings{""});
    Strings pieces{"kept"};
    StringTools::splitStr("1,2;", ",;", &pieces);
    EXPECT_EQ(pieces, (Strings{"kept", "1", "2", ""}));
    std::string text = "aaa";
    StringTools::__replace(text, "a", "aa");
    EXPECT_EQ(text, "aaaaaa");
    EXPECT_EQ(StringTools::subValue(5, 10, 100), 50);
    EXPECT_EQ(StringTools::subValue(5, 0, 100), 100);
}

TEST(StringTools, ReadsRichTexts) {
    auto items = StringTools::getRichTextItems(R"({"data":[
        {"content":"Hello#World","color":"300,0,-1","alpha":0.5,"bold":1},
        {"content":"a.png.txt","color":"255,128"}, 7]})");
    ASSERT_GE(items.size(), 2u);
    EXPECT_EQ(items[0].content, "Hello\nWorld");
    EXPECT_EQ(items[0].color, Color3B(44, 0, 255));
    EXPECT_FLOAT_EQ(items[0].alpha, 127.5f);
    EXPECT_TRUE(items[0].isText && items[0].bold && !items[0].italics);
    EXPECT_FALSE(items[1].isText);
    EXPECT_EQ(items[1].color, Color3B());
    EXPECT_TRUE(StringTools::getRichTextItems("{").empty());
}

TEST(PathTools, NamesTheFolderOfEachKind) {
    TemporaryFolder folder;
    std::string root = Files::getWritablePath();
    auto* paths = PathTools::getInstance();
    EXPECT_EQ(paths->convertRealPath("x.mp3", PathKind::Music), root + "Music/x.mp3");
    EXPECT_EQ(paths->convertRealPath("x.mp3", static_cast<Path_Type_Enum>(9)), root + "x.mp3");
}

}  // namespace
