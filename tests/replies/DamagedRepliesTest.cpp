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
        constexpr int mostChangesPerTable = 10, mostChangesInLogin = 5;
        for (const NamedTable& one : configTables()) {
            const std::string table = readTable(one.replyName);
            *one.table = Spoiler::below(3) == 0 ? Spoiler::spoilt(table, mostChangesPerTable) : table;
        }
        readLogin(Spoiler::spoilt(recordedReplies()["api/login/login"], mostChangesInLogin));
    }

    // Four out of five replies are damaged.
    void receiveAnyReply() {
        const Reply& reply = replies[Spoiler::below(replies.size())];
        constexpr int mostChanges = 6;
        const bool isDamaged = Spoiler::below(5) != 0;
        const std::string text = isDamaged ? Spoiler::spoilt(reply.text, mostChanges) : reply.text;
        SCOPED_TRACE(text);
        receive(reply.kind, text);
    }

    void receiveReplies(int count) {
        constexpr int repliesPerFrame = 4;
        for (int i = 0; i < count; ++i) {
            receiveAnyReply();
            if (i % repliesPerFrame == 0) engine::Director::getInstance()->step(1.f / 60);
        }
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
    constexpr int rounds = 40, repliesPerLogin = 60;
    for (int round = 0; round < rounds; ++round) {
        logIn();
        receiveReplies(repliesPerLogin);
        logInWithErrors();
        receiveReplies(repliesPerLogin);
    }

    logIn();  // an intact reply repairs everything
    EXPECT_EQ(CGameData::getInstance()->allCityData.size(), 5u);
    EXPECT_NE(CGameData::getInstance()->getCardBaseById("1_card"), nullptr);
}

}  // namespace
