#pragma once

#include <string_view>

namespace engine {

// Returns the duration of an MP3 file in seconds, or 0 if the file is not an MP3.
float mp3Length(std::string_view bytes);

}  // namespace engine
