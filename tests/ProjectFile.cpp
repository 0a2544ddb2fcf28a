/*
 * Puts the project's folder, fixed at compile time, before a path.
 */
#include "ProjectFile.h"

std::string projectFile(const std::string& path) {
    return PELMIX_FOLDER "/" + path;
}
