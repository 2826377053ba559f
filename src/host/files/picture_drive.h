// Drive "X:", where artists keep the pictures that textures are made from. It is a folder of the installation.
#pragma once

void SetPictureDrive(const char* folder);       // before other threads use files
