#pragma once

#include <cstddef>
#include <string>

// Helpers for code that writes files from archives and packages.

// The reason why a file could not be written: a full disk, or missing permissions.
enum class WriteTrouble { None, NoRoom, NoRight };

// Finds out why a file could not be written. Returns `NoRoom` if there is no space for this many bytes,
// otherwise `NoRight`. Call this before you delete the incomplete file, because deleting it frees some space.
WriteTrouble whyNotWritten(size_t bytes = 0);
// Returns the message for the player.
std::string wordsFor(WriteTrouble trouble);

// Creates the missing folders for a file in `root`.
bool createFoldersFor(const std::string& root, const std::string& file);
// Checks that a file name from an archive does not lead out of the folder to which it is appended. The name
// may start with "/".
bool staysInside(const std::string& name);
// True for files that belong to the player or to the game itself, such as the progress on their own server.
// Downloads must never replace or delete them.
bool isProtected(const std::string& name);
void flushToDisk();  // afterwards, a power cut cannot damage the written files
