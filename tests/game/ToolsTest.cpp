/*
 * Checks the helpers for texts, paths, settings, menu items and sprite sheets, and the saving of
 * edited skills. Tests that need files write them to a temporary folder and let the helper read
 * them from there. Search paths, faults and skill slots are global, so the tests that change them
 * put them back at the end.
 */
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillManage.h"
#include "StateFixture.h"
#include "Tools/CMenuItemHelper.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/ParseEncryption.h"
#include "Tools/PathTools.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"
#include "Tools/StringTools.h"
#include "Tools/TextNode.h"
#include "WritableFolder.h"
#include "engine/base/Faults.h"
#include "engine/render/FrameCache.h"
#include "engine/ui/Menu.h"

using namespace engine;

namespace {

using Strings = std::vector<std::string>;

// The texts of the game in several languages. Server replies contain the keys of texts, such as "&key1&".
class TextsTest : public testing::Test {
protected:
    // The members exist before this body runs, so the file is written to the test's folder and
    // must be there before `readFromFile`.
    TextsTest() {
        std::string fiftyTexts;
        for (int i = 100; i < 150; ++i) {
            const std::string number = std::to_string(i);
            fiftyTexts += "<text key=\"key" + number + "\" value=\"word " + number + "\"/>";
        }
        folder.write("languages.xml", R"(<languages>
            <language id="en">)" + fiftyTexts +
                                          R"(
              <text key="key1" value="Gold"/>
              <text key="key1" value="Silver"/>
              <text value="without a key"/>
              <text key="key2" value="two\nlines"/>
              <text key="key3" value="say &quot;&amp;key1&amp;&quot;"/>
              <text key="key4" value="endless &amp;key4&amp;"/>
            </language>
            <language id="en"><text key="key1" value="Copper"/></language>
            <language id="cn"><text key="key1" value="金"/></language>
          </languages>)");
        MultiLanguageTools::getInstance()->readFromFile();
    }
    WritableFolder folder;
};

TEST_F(TextsTest, TheFirstTextWinsIfAKeyIsDuplicated) {
    auto* texts = MultiLanguageTools::getInstance();
    // "Silver" in the same block and "Copper" in the second block for "en" both come later and are
    // ignored.
    EXPECT_EQ(texts->ConvertByLanguage("key1"), "Gold");
    EXPECT_EQ(texts->ConvertByLanguage("cn", "key1"), "金");
    EXPECT_EQ(texts->ConvertByLanguage("key2"), "two\nlines");
    // Without a language, the two characters `\n` become a line break; with one, the text is
    // returned as it is in the file.
    EXPECT_EQ(texts->ConvertByLanguage("en", "key2"), "two\\nlines");
    EXPECT_EQ(texts->ConvertByLanguage("key9"), "");
    folder.write("languages.xml", "<invalid");
    texts->readFromFile();
    // A file that cannot be parsed also removes the texts that were read before.
    EXPECT_EQ(texts->ConvertByLanguage("key1"), "");
}

TEST_F(TextsTest, KeysInRepliesAreReplacedByTheirTexts) {
    struct Case {
        std::string reply, expected;
    };
    // Fifty keys in one reply show that the limit for texts that contain themselves does not cut
    // off a long reply.
    std::string fiftyKeys, fiftyTexts;
    for (int i = 100; i < 150; ++i) {
        fiftyKeys += "&key" + std::to_string(i) + "&,";
        fiftyTexts += "word " + std::to_string(i) + ",";
    }
    // An "&" that belongs to no key stays, even if another one follows later. The text of key3
    // contains key1, which is replaced as well, and its quotation marks are escaped to keep the
    // reply valid JSON. An unknown key becomes an empty text.
    const Case cases[] = {
        {R"({"a":"Tom & Ann","b":"Max & Kim"})", R"({"a":"Tom & Ann","b":"Max & Kim"})"},
        {R"({"a":"&key1&","b":"x & &key1&"})", R"({"a":"Gold","b":"x & Gold"})"},
        {R"("&key2&")", R"("two\nlines")"},
        {R"("&key3&")", R"("say \"Gold\"")"},
        {R"("&key99&")", R"("")"},
        {fiftyKeys, fiftyTexts},
    };
    for (const Case& c : cases) EXPECT_EQ(StringTools::convertJsonReplaceLanguage(c.reply), c.expected);
}

