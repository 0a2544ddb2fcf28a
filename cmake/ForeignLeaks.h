#pragma once

// Leaks in system libraries, which the leak check ignores.
//
// If there is a display but no D-Bus, libdbus leaks its error when SDL asks for the bus. The graphics driver
// never frees its shader cache and parts of its own libraries.
#define FOREIGN_LEAKS "leak:libdbus-1.so\nleak:libgallium\nleak:libEGL_mesa\n"
