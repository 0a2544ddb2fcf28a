/*
 * Loads the table by its bare file name, without `PathTools`.
 */
#include "Tools/LocalMultiLanguage.h"

LocalMultiLanguage* LocalMultiLanguage::getInstance() {
    static LocalMultiLanguage tools;
    return &tools;
}

void LocalMultiLanguage::readFromFile() {
    read("locallanguages.xml");
}
