#pragma once

// What the system's libraries lose, for the leak check to pass over.
//
// SDL asks for the desktop's message bus; where there is a display but no bus, the bus's own library loses
// the memory of its answer. The graphics driver never gives back what its cache of shaders has read, nor all
// that it was loaded with.
#define FOREIGN_LEAKS "leak:libdbus-1.so\nleak:libgallium\nleak:libEGL_mesa\n"
