// Engine paths of any length.
#pragma once

#include <string>

std::string JoinPath(const std::string& folder, const std::string& name);      // a name that is a full path stands for itself
std::string ChildPath(const std::string& folder, const std::string& name);     // of a name from the disk, were it "C:"
std::string FullPath(const std::string& path, const std::string& base = {});   // without "." and ".."; no base: the current folder
std::string FolderOf(const std::string& path);          // without the last "\", but for a drive's root
std::string NameOf(const std::string& path);            // the last part
std::string BareNameOf(const std::string& path);        // that without its extension
std::string ExtensionOf(const std::string& path);       // behind the last point, in small letters
std::string WithExtension(const std::string& path, const std::string& extension);      // for a name that was typed, unless it has one
bool        IsFullPath(const std::string& path);        // with a drive, or a path of the host that begins with "/"