TEST_F(TextsTest, ATextThatContainsItsOwnKeyIsReplacedOnlyAFewTimes) {
    // Each replacement brings the key back, so without a limit this call would not end.
    EXPECT_TRUE(StringTools::convertJsonReplaceLanguage("&key4&").starts_with("endless endless"));
}

TEST(StringTools, SplitsAndReplacesText) {
    // Empty pieces are kept, also the one after the last separator, and an empty text gives one
    // empty piece.
    EXPECT_EQ(StringTools::splitString("a,,b,", ","), (Strings{"a", "", "b", ""}));
    EXPECT_EQ(StringTools::splitString("", ","), Strings{""});
    Strings pieces{"kept"};
    // Every character of ",;" separates on its own, and the pieces are added behind those already
    // in the list.
    StringTools::splitStr("1,2;", ",;", &pieces);
    EXPECT_EQ(pieces, (Strings{"kept", "1", "2", ""}));
    std::string text = "aaa";
    // Inserted text is not searched again. Otherwise each new "a" would be replaced in turn,
    // without end.
    StringTools::__replace(text, "a", "aa");
    EXPECT_EQ(text, "aaaaaa");
    // 5 of 10 is half, so the result is half of 100. A total of 0 cannot be divided by and gives
    // the full 100.
    EXPECT_EQ(StringTools::subValue(5, 10, 100), 50);
    EXPECT_EQ(StringTools::subValue(5, 0, 100), 100);
}

TEST(StringTools, ParsesRichText) {
    // In the first colour 300 keeps only its low byte, 300 - 256 = 44, and -1 becomes 0. The
    // second has only two parts and falls back to the default colour. The last element is no
    // object and is skipped.
    const auto items = StringTools::getRichTextItems(R"({"data":[
        {"content":"Hello#World","color":"300,0,-1","alpha":0.5,"bold":1},
        {"content":"a.png.txt","color":"255,128"}, 7]})");
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0].content, "Hello\nWorld");
    EXPECT_EQ(items[0].color, Color3B(44, 0, 0)) << "Invalid colour values still give a colour.";
    // The alpha is scaled from 0..1 to 0..255, so 0.5 gives 127.5.
    EXPECT_FLOAT_EQ(items[0].alpha, 127.5f);
    EXPECT_TRUE(items[0].isText);
    EXPECT_TRUE(items[0].bold);
    EXPECT_FALSE(items[0].italics);
    EXPECT_FALSE(items[1].isText) << "The name of a picture is not a text.";
    EXPECT_EQ(items[1].color, Color3B());
    EXPECT_TRUE(StringTools::getRichTextItems("{").empty());
}

TEST(CMenuItemHelper, CreatesAMenuItemWithACaption) {
    RefPtr<CMenuItemHelper> helper = new CMenuItemHelper;
    // The smart pointer holds its own reference, so the one from `new` is given back.
    helper->release();
    helper->setCaption("Go");
    MenuItem* item = helper->build();
    auto* caption = dynamic_cast<TextNode*>(item->getChildren().back());
    ASSERT_TRUE(caption);
    EXPECT_EQ(caption->getString(), "Go");
    helper->setCaption("");
    // An empty caption adds no text node, which leaves one child fewer.
    EXPECT_EQ(helper->build()->getChildren().size(), item->getChildren().size() - 1);
}

TEST(PathTools, ReturnsTheFolderForEachKindOfFile) {
    WritableFolder folder;
    std::string root = Files::getWritablePath();
    auto* paths = PathTools::getInstance();
    EXPECT_EQ(paths->convertRealPath("x.mp3", PathKind::Music), root + "Music/x.mp3");
    constexpr auto unknownKind = static_cast<Path_Type_Enum>(9);
    EXPECT_EQ(paths->convertRealPath("x.mp3", unknownKind), root + "x.mp3");
}

