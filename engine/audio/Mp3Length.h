#pragma once

#include <string_view>

namespace engine {

// How long an MP3 plays, in seconds, counted frame by frame; 0 for anything else.
float mp3Length(std::string_view bytes);

}  // namespace engine
