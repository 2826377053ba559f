/*
 * Keeps a list of folder records, found by path, and turns it into a block of bytes and back. The
 * block has a head with the defaults, then one record for each folder, followed by its path and
 * its placed objects. Reading and writing go through the fields in the same order, so a change to
 * one side needs the same change on the other. Windows hold plain pointers to the records in the
 * list, which therefore have to stay at their address while in use.
 */
#include "tools/finder/folder_records.h"

#include <algorithm>
#include <ranges>

#include "intuition/intuition_base.h"
#include "intuition/parts/divider.h"
#include "intuition/window/clip.h"
#include "tools/frame/tool_window.h"

// The bytes that Write puts before the folders: 4 of zeros, 16 of widths, 8 for four words, 4 for
// the size and 4 for the count.
constexpr uint32_t HEAD_SIZE    = 36;
constexpr size_t   NODE_SIZE    = 56;       // in front of a folder's own fields
constexpr size_t   POINTER_SIZE = 4;

// Also given to the list as its delete function. The cast to the real type is needed for the path
// and the positions to be freed.
static void DeleteFolder(t_Node* node)
{
    SubNode(node);
    delete static_cast<T_FINDER_FOLDER*>(node);
}

cFinderSettings::cFinderSettings()
{
    AddList(&folders, "finder dir list", DeleteFolder, 0);
}

cFinderSettings::~cFinderSettings()
{
    SubList(&folders, 0);
}

// --- Folders

T_FINDER_FOLDER cFinderSettings::NewFolder(const std::string& path) const
{
    // On a screen of 1920 x 1080 this gives 640 x 540. The node has no name yet, so the result
    // can't be found by path until FinderObjectPositions has made a listed copy.
    T_FINDER_FOLDER folder{{}, path, Area(0, 0, ScreenMaxX / 3, ScreenMaxY / 2), SchemeColour(COLOUR_WORK_AREA), defaults, {}};
    folder.look.display |= SHOW_ON_GRID;
    return folder;
}

T_FINDER_FOLDER* cFinderSettings::FindFolder(const std::string& path) const
{
    return static_cast<T_FINDER_FOLDER*>(FindNode(folders.head, path.c_str()));
}

T_FINDER_FOLDER* cFinderSettings::FinderObjectPositions(const std::string& path)
{
    if (T_FINDER_FOLDER* known = FindFolder(path))
        return known;
    auto* folder = new T_FINDER_FOLDER(NewFolder(path));
    // The name points into the record's own path, so it is set after the copy is made, and the
    // path mustn't change afterwards.
    folder->name = folder->path.c_str();
    AddTail(&folders, folder);
    return folder;
}

// Deletes records whether or not a window uses them, so no Finder may still hold one of another
// path.
void cFinderSettings::ForgetFoldersBut(const std::string& path)
{
    for (T_FINDER_FOLDER* folder : folders)
        if (folder->path != path)
            DeleteFolder(folder);
}

// --- Reading

static void ReadColumns(cByteReader& reader, T_FOLDER_LOOK* look)
{
    for (int16_t& width : look->columns)
        width = std::max(reader.Read<int16_t>(), MIN_COLUMN_WIDTH);
}

static uint16_t ReadView(cByteReader& reader)
{
    // An unknown number, from 5 up, becomes large icons, so the rest of the code sees valid views.
    const uint16_t view = reader.Read<uint16_t>();
    return view < FINDER_VIEWS ? view : uint16_t{VIEW_LARGE_ICONS};
}

static void ReadPosition(cByteReader& reader, T_FINDER_FOLDER* folder)
{
    reader.Skip(POINTER_SIZE);
    const uint32_t    nameSize = reader.Read<uint32_t>();
    T_FINDER_POSITION position;
    // Braces guarantee that x is read before y; arguments of a function call would have no fixed
    // order.
    for (auto& place : position.inView)
        place = {reader.Read<int16_t>(), reader.Read<int16_t>()};
    const uint16_t kind = reader.Read<uint16_t>();
    reader.Skip(2);
    folder->positions[{ReadTextField(reader, nameSize), kind}] = position;
}

