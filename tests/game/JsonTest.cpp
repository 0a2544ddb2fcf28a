/*
 * Checks that JSON which is incomplete, wrongly typed or corrupt can still be read: callers get
 * defaults or keep their old values. The fixture collects the log lines, so that tests can also
 * count the reported problems. The last tests cover tables, which keep their parsed form until
 * their text changes, and numbers at the start of strings.
 */
#include "Parse/Json.h"

#include <gtest/gtest.h>

#include "Parse/ConfigTable.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"

namespace {

class JsonTest : public testing::Test {
protected:
    JsonTest() {
        engine::setLogSink([this](const std::string& line) { lines.push_back(line); });
    }
    // The sink points to this fixture, so it must be removed before the fixture is gone.
    ~JsonTest() override { engine::setLogSink(nullptr); }

    std::vector<std::string> lines;
};

TEST_F(JsonTest, MissingMembersAndWrongTypesGiveDefaults) {
    JsonDocument document("reply", R"({"lv":"12","name":7,"open":1,"huge":1e300,"big":4294967296,"none":null,
                                       "fraction":-3.9,"time":1500000000.7,"list":{}})");
    Json root = document.root();

    // A string isn't converted, even if it contains a number, so the default passed by the caller
    // counts.
    EXPECT_EQ(root["lv"].number(4), 4);
    EXPECT_EQ(root["name"].text("?"), "?");
    EXPECT_FALSE(root["open"].flag());
    // Neither 1e300 nor 4294967296, which is 2^32, fits into an int, so both give 0. Fractions are
    // cut towards zero: -3.9 becomes -3 and not -4.
    EXPECT_EQ(root["huge"].number(), 0);
    EXPECT_EQ(root["big"].number(), 0);
    EXPECT_EQ(root["none"].number(5), 5);
    EXPECT_FALSE(root["none"]);
    EXPECT_EQ(root["fraction"].number(), -3);
    EXPECT_EQ(root["time"].number(), 1500000000);
    // A missing member can be indexed again, so a long path needs no checks in between.
    EXPECT_EQ(root["a"]["b"][3]["c"].text(), "");
    EXPECT_EQ(root["list"][0].number(), 0);
    // An object has no items and a string has no members, so neither loop may run even once.
    for (Json item : root["list"].items()) FAIL() << item.size();
    for (auto [name, value] : root["lv"].members()) FAIL() << name;
    EXPECT_EQ(lines.size(), 1u) << "Only one of these problems is logged for each document.";
}

TEST_F(JsonTest, AMissingMemberKeepsTheOldValue) {
    JsonDocument document("update", R"({"coin":5,"flags":["a",1,"b"]})");
    int coin = 1, diamond = 2;
    std::vector<std::string> flags{"old"}, closed{"old"};
    document.root().get("coin", coin);
    document.root().get("diamond", diamond);
    document.root().get("flags", flags);
    document.root().get("close_flags", closed);

    EXPECT_EQ(coin, 5);
    EXPECT_EQ(diamond, 2);
    // The 1 is no string and is left out, and the old content is replaced rather than extended.
    EXPECT_EQ(flags, (std::vector<std::string>{"a", "b"}));
    EXPECT_EQ(closed, std::vector<std::string>{"old"});
}

TEST_F(JsonTest, InvalidListEntriesDoNotShiftTheOthers) {
    JsonDocument document("team", R"({"lv":[3,"x",null,7],"teams":[["a","",2],5,["b"]]})");
    // Invalid entries become 0 here instead of being left out, so 7 keeps its index 3.
    EXPECT_EQ(document["lv"].places<int>(), (std::vector<int>{3, 0, 0, 7}));
    EXPECT_EQ(document["none"].places<int>(), std::vector<int>());

    std::array<int, 3> three{9, 9, 9};
    document["lv"].to(three);
    // In an array of fixed size, invalid entries keep the old 9, and the fourth entry has no
    // place.
    EXPECT_EQ(three, (std::array<int, 3>{3, 9, 9}));

    std::vector<std::vector<std::string>> teams;
    document["teams"].to(teams);
    // Nested lists simply lose their invalid entries: the 2 inside the first team and the 5
    // between the teams.
    EXPECT_EQ(teams, (std::vector<std::vector<std::string>>{{"a", ""}, {"b"}}));
}

// Replaces random characters of a valid text or cuts off its end.
TEST_F(JsonTest, CorruptTextsCanBeRead) {
    const std::string valid =
        R"({"data":{"user":{"lv":3,"cards":[{"id":"1_card","lv":2},{"id":"2_card"}]}}})";
    const char replacements[] = "{}[]\",:0-.eEnut\\\0\xff ";
    // The fixed seed makes each run try the same texts.
    engine::Random::seed(7);
    auto randomBelow = [](size_t limit) { return engine::Random::arc4random() % limit; };
    int validTexts = 0;
    for (int round = 0; round < 20000; ++round) {
        std::string text = valid;
        // The limit is drawn again before each pass, which gives one to three replacements.
        for (size_t i = 0; i <= randomBelow(3); ++i) {
            // sizeof includes the zero at the end of the literal, so zero bytes come up twice as
            // often as the other characters.
            text[randomBelow(text.size())] = replacements[randomBelow(sizeof(replacements))];
        }
        if (randomBelow(4) == 0) text.resize(randomBelow(text.size()));
        JsonDocument document("corrupt", text);
        Json user = document["data"]["user"];
        int sum = user["lv"].number();
        for (Json card : user["cards"].items()) sum += card["lv"].number() + int(card["id"].text().size());
        if (document.isValid()) ++validTexts;
        EXPECT_GE(sum, -1000000000);
    }
    // Enough texts must stay valid, or the loop would hardly test the reading of values.
    EXPECT_GT(validTexts, 1000);
}

TEST_F(JsonTest, DeeplyNestedTextsAreInvalid) {
    // A parser that calls itself for each level could run out of stack here, so getting an answer
    // at all is part of the test.
    EXPECT_FALSE(JsonDocument("deep", std::string(3000000, '[')).isValid());
}

TEST_F(JsonTest, ATableIsParsedOnlyWhenItsTextChanges) {
    ConfigTable table("conquer json");
    table = R"({"1":{"name":"Larkhaven"}})";
    // The address shows whether the second call returns the value that was parsed before.
    const rapidjson::Value* first = &table.json()["1"]["name"].raw();
    EXPECT_EQ(&table.json()["1"]["name"].raw(), first);
    EXPECT_EQ(table.json()["1"]["name"].text(), "Larkhaven");
    EXPECT_TRUE(lines.empty());

    table = "{";
    EXPECT_EQ(table.json()["1"]["name"].text(), "");
    // Adds no third line to the log, so an invalid text isn't parsed again either.
    table.json();
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].substr(0, 26), "GetParseError conquer json");
    EXPECT_NE(lines[1].find("function:TestBody line:"), std::string::npos) << lines[1];
}

TEST(LeadingNumber, ReadsTheNumberAtTheStartOfAString) {
    // Text after the digits is ignored, a string without leading digits gives 0, and a number that
    // is too large gives the highest int.
    const std::pair<const char*, int> cases[] = {
        {"12", 12}, {"3_city", 3}, {"", 0}, {"card", 0}, {"-7", -7}, {"99999999999999999999", 2147483647}};
    for (auto [text, number] : cases) EXPECT_EQ(leadingNumber(text), number) << text;
}

}  // namespace
