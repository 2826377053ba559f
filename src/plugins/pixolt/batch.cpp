/*
 * Walks a folder tree of textures and runs one job on each file, either packing it or making it
 * again from its picture, behind a progress bar that can stop the run. The walk collects the names
 * first, then hands each path to the job, which answers true both for a file it has written and
 * for one it leaves alone. Only a failed write ends the run with a message. A separate job renames
 * pictures in a single folder and uses neither the walk nor the bar.
 */
#include "plugins/pixolt/batch.h"

#include "exec/file/file.h"
#include "exec/file/pack.h"
#include "host/files/files.h"
#include "intuition/dialog/message_box.h"
#include "intuition/dialog/progress_bar.h"
#include "plugins/pixolt/document.h"

namespace
{
constexpr const char* TEXTURES = "Resources\\Textures";
constexpr const char* PICTURES = "Creation\\Textures";

// Each track and kind of texture has a folder of its own. The names are relative to the root.
void FindTextures(const std::string& root, const std::string& below, std::vector<std::string>* names)
{
    std::vector<T_FILE_INFO> entries;
    ListFolder(JoinPath(root, below).c_str(), &entries);
    for (const T_FILE_INFO& entry : entries)
    {
        // Links aren't entered, so one that points back to a folder above can't make the walk
        // endless. The name grows on the way down: "a\" and "road.tex" give "a\road.tex".
        if (entry.isFolder && !entry.isLink)
            FindTextures(root, below + entry.name + '\\', names);
        else if (!entry.isFolder && ExtensionOf(entry.name) == "tex")
            names->push_back(below + entry.name);
    }
}

// The job answers false when a file could not be written, which ends it.
using T_JOB = std::function<bool(const std::string& path, const std::string& name, t_Window* progress)>;

void ForEachTexture(cPixolt* tool, const char* title, const char* firstText, uint8_t bars, const T_JOB& job)
{
    const std::string root     = tool->ApplicationFolder(TEXTURES);
    t_Window*         progress = NewProgressBar(title, 2);
    UpdateProgressBar(progress, 1, firstText);
    std::vector<std::string> names;
    // All names are collected before the first job, as the bar needs their number and the jobs
    // write into the same folders.
    FindTextures(root, "", &names);
    const uint32_t secondMaximum = 1;
    ExtendProgressBar(progress, bars, &secondMaximum);
    // One more than the number of files: with 10 files the bar goes from 1 to 10 of 11, so it
    // isn't full while the last one is in work.
    SetProgressBarMax(progress, 0, uint32_t(names.size()) + 1);

    std::string failed;
    // The loop ends at the first failure or when the progress bar reports a cancel. A cancel
    // leaves failed empty, so no message follows.
    for (uint32_t i = 0; i < names.size() && failed.empty() && !UpdateProgressBar(progress, i + 1, names[i].c_str()); ++i)
        if (const std::string path = JoinPath(root, names[i]); !job(path, names[i], progress))
            failed = path;
    KillProgressBar(progress);
    if (!failed.empty() && tool->IsOpen())
        tool->Tell(title, tool->texts.With(TEXT_NOT_WRITTEN, failed), BOX_ICON_ERROR);
}

bool UnpacksTo(const std::vector<uint8_t>& packed, const std::vector<uint8_t>& bytes)
{
    // Exactly the size of the original, so that the comparison covers every byte.
    std::vector<uint8_t> unpacked(bytes.size());
    return UnpackRNC(packed.data(), packed.size(), unpacked.data(), unpacked.size()) == UNPACK_OK && unpacked == bytes;
}

bool Compress(const std::string& path, const std::string&, t_Window* progress)
{
    std::vector<uint8_t> bytes;
    // A file that can't be read or is already packed counts as done, so a second run passes over
    // packed files.
    if (!ReadWholeFile(path.c_str(), &bytes) || IsDataCompressed(bytes.data(), bytes.size()))
        return true;
    SetProgressBarMax(progress, 1, uint32_t(bytes.size()));
    // The bar answers true for a cancel, the packer wants true to go on, hence the negation.
    const auto report = [progress](size_t done) { return !UpdateExtendProgressBar(progress, uint32_t(done), nullptr, 1); };
    const auto packed = PackRNC(bytes.data(), bytes.size(), report);
    // The file is written only if it gets smaller and unpacks to the same bytes: of 1000 bytes, a
    // result of 1000 is dropped and one of 999 is checked, then saved. Only a failed save gives
    // false.
    return packed.size() >= bytes.size() || !UnpacksTo(packed, bytes) || SaveFile(path.c_str(), packed.data(), packed.size()) == FILE_OK;
}

bool Reconvert(const std::string& path, const std::string& pictureWithoutExtension)
{
    const std::string bitmap = pictureWithoutExtension + ".bmp";
    // The ".bmp" is preferred when both pictures exist.
    const std::string source = PlainFileExists(bitmap.c_str()) ? bitmap : pictureWithoutExtension + ".jpg";
    const auto        old    = PlainFileExists(source.c_str()) ? OpenTextureSource(path) : nullptr;
    // The result is RGB_565, which isn't among these modes, so a texture is converted once and
    // passed over by later runs.
    if (!old || (old->mode != MODE_RGB_332 && old->mode != MODE_P_8 && old->mode != MODE_ARGB_8888))
        return true;

    // A flat picture makes no cube, and of a texture too large for the card not all levels are known.
    if (old->textureFlags & (TEXTURE_CUBE | TEXTURE_LEVELS_CUT))
        return true;
    const T_HELD<T_TEXTURE> picture = OpenTextureSource(source);
    const T_HELD<T_TEXTURE> texture = picture ? ConvertTexture(picture.get(), MODE_RGB_565, CountLevels(old.get())) : nullptr;
    if (!texture)
        return true;
    // RGB_565 has no alpha, so those flags go. The other flags, the scale, the hot spot and the
    // cuts come from the old texture.
    texture->textureFlags = old->textureFlags & ~uint32_t{TEXTURE_ALPHA | TEXTURE_ALPHA_MASK};
    texture->scale        = old->scale;
    texture->hotX         = old->hotX;
    texture->hotY         = old->hotY;
    CopyCuts(old.get(), texture.get());
    return SaveResourceAs(texture.get(), path.c_str()) != 0;
}
}

