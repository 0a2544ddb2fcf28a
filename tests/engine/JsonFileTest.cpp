// The reader for JSON files. It reports wrong members and uses default values instead, but rejects files with
// a syntax error.
#include "engine/io/JsonFile.h"

#include <gtest/gtest.h>

#include "engine/base/Faults.h"

using namespace engine;

namespace {

// The list of faults is shared by the whole program, so it is emptied before and after each test.
// Otherwise the exact comparisons with `reports()` would also see what an earlier test left
// behind.
class JsonFileTest : public testing::Test {
protected:
    JsonFileTest() { Faults::clear(); }
    ~JsonFileTest() override { Faults::clear(); }

    // Lets `use` read the members of a file. After that, the reader reports all members that were not read.
    static void read(const std::string& text, const std::function<void(JsonPart&)>& use) {
        // A failed `ASSERT_TRUE` leaves only this function: `use` is not called, but the calling
        // test goes on. Callers compare `reports()` after this function has returned, when `top`
        // and `file` are gone.
        const auto file = JsonFile::parse(text, "x.csb", "layout");
        ASSERT_TRUE(file) << text;
        JsonPart top = file->top();
        use(top);
    }

    // The list starts with one object and the loop adds the others, so 3 gives {"a": [{},{},{}]}.
    // A count below 1 still gives one object. The outer object is not counted.
    static std::string fileWithObjects(int count) {
        std::string objects = "{}";
        for (int i = 1; i < count; ++i) objects += ",{}";
        return "{\"a\": [" + objects + "]}";
    }

    // Returns all reports, such as "wrong member x.csb: px", or "sheet x.plist" for an invalid file.
    static std::vector<std::string> reports() {
        // Joins kind and name in the order of the list. The place of a fault is left out, so tests
        // that need it look at `where` themselves.
        std::vector<std::string> list;
        for (const auto& fault : Faults::list()) list.push_back(fault.kind + " " + fault.name);
        return list;
    }
    using Reports = std::vector<std::string>;
};

TEST_F(JsonFileTest, MembersOfAllTypesCanBeRead) {
    read(R"({"name": "title", "at": [1, 2], "color": [1, 2, 3], "z": 123456789, "frame": [5, 6, 7, 8]})",
         [](JsonPart& part) {
             EXPECT_EQ(part.text("name"), "title");
             EXPECT_EQ(part.point("at"), Vec2(1, 2));
             EXPECT_EQ(part.color("color"), Color4B(1, 2, 3, 255));
             // A float cannot hold this number exactly and would give 123456792, so integers must
             // not be read by way of a float.
             EXPECT_EQ(part.integer("z"), 123456789);
             EXPECT_EQ(part.numbers("frame", 4, 4), (std::vector<float>{5, 6, 7, 8}));
         });
    EXPECT_EQ(reports(), Reports());
}

TEST_F(JsonFileTest, MissingMembersGiveDefaults) {
    read("{}", [](JsonPart& part) {
        EXPECT_EQ(part.size("size", {8, 9}), Size(8, 9));
        EXPECT_FALSE(part.part("absent"));
        // A missing part can still be asked for its members and gives their defaults, so callers
        // may chain these calls without checking first.
        EXPECT_EQ(part.part("absent").number("x", 7), 7);
    });
    EXPECT_EQ(reports(), Reports());
}

TEST_F(JsonFileTest, WrongTypesGiveDefaultsAndAreReported) {
    read(R"({"px": "big", "frame": [1, 2, 3, 4]})", [](JsonPart& part) {
        EXPECT_EQ(part.number("px", 24), 24);
        // The whole list is dropped, not cut to its first two numbers.
        EXPECT_EQ(part.numbers("frame", 2, 2), std::vector<float>()) << "too many numbers";
    });
    // One report for each member, in the order of reading. A member of the wrong type counts as
    // read, so it is not reported as unknown as well.
    EXPECT_EQ(reports(), (Reports{"wrong member x.csb: px", "wrong member x.csb: frame"}));
}

TEST_F(JsonFileTest, NumbersAreClampedOrTruncatedWithoutAWarning) {
    read(R"({"color": [300, -5, 7], "z": 4.9})", [](JsonPart& part) {
        // 300 becomes 255 and -5 becomes 0, while 7 is in range and stays. Three numbers give an
        // opaque color.
        EXPECT_EQ(part.color("color"), Color4B(255, 0, 7, 255));
        EXPECT_EQ(part.integer("z"), 4);
    });
    EXPECT_EQ(reports(), Reports());
}

TEST_F(JsonFileTest, ANumberInAListOfObjectsIsSkipped) {
    read(R"({"nodes": [{"z": 1}, 5, {"z": 2}]})", [](JsonPart& part) {
        auto nodes = part.parts("nodes");
        // Stops here if an object is missing, because the next lines would read past the end. The
        // 5 leaves no gap: index 1 is the third element of the list.
        ASSERT_EQ(nodes.size(), 2u);
        EXPECT_EQ(nodes[0].integer("z"), 1);
        EXPECT_EQ(nodes[1].integer("z"), 2);
    });
    EXPECT_EQ(reports(), Reports{"wrong member x.csb: nodes"});
}

TEST_F(JsonFileTest, MembersKeepTheirOrder) {
    read(R"({"b": 1, "a": 2})",
         [](JsonPart& part) { EXPECT_EQ(part.names(), (std::vector<std::string>{"b", "a"})); });
}

// An unknown member is probably misspelt. Only "note" is allowed in every object, for comments.
TEST_F(JsonFileTest, AnUnknownMemberIsReportedWithTheNameOfItsObject) {
    // Only "name" is read here. "note" stays unread too, yet just "sice" may appear in the
    // reports.
    read(R"({"name": "title", "note": "still too small", "sice": [3, 4]})",
         [](JsonPart& part) { part.text("name"); });
    ASSERT_EQ(reports(), Reports{"unknown member x.csb: sice"});
    EXPECT_NE(Faults::list()[0].where.find("title"), std::string::npos);
}

TEST_F(JsonFileTest, InvalidFilesAreReportedWithThePositionOfTheError) {
    struct Case {
        const char* what;
        std::string text;
        const char* where;
    };
    // Lines and columns count from 1. In the first case, the second line has two spaces, "b" in
    // columns 3 to 5, the colon, a space, and then the wrong brace in column 8.
    const Case cases[] = {
        {"a missing value", "{\"a\": 1,\n  \"b\": }", "line 2, column 8"},
        {"an empty file", "", "line 1, column 1"},
        {"a list", "[1]", "line 1, column 1"},
        {"a letter after the end", "{\"a\": 1} x", "line 1, column 10"},
        {"a byte that is no text", "{\"a\": \"\xff\"}", "line 1"},
        {"too many nested lists", "{\"a\":" + std::string(5000, '['), "line 1"},
        {"too many objects", fileWithObjects(JsonFile::maxObjects + 1), "line 1"},
        {"too many bytes", std::string(JsonFile::maxBytes + 1, ' '), "16 MB"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        // All cases run in one test, so the report of the previous case must go before the list is
        // compared.
        Faults::clear();
        EXPECT_FALSE(JsonFile::parse(c.text, "x.plist", "sheet"));
        ASSERT_EQ(reports(), Reports{"sheet x.plist"});
        EXPECT_NE(Faults::list()[0].where.find(c.where), std::string::npos) << Faults::list()[0].where;
    }
}

TEST_F(JsonFileTest, AMissingFileIsReported) {
    EXPECT_FALSE(JsonFile::read("absent.plist", "sheet"));
    EXPECT_EQ(reports(), Reports{"sheet absent.plist"});
}

}  // namespace
