/*
 * Turns path macros from the build into constants, and joins project paths with "/".
 */
#include "ProjectFile.h"

const char* const serverProgram = SERVER_PROGRAM;
const char* const driverProgram = DRIVER_PROGRAM;
const char* const madeTables = MADE_TABLES;

std::string projectFile(const std::string& path) {
    return PELMIX_FOLDER "/" + path;
}
