// The boxes' font. Its file is a part of the program, so that a box can say that the installation is damaged.
#pragma once

#include <SDL2/SDL_surface.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include <string>
#include <vector>

class cBoxFont
{
public:
    explicit cBoxFont(int pixelSize);
    ~cBoxFont();
    cBoxFont(const cBoxFont&) = delete;

    int LineHeight() const { return static_cast<int>(m_face->size->metrics.height >> 6); }
    int Width(const std::string& text) const;

    // Lines no wider than that: broken between words, or inside one that is longer.
    std::vector<std::string> Wrap(const std::string& text, int width) const;
    void                     Draw(SDL_Surface* target, int x, int y, const std::string& text, SDL_Color colour) const;

private:
    void WrapParagraph(std::string text, int width, std::vector<std::string>* lines) const;

    FT_Library m_library = nullptr;
    FT_Face    m_face    = nullptr;
};
