#pragma once

#include <array>

#include "Prelude.h"

// The widgets of the skill editor, a tool for developers.
struct SkillEditor {
    std::array<WeakPtr<EditBox>, 10> selection;
    WeakPtr<EditBox> id, type, dothing, logicStage;
    std::array<WeakPtr<EditBox>, 4> logic;
    std::array<WeakPtr<EditBox>, 2> numbers;
    std::array<WeakPtr<CheckBox>, 6> slots;
    WeakPtr<CheckBox> sharesTarget;
    WeakPtr<Node> error;
};
