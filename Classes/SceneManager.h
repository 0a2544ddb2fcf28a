#pragma once

#include <vector>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"

// Changes the screens: every screen has a number and is built when its number is run, and whoever it
// replaces is gone after that. It also decides which guide runs on the new screen.
class SceneManager {
public:
    static SceneManager* getInctanse();
    static void ReleaseSceneManager();
    void Init();

    // False, and everything as it was, when the hub is asked for on the hub, or there is no such screen.
    bool RunScece(enum_LyaerStage stage);

    void AttachUI(UIBaseLayer* screen);
    void DetachUI(UIBaseLayer* screen);

    // --- Guides
    bool isGuideThis(int stage);
    void initNewBie();
    void initGuide();
    void AcceptUI(FunctionGuide* guider);
    void newBieGuideThisLayer(UIBaseLayer* screen);
    void DetachFlagUI();
    void endThisNewBieGuide();

    int m_lastStage = 25;  // the last one that was not the loading screen of a battle
    int m_curStage = -1;   // still the old one while the new screen is being built
    WeakPtr<Layer> m_curLayer;
    WeakPtr<Scene> m_rootScene;
    FunctionGuide* m_guider = nullptr;  // owned
    bool m_isNewBie = false;            // the scripted battles of a new player run
    int m_newBieStep = 0;               // 0 to 7: which of them comes next
    std::vector<WeakPtr<UIBaseLayer>> m_guideLayers;
    int m_armyMode = 0;    // ArmyMode of the team screen
    int m_nextStage = -2;  // what follows the loading screen of a battle; below 0 the hub

private:
    void endWhatStops(int next);  // before the next screen is built
    void leaveFight();
};
