#pragma once

// The widgets of the developers' skill editor, known to its source alone.
class SkillEditor {};
