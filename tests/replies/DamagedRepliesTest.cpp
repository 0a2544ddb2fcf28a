// Fuzzing: the game reads thousands of randomly damaged replies of every kind, in random order, and must
// survive.
#include <algorithm>

#include "RepliesFixture.h"
#include "Spoiler.h"
#include "engine/scene/Director.h"

namespace {

struct Reply {
    enum_Interface kind;
    std::string text;
};

// The parameter is the random seed.
class DamagedRepliesTest : public RepliesTest, public testing::WithParamInterface<unsigned> {
protected:
    DamagedRepliesTest() : RepliesTest(GetParam()) {
        for (const auto& [path, text] : recordedReplies()) {
            for (const RequestRow& row : requestRows()) {
                if (row.path == path) replies.push_back({row.kind, text});
            }
        }
    }

    // The login reply and about a third of the tables are damaged.
    void logInWithErrors() {
        for (const NamedTable& one : configTables()) {
            const std::string table = readTable(one.replyName);
            *one.table = Spoiler::below(3) == 0 ? Spoiler::spoilt(table, 10) : table;
        }
        readLogin(Spoiler::spoilt(recordedReplies()["api/login/login"], 5));
    }

    // Four out of five replies are damaged.
    void receiveAnyReply() {
        const Reply& reply = replies[Spoiler::below(replies.size())];
        const bool isDamaged = Spoiler::below(5) != 0;
        const std::string text = isDamaged ? Spoiler::spoilt(reply.text, 6) : reply.text;
        SCOPED_TRACE(text);
        receive(reply.kind, text);
    }

    std::vector<Reply> replies;
};

INSTANTIATE_TEST_SUITE_P(Replies, DamagedRepliesTest,
                         testing::Values(1, 18));  // the seed 18 once caused an integer overflow

TEST_P(DamagedRepliesTest, TheGameSurvivesDamagedReplies) {
    for (const RequestRow& row : requestRows()) {
        ASSERT_TRUE(std::ranges::count(replies, row.kind, &Reply::kind))
            << row.path << " is missing in replies.txt";
    }
    for (int login = 0; login < 80; ++login) {
        const bool isDamaged = login % 2 != 0;
        if (isDamaged) {
            logInWithErrors();
        } else {
            logIn();
        }
        for (int i = 0; i < 60; ++i) {
            receiveAnyReply();
            if (i % 4 == 0) engine::Director::getInstance()->step(1.f / 60);
        }
    }

    logIn();  // an intact reply repairs everything
    EXPECT_EQ(CGameData::getInstance()->allCityData.size(), 5u);
    EXPECT_NE(CGameData::getInstance()->getCardBaseById("1_card"), nullptr);
}

}  // namespace
