// A growable array of equal-sized plain entries. A table of capacity N holds at most N - 1 entries,
// and growing moves them: an entry's address is good until the next entry is added.
#pragma once

#include <cstdint>
#include <initializer_list>

struct T_TABLE
{
    uint8_t* data;          // owned
    uint8_t* next;          // the slot behind the last entry in use
    uint32_t capacity;      // slots
    uint32_t count;         // entries in use
    uint32_t byteSize;      // capacity * entrySize
    uint32_t entrySize;     // bytes
};

void  InitTable(T_TABLE* table, uint32_t entrySize);
void  AddTable(T_TABLE* table, uint32_t entrySize, uint32_t capacity);
void  SubTable(T_TABLE* table);
void  EmptyTable(T_TABLE* table);
bool  ResizeTable(T_TABLE* table, uint32_t extra);
bool  AddTableEntry(T_TABLE* table, const void* entry);     // false when full
bool  AddTableEntryResize(T_TABLE* table, const void* entry, uint32_t grow);
void* NewTableEntry(T_TABLE* table, uint32_t grow);         // contents undefined; null when the table can't grow
void* GetTableEntry(const T_TABLE* table, uint32_t index);  // the last slot when the index is too large
void  CopyTable(const T_TABLE* source, T_TABLE* destination);
bool  RemoveTableEntry(T_TABLE* table, const void* entry, int32_t index);   // index -1: taken from the entry's address
void  SortTable(T_TABLE* table, int (*compare)(const void* a, const void* b));

uintptr_t ApplyFuncToTable(T_TABLE* table, uintptr_t (*function)(void* entry));
uintptr_t ApplyFuncToTableData(T_TABLE* table, uintptr_t (*function)(void* entry, void* data), void* data);

// The entries in use as an array of T.
template <class T>
struct T_TABLE_SPAN
{
    T* first;
    T* last;
    T* begin() const { return first; }
    T* end() const { return last; }
    T& operator[](uint32_t index) const { return first[index]; }
};

template <class T>
T_TABLE_SPAN<T> EntriesOf(const T_TABLE& table)
{
    T* first = reinterpret_cast<T*>(table.data);
    return {first, first + table.count};
}

// A table whose entries are all T, in use like an array of them.
template <class T>
struct T_TABLE_OF : T_TABLE
{
    T* begin() const { return reinterpret_cast<T*>(data); }
    T* end() const { return begin() + count; }
    T& operator[](uint32_t index) const { return begin()[index]; }
};

using T_TABLES = std::initializer_list<T_TABLE*>;      // several, whatever is in them

template <class T, class Known>
void EntriesOf(const T_TABLE_OF<Known>& table) = delete;    // it knows its entries itself
