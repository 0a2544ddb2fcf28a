#pragma once

#include <gtest/gtest.h>

#include <fstream>
#include <map>

#include "NetWork/RequestData.h"
#include "NetWork/RequestKinds.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "ProjectFile.h"
#include "SilentLog.h"
#include "TestFolder.h"
#include "host/Headless.h"

// The whole game with its resources. There is no server: the tests pass replies to the game themselves.
class RepliesTest : public testing::Test {
protected:
    explicit RepliesTest(unsigned seed = 1) : game({.server = "127.0.0.1:1", .seed = seed}) { game.launch(); }

    // Returns the paths of all requests with a recorded reply.
    static std::map<std::string, std::string> recordedReplies() {
        std::map<std::string, std::string> replies;
        std::ifstream lines(projectFile("tests/replies/replies.txt"));
        for (std::string path; std::getline(lines, path, '\t');) std::getline(lines, replies[path]);
        return replies;
    }
    static std::string readTable(const std::string& name) {
        return contentOf(projectFile("build/pack/tables/" + name + ".json"));
    }

    // The recorded player has the cards 1, 2, 3 and 6, a first team of one card, and 100 diamonds.
    void logIn() {
        for (const NamedTable& one : configTables()) *one.table = readTable(one.replyName);
        readLogin(recordedReplies()["api/login/login"]);
    }
    // Passes the reply to a login to the game, which then reads it step by step.
    void readLogin(const std::string& reply) {
        receive(RequestKind::Login, reply);
        while (requests->isLoginReply) requests->loadingDisplyLogic();
    }
    void receive(enum_Interface kind, const std::string& reply) {
        requests->setcurrentIF(kind);
        requests->PareJson(reply);
    }

    const SilentLog log;
    Headless game;
    RequestData* requests = RequestData::getInstance();
};
