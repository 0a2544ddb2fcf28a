// Which names players can choose. Two names must never look the same, so a name must not contain invisible
// characters.
#include <gtest/gtest.h>

#include "TestServer.h"

namespace {

class Names : public testing::Test {
protected:
    // Lets a new player try a name. Returns the stored name, or "" if the name was refused.
    std::string nameAfterTrying(const char* name) {
        TestClient client(server);
        client.logIn();
        client.ask("api/charactor/init_charactor", Json::object({{"name", name}, {"picture", 1}}));
        return client.stored()["name"].text();
    }

    TestServer server;
};

}  // namespace

TEST_F(Names, MayContainLettersOfAllLanguagesAndEmojis) {
    for (const char* name : {"Ann", "Zoë d'Arc", "Ågnes", "中文", "😀👨\u200d👩", "❤\ufe0f\u200d🔥",
                             "〰\ufe0f〽\ufe0f㊗\ufe0f㊙\ufe0f"}) {
        EXPECT_EQ(nameAfterTrying(name), name);
    }
}

TEST_F(Names, AreTrimmedAndUnique) {
    EXPECT_EQ(nameAfterTrying(" Bo "), "Bo");
    EXPECT_EQ(nameAfterTrying("  Bo"), "") << "this name is taken now";
}

TEST_F(Names, AreRefusedIfTheyCouldBeConfusedOrBreakTheDisplay) {
    const struct {
        const char *reason, *name;
    } cases[] = {{.reason = "empty", .name = "   "},
                 {.reason = "longer than 15 characters", .name = "abcdefghijklmnop"},
                 {.reason = "the client uses this character for placeholders", .name = "a&b"},
                 {.reason = "zero-width space", .name = "A\u200bnn"},
                 {.reason = "changes the direction of the text", .name = "\u202eAnn"},
                 {.reason = "non-breaking space", .name = "Ann\u00a0"},
                 {.reason = "a letter without a shape", .name = "\u3164"},
                 {.reason = "emoji joiner after a letter", .name = "Ann\u200d"},
                 {.reason = "emoji joiner between letters", .name = "中\u200d文"},
                 {.reason = "emoji joiner before a letter", .name = "😀\u200d中"},
                 {.reason = "emoji variation selector after a letter", .name = "中\ufe0f文"}};
    for (const auto& [reason, name] : cases) EXPECT_EQ(nameAfterTrying(name), "") << reason;
}
