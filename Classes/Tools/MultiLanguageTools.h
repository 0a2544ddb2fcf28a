#pragma once

#include "Tools/TextTable.h"

// The texts of the downloaded "languages.xml", which nearly everything takes its words from. Keys are
// "key1" and so on.
class MultiLanguageTools : public TextTable {
public:
    static MultiLanguageTools* getInstance();
    void readFromFile() override;
};
