// Copying, moving and deleting files and whole folders, so that nothing is lost: a file is written beside its target and
// renamed, and a source goes only once it has arrived. A link is handled as a link and never followed. Names count as they
// are on the disk, so that two which differ in case stay two.
#pragma once

#include <string>
#include <vector>

// Each call goes on after a failure, and returns the engine paths of what failed.
using T_FAILED_PATHS = std::vector<std::string>;

struct T_TRANSFER
{
    std::vector<std::string> sources;       // engine paths of files, links and folders
    std::string              folder;        // that they go into. A folder of the same name there takes the contents in
    bool                     move = false;
    bool                     replace = false;       // files of the same name; else these stay on both sides
};

std::vector<std::string> FindNamesakes(const T_TRANSFER& transfer);     // the files that it would replace
T_FAILED_PATHS           TransferFiles(const T_TRANSFER& transfer);
T_FAILED_PATHS           DeleteFiles(const std::vector<std::string>& paths);
