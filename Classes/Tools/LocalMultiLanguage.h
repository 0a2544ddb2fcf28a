#pragma once

#include "Tools/TextTable.h"

// The texts of the packaged "locallanguages.xml", which are there before anything was downloaded. Keys are
// "key_L1" and so on.
class LocalMultiLanguage : public TextTable {
public:
    static LocalMultiLanguage* getInstance();
    void readFromFile() override;
};
