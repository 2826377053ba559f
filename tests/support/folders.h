// Host folders of this checkout, without a "/" at the end. Only one file is compiled with them, so that checkouts share the rest.
#pragma once

#include <string>

extern const std::string SOURCE_FOLDER;
extern const std::string BUILD_FOLDER;          // the programs lie in it, fake libraries in its "tests"
extern const std::string INSTALLATION_FOLDER;
