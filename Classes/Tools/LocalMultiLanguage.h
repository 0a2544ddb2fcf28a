#pragma once

#include "Tools/TextTable.h"

// The texts in "locallanguages.xml", with the keys "key_L1", "key_L2" and so on. The file is part of the app,
// so its texts are available before anything has been unpacked or downloaded.
class LocalMultiLanguage : public TextTable {
public:
    static LocalMultiLanguage* getInstance();
    void readFromFile() override;
};
