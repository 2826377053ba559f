#include "support/folders.h"

// Ready before any other file's globals, which may be made of them.
[[gnu::init_priority(101)]] const std::string SOURCE_FOLDER       = HVN_SOURCE_DIR;
[[gnu::init_priority(101)]] const std::string BUILD_FOLDER        = HVN_BINARY_DIR;
[[gnu::init_priority(101)]] const std::string INSTALLATION_FOLDER = HVN_BINARY_DIR "/installation";
