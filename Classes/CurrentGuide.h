#pragma once

#include "Numbers.h"

// The tutorial that currently leads the player (`SceneManager::m_guider`). There is at most one.
void startGuide(enum_Guider_State id);  // ends the previous tutorial first
void endGuide();