TEST(Settings, MissingOrInvalidSettingsHaveDefaults) {
    WritableFolder folder;
    Files::setSearchPaths({folder.path});
    // The first number is the largest 32-bit value, which a signed integer could not hold. The two
    // missing parts of the key become 0, and "no" is a text instead of a boolean, so the default
    // false applies.
    folder.write("settings.json",
                 R"({"game_server":"http://a/","texture_key":[4294967295, 2],"developer":"no"})");
    Settings settings = Settings::read();
    EXPECT_EQ(settings.gameServer, "http://a/");
    EXPECT_EQ(settings.socketServer, "ws://127.0.0.1:9081");
    EXPECT_EQ(settings.textureKey, (std::array<unsigned, 4>{4294967295, 2, 0, 0}));
    EXPECT_FALSE(settings.developer);
    Files::setSearchPaths({});
}

// Players can host a server on their own computer. Its address can have three names and different ports, but
// it is always the same world.
TEST(Settings, AllLocalAddressesBelongToOneWorld) {
    Settings settings;
    // Scheme and port are dropped, and the three local names become one. An IPv6 address keeps its
    // brackets, and the colons inside them must not be taken for the start of a port.
    for (const auto& [server, world] : {std::pair("http://127.0.0.1:40001/", "127.0.0.1"),
                                        {"http://localhost:1998/", "127.0.0.1"},
                                        {"http://[::1]:1998/", "127.0.0.1"},
                                        {"http://[2001:db8::7]:1998/", "[2001:db8::7]"},
                                        {"https://friend.example/", "friend.example"}}) {
        settings.gameServer = server;
        EXPECT_EQ(settings.world(), world);
    }
}

// A sprite sheet consists of a list of frames (.plist) and a picture. The pictures are corrupt here, so
// `Faults` contains the name of the picture that was loaded.
TEST(ParseEncryption, LoadsASpriteSheetWithThePreferredPictureFormat) {
    WritableFolder folder;
    Files::setSearchPaths({folder.path});
    // The list names "other.png", which does not exist. The expected faults show that the picture
    // is chosen by the sheet's own name instead.
    folder.write("a.plist", R"({"picture": "other.png", "frames": {"gem": [0, 0, 10, 12]}})");
    for (const char* picture : {"a.pvr.ccz", "a.jpg", "a.png"}) folder.write(picture, "corrupt");
    auto* loader = ParseEncryption::getInstance();
    struct Case {
        bool allowsPvr, allowsJpg;
        const char* picture;
    };
    for (const Case& c : {Case{true, true, "a.pvr.ccz"}, {false, true, "a.jpg"}, {false, false, "a.png"}}) {
        Faults::clear();
        loader->ParseIMG("a", c.allowsPvr, c.allowsJpg);
        // Exactly one fault means that only the preferred picture was tried and that the loader
        // did not go on to the next format.
        ASSERT_EQ(Faults::list().size(), 1u);
        EXPECT_TRUE(Faults::list()[0].name.ends_with(c.picture)) << Faults::list()[0].name;
    }
    constexpr bool all = true, onlyUnused = false;
    loader->removeAllOrUnusePic(onlyUnused);
    EXPECT_TRUE(FrameCache::getInstance()->frame("gem"));
    loader->removeAllOrUnusePic(all);
    EXPECT_FALSE(FrameCache::getInstance()->frame("gem"));
    // The frame was just removed, so the sheet is loaded again to test its removal by name.
    loader->ParseIMG("a", false, false);
    loader->removeplist("a");
    EXPECT_FALSE(FrameCache::getInstance()->frame("gem"));
    Faults::clear();
    Files::setSearchPaths({});
}

// Developers can save the skills that they edit in a test battle.
TEST_F(StateTest, EditedSkillsCanBeSavedAndLoaded) {
    Skill* slot = SkillManage::getInstance()->skillArray[1];
    slot->type = 3;
    slot->selectParameter = {5, 7};
    slot->NumP1 = {"40m", ""};
    SaveLoadData::getInstance()->saveSkillData();
    // Index 1 is stored as "skill2", and the length of a list has an entry of its own.
    EXPECT_EQ(KeyValueStore::getInstance()->getInt("skill2_selectParameter_Size"), 2);
    EXPECT_EQ(KeyValueStore::getInstance()->getString("skill2_NumP1_0"), "40m");
    slot->type = 0;
    // A longer list shows that loading also restores the length.
    slot->selectParameter = {1, 2, 3};
    slot->NumP1.clear();
    SaveLoadData::getInstance()->loadSkillData();
    EXPECT_EQ(slot->type, 3);
    EXPECT_EQ(slot->selectParameter, (std::vector<int>{5, 7}));
    EXPECT_EQ(slot->NumP1, (Strings{"40m", ""}));
    // The slot belongs to a singleton and would carry these values into later tests.
    slot->skillClear();
}

}  // namespace
