#include <gtest/gtest.h>

#include "engine/base/Faults.h"
#include "engine/io/JsonFile.h"

using namespace engine;

namespace {

struct JsonFileTest : testing::Test {
    JsonFileTest() { Faults::clear(); }
    ~JsonFileTest() override { Faults::clear(); }

    static bool reported(const std::string& kind, const std::string& name, const std::string& where = "") {
        for (const auto& fault : Faults::list()) {
            if (fault.kind == kind && fault.name == name && fault.where.find(where) != std::string::npos) {
                return true;
            }
        }
        return false;
    }
};

TEST_F(JsonFileTest, InvalidMembersGiveDefaultsAndAreReported) {
    auto file = JsonFile::parse(R"({"name": "top", "note": "free", "at": [1, 2], "px": "big", "sice": [3, 4],
                                    "color": [300, -5, 7], "nodes": [{"z": 123456789}, 5, {"z": 4.9}],
                                    "frames": {"b": [1, 2, 3, 4], "a": [5, 6, 7, 8]}})",
                                "one.csb", "layout");
    ASSERT_TRUE(file);
    {
        JsonPart top = file->top();
        EXPECT_EQ(top.point("at"), Vec2(1, 2));
        EXPECT_EQ(top.number("px", 24), 24);
        EXPECT_EQ(top.size("size", {8, 9}), Size(8, 9));
        EXPECT_EQ(top.color("color"), Color4B(255, 0, 7, 255));
        EXPECT_EQ(top.text("name"), "top");
        auto nodes = top.parts("nodes");
        ASSERT_EQ(nodes.size(), 2u);
        EXPECT_EQ(nodes[1].integer("z"), 4);
        EXPECT_EQ(nodes[0].integer("z"), 123456789);
        JsonPart frames = top.part("frames");
        EXPECT_EQ(frames.names(), (std::vector<std::string>{"b", "a"}));
        EXPECT_EQ(frames.numbers("a", 4, 4), (std::vector<float>{5, 6, 7, 8}));
        EXPECT_EQ(frames.numbers("b", 2, 2), std::vector<float>());
        EXPECT_FALSE(top.part("absent"));
        EXPECT_EQ(top.part("absent").number("x", 7), 7);
    }
    EXPECT_TRUE(reported("unknown member", "one.csb: sice", "top"));
    EXPECT_TRUE(reported("wrong member", "one.csb: px"));
    EXPECT_TRUE(reported("wrong member", "one.csb: nodes"));
    EXPECT_TRUE(reported("wrong member", "one.csb: b"));
    EXPECT_EQ(Faults::list().size(), 4u);
}

TEST_F(JsonFileTest, SyntaxErrorsAreReportedWithTheirPosition) {
    std::string deep(5000, '[');
    std::string many = "{\"a\": [{}";
    for (int i = 0; i < JsonFile::maxObjects; ++i) many += ",{}";
    const std::string cases[][3] = {
        {"{\"a\": 1,\n  \"b\": }", "line 2, column 8", "comma"},
        {"", "line 1, column 1", "empty"},
        {"[1]", "line 1, column 1", "list"},
        {"{\"a\": 1} x", "line 1, column 10", "tail"},
        {"{\"a\": \"\xff\"}", "line 1", "encoding"},
        {"{\"a\":" + deep, "line 1", "deep"},
        {many + "]}", "line 1", "many"},
        {std::string(JsonFile::maxBytes + 1, ' '), "16 MB", "large"},
    };
    for (const auto& [text, where, name] : cases) {
        EXPECT_FALSE(JsonFile::parse(text, name, "sheet")) << name;
        EXPECT_TRUE(reported("sheet", name, where)) << name << ": " << Faults::list().back().where;
    }
    EXPECT_FALSE(JsonFile::read("absent.plist", "sheet"));
    EXPECT_TRUE(reported("sheet", "absent.plist"));
}

}  // namespace
