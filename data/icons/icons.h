// The icons by what they show.
#pragma once

#include "picture.h"

// --- Messages
cPicture ErrorIcon();
cPicture WarningIcon();
cPicture InformationIcon();
cPicture QuestionIcon();

// --- Files and folders
cPicture FolderIcon();
cPicture OpenFolderIcon();
cPicture ParentFolderIcon();
cPicture FileIcon();
cPicture SetupFileIcon();
cPicture FontFileIcon();
cPicture SaveIcon();
cPicture ShortcutMark();            // laid over another icon
cPicture UpIcon();

// --- Machines
cPicture ComputerIcon();
cPicture ScreenIcon();
cPicture HardDiskIcon();
cPicture RemovableDiskIcon();
cPicture NetworkDiskIcon();
cPicture CompactDiskIcon();
cPicture ChipIcon();
cPicture KeyboardIcon();
cPicture MouseIcon();

// --- Windows and what is in them
cPicture WindowIcon();
cPicture NewWindowIcon();
cPicture ExitIcon();
cPicture DesktopIcon();
cPicture ListIcon();
cPicture NodeIcon();
cPicture GearIcon();
cPicture AnchorIcon();
cPicture TreeIcon();
cPicture BoxesIcon();
cPicture ClockIcon();
cPicture GraphIcon();

// --- Applications
cPicture ConsoleIcon();
cPicture SettingsIcon();
cPicture ColoursIcon();
cPicture LettersIcon();
cPicture GlobeIcon();
cPicture SearchIcon();
cPicture MeterIcon();
cPicture TruckIcon();

// --- The media tools
cPicture              PictureIcon();
cPicture              SwatchesIcon();
cPicture              CrateIcon();
std::vector<cPicture> DesignerIcons();
std::vector<cPicture> TextGrabberIcons();
std::vector<cPicture> SoundIcons();

// --- The game
std::vector<cPicture> ReplayIcons();        // by the numbers that the replay controls ask for
std::vector<cPicture> SkinToolIcons();      // and the paint shop

// --- Zell
std::vector<cPicture> ZellIcons();          // by the numbers that its pages ask for
std::vector<cPicture> LanguageFlags();      // in the order of the languages
