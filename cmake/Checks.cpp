#include "ForeignLeaks.h"

// The address sanitizer calls these functions at startup. A program can define its own instead.
//
// `intercept_tls_get_addr` must be off: with it, the leak check crashes in programs that load libraries while
// they run, as the graphics driver does.
extern "C" __attribute__((visibility("default"), weak)) const char* __asan_default_options() {
    return "intercept_tls_get_addr=0:print_suppressions=0";
}

extern "C" __attribute__((visibility("default"), weak)) const char* __lsan_default_suppressions() {
    return FOREIGN_LEAKS;
}
