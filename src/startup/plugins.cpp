// The tool plug-ins as applications. A library is loaded when its tool is first opened, and stays: handlers and late calls
// point into it.
#include <algorithm>
#include <sstream>

#include "exec/exec.h"
#include "host/process/library.h"
#include "intuition/application/application.h"
#include "intuition/application/extension.h"
#include "intuition/session/session.h"
#include "startup/modules.h"

namespace
{
// Makes each tool library known as an application without loading it. RegisterPlugins walks the
// table at the start and registers each row under its name, with the file extensions that it
// opens. All rows share OpenPlugin as their open function; it finds the row again by the
// application's name, has FindEntry load the library and look up the entry, and hands the request
// on to it. A library that is absent therefore shows only when its tool is opened.
struct T_PLUGIN
{
    const char* application;
    const char* file;           // in the folder "Plugins"
    const char* entry;
    const char* iconBank;       // data/icons/build_icons.cpp draws them all
    const char* extensions;     // of the files that it opens, with spaces between them
    const char* fileKind;       // what such a file is called
};

// The application name is the key by which OpenPlugin finds the row, so it must be unique here.
const T_PLUGIN PLUGINS[] = {
    // System tools. Those that are built in as well can't have the same name twice.
    {"Console plug-in", "Console.vix", "Dll_OpenConsoleWindow", "AppConsoleIcons", "", ""},
    {"Ferwick plug-in", "Ferwick.vix", "Dll_OpenWalkerWindow", "AppWalkerIcons", "", ""},
    {"Finder plug-in", "Finder.vix", "Dll_OpenFinderWindow", "AppFinderIcons", "", ""},
    {"Kortal plug-in", "Kortal.vix", "Dll_OpenKortalWindow", "AppKortalIcons", "", ""},
    {"Magnify plug-in", "Magnify.vix", "Dll_OpenMagnifyWindow", "AppMagnifyIcons", "", ""},
    {"NoteBook", "NoteBook.vix", "Dll_OpenNoteBookWindow", "AppNoteBookIcons", "txt ini", "Text"},
    {"Palvor", "Palvor.vix", "Dll_OpenPalvorWindow", "AppPalvorIcons", "", ""},
    {"Sevrin", "Sevrin.vix", "Dll_OpenPrefrencesWindow", "AppPrefsIcons", "", ""},
    {"Vennic", "Vennic.vix", "Dll_OpenVennicWindow", "AppVennicIcons", "", ""},

    // Scene tools
    {"Dovrik", "Dovrik.vix", "Dll_OpenWorldToolWindow", "AppWorldIcons", "vsf 3ds", "Scene"},
    {"Glimmet", "Glimmet.vix", "Dll_OpenGlimmetWindow", "AppGlimmetIcons", "", ""},
    {"Particules", "Particules.vix", "Dll_OpenParticuleWindow", "AppParticulesIcons", "", ""},
    {"Zell", "Zell.vix", "Dll_OpenZellWindow", "AppQDLIcons", "", ""},

    // Media tools
    {"Aubrel", "Aubrel.vix", "Dll_OpenAubrelWindow", "AppAubrelIcons", "wav", "Sound"},
    {"Hoardex", "Hoardex.vix", "Dll_OpenAppResourceWindow", "AppHoardexIcons", "blk", "Resource block"},
    {"Loomby", "Loomby.vix", "Dll_OpenLoombyWindow", "AppLoombyIcons", "", ""},
    {"Palette", "Palette.vix", "Dll_OpenColourPaletteWindow", "AppPaletteIcons", "pal", "Palette"},
    {"Pixolt", "Pixolt.vix", "Dll_OpenTextureToolWindow", "AppPixoltIcons", "tex bnk fnt bmp tga png jpg jpeg", "Picture"},
    {"Tessary", "Tessary.vix", "Dll_OpenGrabTextWindow", "AppTessaryIcons", "", ""},
};

// Null when either the library or the entry in it is missing; the log line is the same for both,
// with the host's reason at its end. Nothing checks the signature: the entry has to match
// T_OPEN_APPLICATION.
T_OPEN_APPLICATION FindEntry(const T_PLUGIN& plugin)
{
    const std::string path    = std::string(MakePathFromRoot("Plugins")->text) + plugin.file;
    T_HOST_LIBRARY*   library = OpenHostLibrary(path.c_str());
    void*             entry   = library ? FindInLibrary(library, plugin.entry) : nullptr;
    if (!entry)
        myprintf(1, "Plug-in %s can't be loaded: %s", plugin.file, GetLibraryFailure().c_str());
    return reinterpret_cast<T_OPEN_APPLICATION>(entry);
}

// The name in create must be one from PLUGINS, as the search result is used as it comes. On
// failure the user is told and the caller gets null.
t_Window* OpenPlugin(T_CREATE_APPLICATION* create)
{
    const T_PLUGIN* plugin = std::ranges::find(PLUGINS, std::string_view(create->application), &T_PLUGIN::application);
    if (const T_OPEN_APPLICATION open = FindEntry(*plugin))
        return open(create);
    ReportMissingApplication(create->application, create->sessionFlags);
    return nullptr;
}
}

// The first registration that fails ends the walk, and the rows after it are left out.
void RegisterPlugins()
{
    for (const T_PLUGIN& plugin : PLUGINS)
    {
        T_APPLICATION* application = RegisterApplication(plugin.application, OpenPlugin, plugin.iconBank);
        if (!application)
            return;
        // Points into the static table, which outlives the application.
        application->library = plugin.file;
        // Splits at spaces: "txt ini" gives two calls of AddExtension with the same kind and
        // application.
        std::istringstream extensions(plugin.extensions);
        for (std::string extension; extensions >> extension;)
            AddExtension(extension.c_str(), 0, plugin.fileKind, application);
    }
}
