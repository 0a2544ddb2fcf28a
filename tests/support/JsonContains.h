#pragma once

#include "server/store/Json.h"

// True if `actual` contains all members of `expected` with equal values. Lists must have the same length. An
// expected null also stands for a missing member.
bool contains(const Json& actual, const Json& expected);
