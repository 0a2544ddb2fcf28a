#pragma once

#include <vector>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"

// Switches between the screens. `RunScece` builds a new screen, which replaces the old one, and starts the
// tutorial that belongs to it.
class SceneManager {
public:
    static SceneManager* getInctanse();
    static void ReleaseSceneManager();
    void Init();

    // Does nothing and returns false if there is no such screen, or if the hub is open and requested again.
    bool RunScece(enum_LyaerStage stage);
    // Opens a screen that the reply to a request has chosen. If the player has just left the result of a
    // battle, the loading screen is shown in between.
    void openFromReply(enum_LyaerStage stage);

    void AttachUI(UIBaseLayer* screen);
    void DetachUI(UIBaseLayer* screen);

    // --- Tutorials
    bool isGuideThis(int stage);
    void initNewBie();
    void initGuide();
    void AcceptUI(FunctionGuide* guider);
    void newBieGuideThisLayer(UIBaseLayer* screen);
    void DetachFlagUI();
    void endThisNewBieGuide();

    int m_lastStage = Stage::BattleLoading;  // the last screen that was not the loading screen of a battle
    int m_curStage = -1;                     // changes after the new screen has been built
    WeakPtr<Layer> m_curLayer;
    WeakPtr<Scene> m_rootScene;
    FunctionGuide* m_guider = nullptr;  // owned
    bool m_isNewBie = false;            // the player is still in the scripted battles
    int m_newBieStep = 0;               // 0 to 7: the next scripted battle
    std::vector<WeakPtr<UIBaseLayer>> m_guideLayers;
    int m_armyMode = ArmyMode::Normal;  // the mode in which the team screen opens

    // The screen after the loading screen of a battle. The two negative values mean the hub. `AfterResult` is
    // set when the player leaves the result of a battle, until the next screen is known.
    enum { NoNextStage = -2, AfterResult = -1 };
    int m_nextStage = NoNextStage;

private:
    void leaveCurrent(int next);  // ends everything that does not continue on the next screen
    void leaveFight();
};
