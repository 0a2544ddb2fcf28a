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
    for (const char* name : {"Ann", "Zoë d'Arc", "Ågnes", "中文", "😀👨\u200d👩", "❤\ufe0f\u200d🔥"}) {
        EXPECT_EQ(nameAfterTrying(name), name);
    }
}

TEST_F(Names, AreTrimmedAndUnique) {
    EXPECT_EQ(nameAfterTrying(" Bo "), "Bo");
    EXPECT_EQ(nameAfterTrying("  Bo"), "") << "this name is taken now";
}

TEST_F(Names, AreRefusedIfTheyCouldBeConfusedOrBreakTheDisplay) {
    const struct {
        const char *name, *reason;
    } cases[] = {{"   ", "empty"},
                 {"abcdefghijklmnop", "longer than 15 characters"},
                 {"a&b", "the client uses this character for placeholders"},
                 {"A\u200bnn", "zero-width space"},
                 {"\u202eAnn", "changes the direction of the text"},
                 {"Ann\u00a0", "non-breaking space"},
                 {"\u3164", "a letter without a shape"},
                 {"Ann\u200d", "emoji joiner after a letter"},
                 {"中\u200d文", "emoji joiner between letters"},
                 {"😀\u200d中", "emoji joiner before a letter"},
                 {"中\ufe0f文", "emoji variation selector after a letter"}};
    for (const auto& [name, reason] : cases) EXPECT_EQ(nameAfterTrying(name), "") << reason;
}
