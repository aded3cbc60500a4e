// The map: a table from values to values, which may own nested lists and maps.
//
// Its order shows in walks and in its text form, so it is fixed: by the bucket of the key's CRC, and by age
// within a bucket. The number of buckets never changes.
#pragma once

#include <forward_list>
#include <initializer_list>
#include <string>
#include <string_view>

#include "runtime/storage/ds/registry.h"

namespace skl {

struct DS_MapEntry {
    RValue key;
    RValue value;  // with its marks
    uint32_t hash;
};

uint32_t DS_HashKey(const RValue& key);

// An entry stays where it is until it is deleted.
class CDS_Map {
public:
    static constexpr int kDefaultBuckets = 256;

    explicit CDS_Map(int buckets = kDefaultBuckets);

    int Size() const { return count_; }
    bool Empty() const { return count_ == 0; }

    const DS_MapEntry* Find(const RValue& key) const;
    // The same for a string key, without making a value of it.
    const DS_MapEntry* FindText(std::string_view key) const;
    bool Exists(const RValue& key) const { return Find(key) != nullptr; }
    // The value without its marks, or undefined.
    RValue FindValue(const RValue& key) const;

    // False, with nothing changed, when the key exists.
    bool Add(RValue key, RValue value);
    // Adds a missing key too; true when the key existed.
    bool Replace(RValue key, RValue value);
    // Gives the previous value, or the new one when the key was missing. Raises for an illegal kind of key.
    RValue Set(RValue key, RValue value);
    // Destroys no nested structure.
    void Delete(const RValue& key);

    // Destroys the nested structures too.
    void Clear();
    void Assign(const CDS_Map& source);

    // In the map's order. The walks give null at either end and for a missing key.
    std::vector<const DS_MapEntry*> Entries() const;
    // For a walk that may run a script, which could delete them.
    std::vector<DS_MapEntry> CopyEntries() const;
    RValue* ElementAt(int position);  // the value; null outside the map
    const DS_MapEntry* FirstEntry() const;
    const DS_MapEntry* LastEntry() const;
    const DS_MapEntry* FindNext(const RValue& key) const;
    const DS_MapEntry* FindPrevious(const RValue& key) const;

    std::string WriteToText() const;
    // Clears the map whatever the text; false for a text that is no map's.
    bool ReadFromText(std::string_view text);

    void Trace(Tracer& tracer) const;

private:
    using Bucket = std::forward_list<DS_MapEntry>;

    template <typename Test>
    const DS_MapEntry* FindHashed(uint32_t hash, Test test) const;
    template <typename Test>
    const DS_MapEntry* FirstWhere(Test test, size_t first_bucket = 0) const;
    const DS_MapEntry* WalkOrigin(const RValue& key) const;
    DS_MapEntry* FindForWrite(const RValue& key) { return const_cast<DS_MapEntry*>(Find(key)); }
    void Insert(RValue key, RValue value);
    void RemoveEntries();

    std::vector<Bucket> buckets_;  // made by the first insertion
    uint32_t mask_;
    int count_ = 0;
};

struct DS_MapPair {
    std::string_view key;
    RValue value;
};

// DS_Map_CreateWithPairs({{"id", 7}, {"status", "done"}}). The first of equal keys wins. Any thread may call
// this and DS_Map_Add with numbers and with strings that it has just made.
int DS_Map_CreateWithPairs(std::initializer_list<DS_MapPair> pairs = {});

// Null, without an error, when there is no such map. DS_Require<CDS_Map> raises.
inline CDS_Map* DS_Map_Get(int index) { return DS_Table<CDS_Map>().Find(index); }
// An empty slot is ignored; an index outside the table raises.
void DS_Map_Destroy(int index);

// CDS_Map::Add by index; raises for a bad one.
bool DS_Map_Add(int index, RValue key, RValue value);

}  // namespace skl
