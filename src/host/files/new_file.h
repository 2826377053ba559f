// A file that is written beside its target and then renamed, so that one whole file is there at every moment.
#pragma once

#include <sys/stat.h>

#include <string>

// A name in the target's folder. What a process that was killed has left there goes first.
std::string TemporaryBeside(const std::string& hostTarget);

// With the original's rights and those given. False leaves what could be written.
bool CopyToNewFile(const std::string& from, const std::string& to, mode_t moreRights = 0);

// A file's content, or the names in a folder: safe from a power cut.
bool ReachesDisk(const std::string& hostPath);

// Of a new file or folder. What root makes is the folder's owner's, or belongs to whom the file did that it replaces: a game that was
// started with "sudo" once would else never find its players again.
void SetOwner(int file, const std::string& hostPath, const struct stat* replaced = nullptr);
