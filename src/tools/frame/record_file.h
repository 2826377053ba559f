// A tool's record as the file of a resource type.
#pragma once

#include <functional>

#include "tools/frame/record.h"

// Behind the type's header; the folder is made. A failure leaves the old file as it was.
bool SaveRecord(const char* path, uint16_t type, const cRecordWriter& record);

// False when the file is missing or of another type, else what the function answers.
bool LoadRecord(const char* path, uint16_t type, const std::function<bool(cByteReader& reader)>& read);
