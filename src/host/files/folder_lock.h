// Held while files in a folder are read, changed and replaced. It falls with its process.
#pragma once

#include <string>

class cFolderLock
{
public:
    explicit cFolderLock(const std::string& hostPath);      // waits for whoever holds it
    ~cFolderLock();
    cFolderLock(const cFolderLock&) = delete;
    cFolderLock& operator=(const cFolderLock&) = delete;

private:
    const int m_folder;
};
