#include "ForeignLeaks.h"

// Read by the address checker as a program starts; a program may bring its own in its place. The leak check
// takes other memory for a thread's own, and dies of it, where libraries are loaded while the program runs,
// as those of the graphics driver are.
extern "C" __attribute__((visibility("default"), weak)) const char* __asan_default_options() {
    return "intercept_tls_get_addr=0:print_suppressions=0";
}

extern "C" __attribute__((visibility("default"), weak)) const char* __lsan_default_suppressions() {
    return FOREIGN_LEAKS;
}
