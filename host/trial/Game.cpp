// A small application behind the same hooks, until the game itself can be linked.
#include "host/Game.h"

#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

// The number appears in the title and changes nothing else. The nodes get names so that they can
// be found in the scene.
Scene* makeStage(int number) {
    Scene* scene = Scene::create();
    auto* ground = ColorLayer::create({40, 60, 90, 255});
    scene->addChild(ground);
    Text* title = Text::create("Stage " + std::to_string(number), Label::defaultFont, 60);
    title->setName("title");
    title->setPosition(667, 600);
    scene->addChild(title);
    Button* button = Button::create();
    button->setName("button");
    button->setContentSize({300, 100});
    button->setTitleText("Turn");
    button->setPosition(667, 300);
    button->setTouchEnabled(true);
    // The handler holds a plain pointer to the title, so the title must stay alive as long as the
    // button can be clicked. Later clicks leave the text as it is, but start the action again.
    button->onClick([title](Ref*) {
        title->setString("Turned");
        title->runAction(turnBy(0.5f, 20));
    });
    scene->addChild(button);
    EditBox* box = EditBox::create({400, 60});
    box->setName("box");
    box->setPosition(667, 150);
    box->setPlaceHolder("Your name");
    scene->addChild(box);
    return scene;
}

class TrialApplication : public Application {
public:
    // The result of `runStage` also tells the caller whether the launch has succeeded.
    bool applicationDidFinishLaunching() override { return Game::runStage(28); }
    void applicationDidEnterBackground() override { Director::getInstance()->stopAnimation(); }
    void applicationWillEnterForeground() override { Director::getInstance()->startAnimation(); }
};

}  // namespace

std::unique_ptr<Application> Game::make() {
    return std::make_unique<TrialApplication>();
}

// Both arguments are ignored, because nothing in this application talks to a server.
void Game::useServers(const std::string&, const std::string&) {}

// Replaces the current scene with a new one, so a text typed into the old box is gone. No number
// is refused.
bool Game::runStage(int number) {
    Director::getInstance()->replaceScene(makeStage(number));
    return true;
}
