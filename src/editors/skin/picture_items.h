// The pictures of a folder, to choose from. Their thumbnails are kept in its sub-folder "Thumbs".
#pragma once

#include <memory>
#include <vector>

#include "game/skin/skin_pictures.h"

struct T_PICTURE_ITEM
{
    std::string                file;        // without its folder
    std::shared_ptr<T_TEXTURE> preview;
};

std::vector<T_PICTURE_ITEM> LoadPictureItems(SkinPicture kind, const T_SKIN* skin);
