#pragma once

#include <vector>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"

// Switches between the screens. `RunScece` builds a new screen, which replaces the old one, and starts the
// tutorial that belongs to it.
//
// There are two kinds of tutorials. New players first fight eight scripted battles, one after the other.
// Later, each screen is explained when the player opens it for the first time.
class SceneManager {
public:
    static SceneManager* getInctanse();
    static void ReleaseSceneManager();
    void Init();

    // --- Screens

    // Keeps the old screen and returns false if the new one cannot be built or if the hub is already open.
    bool RunScece(enum_LyaerStage stage);
    // Opens a screen that the reply to a request has chosen. If the player has just left the result of a
    // battle, the loading screen is shown in between.
    void openFromReply(enum_LyaerStage stage);

    // --- Tutorials that explain a screen (SceneManagerGuides.cpp)
    bool isGuideThis(int stage);  // starts the screen's tutorial, despite its name; false if none is waiting
    void newBieGuideThisLayer(UIBaseLayer* screen);  // shows the current tutorial on this screen
    void endThisNewBieGuide();                       // ends the tutorial; the player has left its screen
    void DetachFlagUI();                             // ends the tutorial for good, and tells the server

    // --- Scripted battles
    void initGuide();                    // starts the tutorial of the battle that has just opened
    void DetachUI(UIBaseLayer* screen);  // ends the battle's tutorial, and requests the next battle

    // --- Steps of the functions above
    void AttachUI(UIBaseLayer* screen);
    void AcceptUI(FunctionGuide* guider);
    void initNewBie();

    int m_lastStage = Stage::BattleLoading;  // the last screen that was not the loading screen of a battle
    int m_curStage = -1;                     // changes after the new screen has been built
    WeakPtr<Layer> m_curLayer;
    WeakPtr<Scene> m_rootScene;
    FunctionGuide* m_guider = nullptr;                // the current tutorial; owned
    std::vector<WeakPtr<UIBaseLayer>> m_guideLayers;  // the screen that the tutorial explains; at most one
    bool m_isNewBie = false;                          // the player is still in the scripted battles
    int m_newBieStep = 0;                             // 0 to 7: the next scripted battle
    int m_armyMode = ArmyMode::Normal;                // the mode in which the team screen opens

    // The screen that opens after the loading screen of a battle. The negative values mean the hub. The
    // result screen sets `AfterResult` if the reply to a request chooses the next screen (`openFromReply`).
    enum { NoNextStage = -2, AfterResult = -1 };
    int m_nextStage = NoNextStage;

private:
    void leaveCurrent(int next);  // ends everything that does not continue on the next screen
};
