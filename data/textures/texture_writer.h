// Stores painted pictures as textures of the installation: compressed, with all their smaller levels.
//
//     const cTextureWriter textures(folder);
//     textures.Write("RidgeRoad", PaintRoad());
#pragma once

#include <string>

#include "painting.h"

// One at a time: it runs the part of the engine that knows textures.
class cTextureWriter
{
public:
    explicit cTextureWriter(const std::string& folder);     // on the host; it is made when it is missing
    ~cTextureWriter();
    cTextureWriter(const cTextureWriter&) = delete;
    cTextureWriter& operator=(const cTextureWriter&) = delete;

    // Both throw std::runtime_error when the file can't be written.
    void Write(const std::string& name, const cPainting& painting, uint32_t flags = 0) const;       // the texture's, beyond alpha
    void WriteBank(const std::string& name, const std::vector<cPainting>& paintings) const;     // of translucent pictures

private:
    std::string m_folder;
};
