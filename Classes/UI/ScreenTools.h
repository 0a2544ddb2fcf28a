#pragma once

#include <string>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/Helpers/Countdowns.h"
#include "UI/Helpers/Guides.h"
#include "UI/Helpers/Items.h"
#include "UI/Helpers/Spines.h"
#include "UI/Helpers/Touches.h"
#include "UI/Helpers/Widgets.h"
#include "engine/scene/Node.h"

// Helpers that nearly every screen needs. README.md in this folder shows how to use them.

void playClick();
void playSound(const std::string& file);  // in `AudioManager`'s folder, for example "common_click.mp3"
void openShop(ShopTab::Value tab);