void TextureToolCompress(cPixolt* tool)
{
    ForEachTexture(tool, "Compressing textures", "Preparing compression", 2, Compress);
}

void TextureToolReconvert(cPixolt* tool)
{
    const std::string pictures = tool->ApplicationFolder(PICTURES);
    ForEachTexture(tool, "Converting textures", "Preparing conversion", 1,
                   [&pictures](const std::string& path, const std::string& name, t_Window*)
    {
        // "a\road.tex" becomes "a\road" below the picture folder, and Reconvert adds the
        // extension. There is a dot to find, since only "tex" files are listed.
        return Reconvert(path, JoinPath(pictures, name.substr(0, name.rfind('.'))));
    });
}

void TextureToolAddExtensions(cPixolt* tool)
{
    const std::string        folder = tool->ApplicationFolder(PICTURES);
    std::vector<T_FILE_INFO> entries;
    if (!ListFolder(folder.c_str(), &entries))
        return tool->Tell("Add extensions error", "The directory " + folder + " does not exist", BOX_ICON_WARNING);
    for (const T_FILE_INFO& entry : entries)
    {
        const std::string path = JoinPath(folder, entry.name), renamed = path + ".jpg";
        T_FILE_INFO       taken;
        // A name whose ".jpg" is already taken is skipped, so no existing file is replaced.
        if (entry.isFolder || ExtensionExists(entry.name.c_str()) || GetFileInfo(renamed.c_str(), &taken))
            continue;
        // The first failure ends the job, and files renamed before it keep their new names.
        if (!RenameHostFile(path.c_str(), renamed.c_str()))
            return tool->Tell("Add extensions error", tool->texts.With(TEXT_NOT_WRITTEN, renamed), BOX_ICON_ERROR);
    }
}
