// What the runtime offers to native libraries. This is the only header that an extension needs.
//
// A library that exports SKLExtensionInitialise is handed the table once, when it is loaded. Entries are only
// ever added at the end, so a library tells by `size` which ones it may use. No service throws.
#pragma once

#include <stddef.h>
#include <stdint.h>

extern "C" {

// A number when `text` is null.
struct SKLMapPair {
    const char* key;
    double number;
    const char* text;
};

struct SKLRunnerServices {
    // Any thread may call these. Maps and lists are named by their indices. Once the game has read strings
    // from one, only the game's thread may clear it.
    void (*print)(const char* text);
    int (*map_create)(const SKLMapPair* pairs, int count);
    bool (*map_add_real)(int map, const char* key, double value);
    bool (*map_add_string)(int map, const char* key, const char* value);
    bool (*map_add_int64)(int map, const char* key, int64_t value);
    bool (*map_add_list)(int map, const char* key, int list);
    bool (*map_clear)(int map);
    int (*list_create)();
    bool (*list_add_int64)(int list, int64_t value);
    bool (*list_add_map)(int list, int map);
    bool (*list_clear)(int list);
    // An asynchronous event, 60 to 80, that takes the map over.
    void (*post_event)(int map, int event);

    // These wait for the frame to end. The copy is the caller's to free().
    bool (*buffer_get_contents)(int buffer, void** copy, int* size);
    // Gives the offset behind the bytes, or -1.
    int (*buffer_write)(int buffer, int offset, const void* bytes, int size);

    // Only inside a call from the game. A text is valid until the next call of the same service.
    void (*grant_path)(const char* path, bool is_folder, bool for_writing);
    bool (*is_path_granted)(const char* path, bool for_writing);
    double (*option_real)(const char* extension, const char* option);
    const char* (*option_string)(const char* extension, const char* option);
};

void SKLExtensionInitialise(const SKLRunnerServices* services, size_t size);

}  // extern "C"