static T_FINDER_FOLDER ReadFolder(cByteReader& reader)
{
    T_FINDER_FOLDER folder{};
    reader.Skip(NODE_SIZE);
    folder.window = {reader.Read<int16_t>(), reader.Read<int16_t>(), reader.Read<int16_t>(), reader.Read<int16_t>()};
    reader.Skip(POINTER_SIZE);
    const uint32_t pathSize = reader.Read<uint32_t>();
    ReadColumns(reader, &folder.look);
    folder.background    = reader.Read<uint32_t>();
    folder.look.display  = reader.Read<uint16_t>();
    const uint16_t count = reader.Read<uint16_t>();
    folder.look.sortMode = reader.Read<uint16_t>();
    folder.look.view     = ReadView(reader);
    folder.path          = ReadTextField(reader, pathSize);
    // The count comes from the stored data, so the loop also ends as soon as the reader has run
    // out.
    for (uint32_t i = 0; i < count && reader.Good(); ++i)
        ReadPosition(reader, &folder);
    return folder;
}

void cFinderSettings::Read(cByteReader reader)
{
    // A block too short for the head changes nothing.
    if (reader.Size() < HEAD_SIZE)
        return;
    reader.Skip(POINTER_SIZE);
    ReadColumns(reader, &defaults);
    sameWindow        = (reader.Read<uint16_t>() & 1) != 0;
    defaults.display  = reader.Read<uint16_t>();
    defaults.view     = ReadView(reader);
    defaults.sortMode = reader.Read<uint16_t>();
    reader.Skip(sizeof(uint32_t));
    for (uint32_t count = reader.Read<uint32_t>(); count > 0; --count)
    {
        T_FINDER_FOLDER stored = ReadFolder(reader);
        // A damaged record ends the reading, while those before it stay: if the third of five is
        // cut off, two are kept.
        if (!reader.Good())
            return;
        // Just the contents are taken over, since the listed record has its own links and name. If
        // a path is stored twice, the later one wins.
        T_FINDER_FOLDER* folder = FinderObjectPositions(stored.path);
        folder->window          = stored.window;
        folder->background      = stored.background;
        folder->look            = stored.look;
        folder->positions       = std::move(stored.positions);
    }
}

// --- Writing

static void WritePosition(cRecordWriter& writer, const std::string& name, uint16_t kind, const T_FINDER_POSITION& position)
{
    writer.Zeros(POINTER_SIZE);
    // Sizes count the closing zero: "abc" is stored as 4, and its whole entry takes 20 + 4 bytes.
    writer.Write(static_cast<uint32_t>(name.size() + 1));
    writer.Write(position.inView, sizeof(position.inView));
    writer.Write(kind);
    writer.Zeros(2);
    writer.Write(name.c_str(), name.size() + 1);
}

static void WriteFolder(cRecordWriter& writer, const T_FINDER_FOLDER& folder)
{
    // The field has 16 bits, so at most 65535 positions are written, and the loop below must stop
    // at the same number.
    const auto count = static_cast<uint16_t>(std::min<size_t>(folder.positions.size(), UINT16_MAX));
    writer.Zeros(NODE_SIZE);
    for (const int16_t value : {folder.window.x, folder.window.y, folder.window.w, folder.window.h})
        writer.Write(value);
    writer.Zeros(POINTER_SIZE);
    writer.Write(static_cast<uint32_t>(folder.path.size() + 1));
    writer.Write(folder.look.columns.data(), sizeof(folder.look.columns));
    writer.Write(folder.background);
    // Here the sort mode comes before the view; in the head it is the other way round.
    for (const uint16_t word : {folder.look.display, count, folder.look.sortMode, folder.look.view})
        writer.Write(word);
    writer.Write(folder.path.c_str(), folder.path.size() + 1);
    std::for_each_n(folder.positions.begin(), count, [&writer](const auto& entry)
    {
        WritePosition(writer, entry.first.first, entry.first.second, entry.second);
    });
}

void cFinderSettings::Write(cRecordWriter& writer) const
{
    // The folders are written aside first, because the head in front of them holds the total size.
    // One folder "abc" without positions takes 100 + 4 bytes, which makes 140 with the head.
    cRecordWriter blocks;
    for (const T_FINDER_FOLDER* folder : folders)
        WriteFolder(blocks, *folder);

    writer.Zeros(POINTER_SIZE);
    writer.Write(defaults.columns.data(), sizeof(defaults.columns));
    for (const uint16_t word : {uint16_t{sameWindow}, defaults.display, defaults.view, defaults.sortMode})
        writer.Write(word);
    writer.Write(HEAD_SIZE + blocks.Size());
    writer.Write(CountListEntries(&folders));
    writer.Write(blocks.Data(), blocks.Size());
}
