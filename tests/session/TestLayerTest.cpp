#include "NetWork/TestLayer.h"

#include <gmock/gmock.h>

#include "SessionTest.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"

TEST_F(SessionTest, TheDevelopersScreenLogsInWithATypedUid) {
    Director::getInstance()->replaceScene(TestLayer::createScene());
    play(0.1f);
    tap("btn_3");
    EXPECT_TRUE(isShown("图鉴"));
    tap("uid");
    Input::text("somebody");
    play(0.1f);
    tap("SP4");
    settle();
    EXPECT_THAT(control("seen", "{}"), testing::HasSubstr(R"("uid":"somebody")"));
    EXPECT_TRUE(requests->isLoginReply);
}
