/*
 * Logs in through the developers' screen with a uid typed by hand, and checks both the request
 * that the server saw and the reply that the client got.
 */
#include "NetWork/TestLayer.h"

#include <gmock/gmock.h>

#include "SessionTest.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace {

class DevelopersScreenTest : public SessionTest {};

TEST_F(DevelopersScreenTest, TheDevelopersScreenLogsInWithATypedUid) {
    constexpr const char *selectCards = "btn_3", *uidField = "uid", *logInHandle = "SP4";
    Director::getInstance()->replaceScene(TestLayer::createScene());
    playFrame();
    tap(selectCards);
    EXPECT_TRUE(isShown("图鉴")) << "The title names the selected screen, the list of all cards.";
    // The tap has to come first, so that the field receives the text.
    tap(uidField);
    Input::text("somebody");
    playFrame();
    tap(logInHandle);
    settle();
    EXPECT_THAT(control("seen"), testing::HasSubstr(R"("uid":"somebody")"));
    EXPECT_TRUE(requests->isLoginReply);
}

}  // namespace
