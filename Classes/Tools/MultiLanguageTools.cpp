/*
 * Loads the table from the writable folder, because `getRealPath` puts that in front.
 */
#include "Tools/MultiLanguageTools.h"

#include "Tools/PathTools.h"

MultiLanguageTools* MultiLanguageTools::getInstance() {
    static MultiLanguageTools tools;
    return &tools;
}

void MultiLanguageTools::readFromFile() {
    read(PathTools::getInstance()->getRealPath("languages.xml"));
}
