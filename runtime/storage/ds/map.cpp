#include "runtime/storage/ds/map.h"

#include "runtime/base/hash.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/error.h"
#include "runtime/storage/ds/list.h"
#include "runtime/storage/ds/text_form.h"

namespace skl {
namespace {

constexpr int kMostBuckets = 1 << 20;

bool is_legal_key(const RValue& key) {
    return key.is_number() || key.is_string() || key.is_array() || key.is_object() || key.is_undefined() ||
           key.kind() == Kind::Pointer;
}

auto has_key(const RValue& key) {
    return [&key](const DS_MapEntry& entry) { return DS_Compare(entry.key, key) == 0; };
}

}  // namespace

uint32_t DS_HashKey(const RValue& key) {
    if (key.is_string()) return CRC32_ComputeString(key.text());
    if (key.is_undefined() || key.is_unset()) return 0;
    const uint64_t bits = key.is_number() ? std::bit_cast<uint64_t>(key.number()) : key.bits();
    return CRC32_Compute(&bits, sizeof bits);
}

CDS_Map::CDS_Map(int buckets)
    : mask_((buckets < 1 ? kDefaultBuckets : std::min(buckets, kMostBuckets)) - 1) {}

template <typename Test>
const DS_MapEntry* CDS_Map::FindHashed(uint32_t hash, Test test) const {
    if (count_ == 0) return nullptr;
    for (const DS_MapEntry& entry : buckets_[hash & mask_]) {
        if (entry.hash == hash && test(entry)) return &entry;
    }
    return nullptr;
}

template <typename Test>
const DS_MapEntry* CDS_Map::FirstWhere(Test test, size_t first_bucket) const {
    for (size_t bucket = first_bucket; bucket < buckets_.size(); ++bucket) {
        for (const DS_MapEntry& entry : buckets_[bucket]) {
            if (test(entry)) return &entry;
        }
    }
    return nullptr;
}

const DS_MapEntry* CDS_Map::Find(const RValue& key) const {
    return key.is_string() ? FindText(key.text()) : FindHashed(DS_HashKey(key), has_key(key));
}

const DS_MapEntry* CDS_Map::FindText(std::string_view key) const {
    return FindHashed(CRC32_ComputeString(key), [key](const DS_MapEntry& entry) {
        return entry.key.is_string() && entry.key.text() == key;
    });
}

RValue CDS_Map::FindValue(const RValue& key) const {
    const DS_MapEntry* entry = Find(key);
    return DS_ValueOf(entry ? &entry->value : nullptr);
}

void CDS_Map::Insert(RValue key, RValue value) {
    buckets_.resize(mask_ + 1);
    const uint32_t hash = DS_HashKey(key);
    Bucket& bucket = buckets_[hash & mask_];
    const auto last = std::next(bucket.before_begin(), std::distance(bucket.begin(), bucket.end()));
    bucket.insert_after(last, {std::move(key), std::move(value), hash});
    ++count_;
}

bool CDS_Map::Add(RValue key, RValue value) {
    if (Exists(key)) return false;
    Insert(std::move(key), std::move(value));
    return true;
}

bool CDS_Map::Replace(RValue key, RValue value) {
    DS_MapEntry* entry = FindForWrite(key);
    if (entry) {
        entry->value = std::move(value);
    } else {
        Insert(std::move(key), std::move(value));
    }
    return entry != nullptr;
}

RValue CDS_Map::Set(RValue key, RValue value) {
    if (!is_legal_key(key)) {
        Error_Raise("Illegal key type for ds_map");
        return RValue::undefined();
    }
    if (DS_MapEntry* entry = FindForWrite(key)) {
        entry->key = std::move(key);
        return std::exchange(entry->value, std::move(value));
    }
    Insert(std::move(key), value);
    return value;
}

void CDS_Map::Delete(const RValue& key) {
    const DS_MapEntry* found = Find(key);
    if (!found) return;
    buckets_[found->hash & mask_].remove_if([found](const DS_MapEntry& entry) { return &entry == found; });
    --count_;
}

void CDS_Map::RemoveEntries() {
    buckets_.clear();
    count_ = 0;
}

void CDS_Map::Clear() {
    std::vector<RValue> marked;
    for (const DS_MapEntry* entry : Entries()) {
        if (entry->value.marks()) marked.push_back(entry->value);
    }
    RemoveEntries();
    DS_DestroyNested(std::move(marked), this);
}

void CDS_Map::Assign(const CDS_Map& source) {
    if (&source == this) return;
    RemoveEntries();
    for (const DS_MapEntry* entry : source.Entries()) Insert(entry->key, entry->value);
}

std::vector<const DS_MapEntry*> CDS_Map::Entries() const {
    std::vector<const DS_MapEntry*> entries;
    entries.reserve(count_);
    for (const Bucket& bucket : buckets_) {
        for (const DS_MapEntry& entry : bucket) entries.push_back(&entry);
    }
    return entries;
}

std::vector<DS_MapEntry> CDS_Map::CopyEntries() const {
    std::vector<DS_MapEntry> copies;
    for (const DS_MapEntry* entry : Entries()) copies.push_back(*entry);
    return copies;
}

RValue* CDS_Map::ElementAt(int position) {
    return position >= 0 && position < count_ ? const_cast<RValue*>(&Entries()[position]->value) : nullptr;
}

const DS_MapEntry* CDS_Map::FirstEntry() const {
    return FirstWhere([](const DS_MapEntry&) { return true; });
}

const DS_MapEntry* CDS_Map::LastEntry() const { return Empty() ? nullptr : Entries().back(); }

// The key's own entry comes first: a walk that went on from an earlier key that merely compares equal, such
// as 0.3 for 0.1 + 0.2, would never end.
const DS_MapEntry* CDS_Map::WalkOrigin(const RValue& key) const {
    const DS_MapEntry* exact = Find(key);
    return exact ? exact : FirstWhere(has_key(key));
}

const DS_MapEntry* CDS_Map::FindNext(const RValue& key) const {
    const DS_MapEntry* origin = WalkOrigin(key);
    if (!origin) return nullptr;
    const DS_MapEntry* previous = nullptr;
    return FirstWhere([&](const DS_MapEntry& entry) { return std::exchange(previous, &entry) == origin; },
                      origin->hash & mask_);
}

const DS_MapEntry* CDS_Map::FindPrevious(const RValue& key) const {
    const std::vector<const DS_MapEntry*> entries = Entries();
    const auto origin = std::ranges::find(entries, WalkOrigin(key));
    return origin == entries.end() || origin == entries.begin() ? nullptr : origin[-1];
}

std::string CDS_Map::WriteToText() const {
    CStream stream = DS_BeginText(DsTextKind::Map, {count_});
    for (const DS_MapEntry* entry : Entries()) {
        DS_WriteValue(stream, entry->key);
        DS_WriteValue(stream, entry->value);
    }
    return stream.ConvertToString();
}

bool CDS_Map::ReadFromText(std::string_view text) {
    Clear();
    if (text.size() >= 2 && text[1] == ':') {
        const std::vector<RValue> fields = DS_ReadLegacyMap(text);
        for (size_t i = 0; i < fields.size(); i += 2) Insert(fields[i], fields[i + 1]);
        return true;
    }
    return DS_ReadText(text, DsTextKind::Map, false, [this](CStream& stream, DsRecordMode mode) {
        const std::vector<RValue> fields = DS_ReadValues(stream, mode, int64_t{stream.ReadInteger()} * 2);
        for (size_t i = 0; i < fields.size(); i += 2) Add(fields[i], fields[i + 1]);
    });
}

void CDS_Map::Trace(Tracer& tracer) const {
    for (const DS_MapEntry* entry : Entries()) {
        tracer.mark(entry->key);
        tracer.mark(entry->value);
    }
}

int DS_Map_CreateWithPairs(std::initializer_list<DS_MapPair> pairs) {
    CDS_Map map;
    // A string's count is not atomic, so the map shares none with a caller that may be another thread.
    for (const DS_MapPair& pair : pairs)
        map.Add(pair.key, pair.value.is_string() ? pair.value.text() : pair.value);
    return DS_Table<CDS_Map>().Add(std::move(map));
}

void DS_Map_Destroy(int index) { DS_DestroyOwner<CDS_Map>(index); }

bool DS_Map_Add(int index, RValue key, RValue value) {
    const std::scoped_lock lock(g_DsMutex);
    if (CDS_Map* map = DS_Map_Get(index)) return map->Add(std::move(key), std::move(value));
    Error_Raise("Data structure with index %d, does not exist", index);
    return false;
}

}  // namespace skl
