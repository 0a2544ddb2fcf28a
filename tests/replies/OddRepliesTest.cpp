#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "NetWork/RequestData.h"
#include "NetWork/RequestKinds.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "Spoiler.h"
#include "engine/base/Log.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Application.h"
#include "engine/scene/Director.h"
#include "host/Session.h"

using namespace engine;

namespace {

// The whole game with its resources, and a server that answers as the test wants.
class OddRepliesTest : public testing::Test {
protected:
    OddRepliesTest() {
        setLogSink([](const std::string&) {});
        View::create("Pelmix");
        Director::getInstance()->setRenderer(makeBlankRenderer());
        session.launch();

        std::ifstream lines(PELMIX_FOLDER "/tests/replies/replies.txt");
        for (std::string path, reply; std::getline(lines, path, '\t') && std::getline(lines, reply);) {
            if (path == "api/login/login") login = reply;
            for (int kind = 1; kind <= RequestKind::GachaReward; ++kind) {
                const RequestRow* row = requestRow(kind);
                if (row && row->path == path) replies.emplace_back(enum_Interface(kind), reply);
            }
        }
    }
    ~OddRepliesTest() override {
        session.end();
        Director::getInstance()->setRenderer(nullptr);
        std::filesystem::remove_all(folder);
        setLogSink(nullptr);
    }

    static std::string readTable(const std::string& name) {
        std::stringstream text;
        text << std::ifstream(PELMIX_FOLDER "/build/pack/tables/" + name + ".json").rdbuf();
        return text.str();
    }

    void logIn(bool oddly) {
        for (const NamedTable& one : configTables()) {
            std::string table = readTable(one.replyName);
            *one.table = oddly && Spoiler::chance(3) == 0 ? Spoiler::spoilt(table, 10) : table;
        }
        receive(RequestKind::Login, oddly ? Spoiler::spoilt(login, 5) : login);
        for (int step = 0; step <= 10; ++step) requests->loadingDisplyLogic();
    }
    void receive(enum_Interface kind, const std::string& reply) {
        requests->setcurrentIF(kind);
        requests->PareJson(reply);
    }

    std::string folder = "/tmp/pelmix-replies-" + std::to_string(getpid());
    Session session{{.data = folder,
                     .server = "127.0.0.1:1",
                     .roots = {PELMIX_FOLDER "/build/pack/packaged", PELMIX_FOLDER "/build/pack/unpacked"},
                     .seed = 1}};
    RequestData* requests = RequestData::getInstance();
    std::vector<std::pair<enum_Interface, std::string>> replies;
    std::string login;
};

// Every kind of reply, cut, swapped and mistyped, in any order and on any screen: the game goes on.
TEST_F(OddRepliesTest, LeaveTheGameRunning) {
    ASSERT_GT(replies.size(), 55u);
    for (int round = 0; round < 80; ++round) {
        logIn(round % 2);
        for (int i = 0; i < 60; ++i) {
            const auto& [kind, reply] = replies[Spoiler::chance(replies.size())];
            SCOPED_TRACE(reply);
            receive(kind, Spoiler::chance(5) ? Spoiler::spoilt(reply, 6) : reply);
            if (i % 4 == 0) Director::getInstance()->step(1.f / 60);
        }
    }
    logIn(false);
    // A sound login puts everything in its place again.
    EXPECT_EQ(CGameData::getInstance()->allCityData.size(), 5u);
    EXPECT_NE(CGameData::getInstance()->getCardBaseById("1_card"), nullptr);
}

TEST_F(OddRepliesTest, WhatIsLeftOutHasItsMeaning) {
    receive(RequestKind::ShowShop, R"({"data":{"diamond":{},"package":{},"item":{
        "1":{"daily_limit_cnt":3},"2":{"daily_limit_cnt":3,"now_daily_limit_cnt":1},"3":{}}}})");
    std::vector<int> remaining;
    for (const CardPackage& goods : CGameData::getInstance()->cardPackages)
        remaining.push_back(goods.nowDailyLimitCnt);
    EXPECT_EQ(remaining, (std::vector<int>{3, 1, 0})) << "what remains of a limit is all of it";

    receive(RequestKind::PvpTop, R"({"data":{"tops":[{"name":"Ann"},{"name":"Bo"}]}})");
    ASSERT_EQ(CGameData::getInstance()->rankList.size(), 2u);
    EXPECT_EQ(CGameData::getInstance()->rankList[1].rank, 2);

    requests->parse_signJson(R"({"3":{"award":{"coin":5}}})");
    ASSERT_EQ(CGameData::getInstance()->signList.size(), 1u);
    EXPECT_EQ(CGameData::getInstance()->signList[0].award, (std::vector<itemMap>{{"coin", 5, "coin"}}));
}

}  // namespace
