#pragma once

#include "SceneManager.h"

// Which scripted battle of a new player runs: 0 to 7, or -1 for an ordinary battle.
inline int noviceBattle() {
    const auto* scenes = SceneManager::getInctanse();
    return scenes->m_isNewBie ? scenes->m_newBieStep : -1;
}
inline bool isNoviceBattle() {
    return SceneManager::getInctanse()->m_isNewBie;
}
