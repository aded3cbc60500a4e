// Reading the sound assets, preparing their data, and looking sounds up.
#include "runtime/audio/state.h"
#include "runtime/core/reports/console.h"
#include "runtime/storage/buffer/buffer.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

constexpr int kIdsPerTable = kFirstBufferSoundId;

// Calls read(index, record) for every entry of a list that is there. False for the entries that turn out to
// lie outside their file, which are then treated as absent.
template <typename Read>
std::vector<bool> read_list(DataReader body, Read read) {
    std::vector<bool> intact(body.count(sizeof(uint32_t)), true);
    for (size_t index = 0; index < intact.size(); ++index) {
        try {
            if (const uint32_t offset = body.u32()) read(index, body.at(offset));
        } catch (const ReadError&) {
            intact[index] = false;
        }
    }
    return intact;
}

size_t length_of_list(DataReader body) { return body.count(sizeof(uint32_t)); }

SoundKind kind_of(int flags) {
    constexpr int kLastStreamed = 100;
    constexpr int kCompressed = 102;
    constexpr int kDecompressed = 103;
    if (flags >= 1 && flags <= kLastStreamed) return SoundKind::Streamed;
    if (flags == kCompressed) return SoundKind::Compressed;
    return flags == kDecompressed ? SoundKind::Decompressed : SoundKind::Pcm;
}

std::unique_ptr<cAudio_Sound> read_sound(DataReader record) {
    constexpr size_t kUnusedField = 4;
    const std::string_view name = record.text();
    auto sound = std::make_unique<cAudio_Sound>(kind_of(record.i32()));
    sound->name = name;
    record.skip(kUnusedField);
    sound->file_name = record.text();
    record.skip(kUnusedField);
    sound->gain = GainRamp(at_least_zero(record.f32()));
    record.skip(kUnusedField);
    sound->group = record.i32();
    sound->audo_index = record.i32();
    return sound;
}

void settle_group(cAudio_Sound& sound) {
    if (g_Audio.groups.empty()) sound.group = 0;
}

OggSource image_of(const cAudio_Sound& sound) { return {sound.name, "", sound.encoded, sound.encoded_owner}; }

std::optional<OggSource> find_ogg_source(cAudio_Sound& sound) {
    if (sound.kind != SoundKind::Streamed) return image_of(sound);
    if (sound.stream_path.empty()) sound.stream_path = LoadSave_FindBundleFile(sound.file_name);
    if (sound.stream_path.empty()) return std::nullopt;
    return OggSource{sound.name, sound.stream_path, {}, nullptr};
}

float length_of_buffer(int buffer) {
    const int frame_size =
        al::alGetBufferi(buffer, al::AL_CHANNELS) * al::alGetBufferi(buffer, al::AL_BITS) / 8;
    if (frame_size == 0) return -1;
    return static_cast<float>(al::alGetBufferi(buffer, al::AL_SIZE) / frame_size) /
           static_cast<float>(al::alGetBufferi(buffer, al::AL_FREQUENCY));
}

}  // namespace

cAudio_Sound::~cAudio_Sound() {
    al::alDeleteBuffer(al_buffer);
    if (byte_buffer && --byte_buffer->references < 0)
        g_ReleaseConsole.Output("Decrementing buffer ref count to less than zero\n");
}

void Audio_Load(Chunk chunk) {
    g_DebugConsole.Output("Audio_Load()\n");
    Slots<cAudio_Sound> assets(length_of_list(chunk.body));
    read_list(chunk.body, [&](size_t index, DataReader record) { assets[index] = read_sound(record); });
    g_Audio.assets = std::move(assets);
}

void AudioGroup_Load(Chunk chunk) {
    if (!Audio_IsEnabled()) return;
    g_DebugConsole.Output("AudioGroup_Load()\n");
    Slots<AudioGroupInfo> groups(length_of_list(chunk.body));
    for (auto& group : groups) group = std::make_unique<AudioGroupInfo>();
    read_list(chunk.body, [&](size_t index, DataReader record) { groups[index]->name = record.text(); });
    g_Audio.groups = std::move(groups);
}

std::vector<std::optional<ByteView>> Audio_ReadEntries(DataReader body) {
    std::vector<std::optional<ByteView>> entries(length_of_list(body), ByteView());
    const std::vector<bool> intact =
        read_list(body, [&](size_t index, DataReader entry) { entries[index] = entry.bytes(entry.u32()); });
    for (size_t index = 0; index < entries.size(); ++index)
        if (!intact[index]) entries[index].reset();
    return entries;
}

void Audio_AssignEntries(const std::vector<std::optional<ByteView>>& entries, int group,
                         const std::shared_ptr<const void>& owner) {
    g_DebugConsole.Output("Audio_WAVs()\n");
    for (const auto& sound : g_Audio.assets) {
        if (!sound) continue;
        settle_group(*sound);
        if (sound->group != group || static_cast<size_t>(sound->audo_index) >= entries.size()) continue;
        sound->encoded = entries[sound->audo_index].value_or(ByteView());
        sound->encoded_owner = owner;
    }
}

void Audio_WAVs(Chunk chunk, int group) {
    Audio_AssignEntries(Audio_ReadEntries(chunk.body), group, nullptr);
}

void Audio_Prepare() {
    if (!g_Audio.running) return;
    for (const auto& sound : g_Audio.assets) {
        if (!sound) continue;
        settle_group(*sound);
        if (AudioGroupInfo* group = slot_at(g_Audio.groups, sound->group))
            group->items.push_back(sound.get());
        if (sound->group == 0) sound->al_buffer = Audio_PrepareSoundData(*sound);
    }
}

int Audio_PrepareSoundData(const cAudio_Sound& sound) {
    if (sound.kind == SoundKind::Decompressed) return DecompressOgg(image_of(sound));
    if (sound.kind != SoundKind::Pcm) return 0;
    const int buffer = al::ZVOpenAL_LoadWavFromMemory(sound.encoded);
    al::ZVOpenAL_SetBufferOwnsData(buffer, sound.encoded_owner);
    return buffer;
}

cAudio_Sound* Audio_GetSound(int sound_id) {
    if (sound_id < 0 || Audio_IsInstanceId(sound_id)) return nullptr;
    const Slots<cAudio_Sound>* const tables[] = {&g_Audio.assets, &g_Audio.buffer_sounds, &g_Audio.queues,
                                                 &g_Audio.streams};
    cAudio_Sound* sound = slot_at(*tables[sound_id / kIdsPerTable], sound_id % kIdsPerTable);
    return sound && !sound->destroyed ? sound : nullptr;
}

int Audio_SoundIdOf(int id) {
    if (!Audio_IsInstanceId(id)) return id;
    const CNoise* voice = Audio_FindVoice(id);
    return voice ? voice->sound_id : -1;
}

std::optional<OggSource> Audio_RequireOggSource(cAudio_Sound& sound) {
    std::optional<OggSource> source = find_ogg_source(sound);
    if (!source)
        g_ReleaseConsole.Output("COggAudio::PlaySound- could not find audio file for sound %s\n",
                                sound.name.c_str());
    return source;
}

void Audio_ReadStreamInfo(cAudio_Sound& sound) {
    const std::optional<OggSource> source = find_ogg_source(sound);
    if (!source)
        return g_ReleaseConsole.Output("can't find file for %s at %s\n", sound.name.c_str(),
                                       LoadSave_ResolveBundlePath(sound.file_name).c_str());
    OggDecoder decoder;
    if (decoder.Open(*source) != 0) return;
    sound.length = static_cast<float>(decoder.total()) / static_cast<float>(decoder.rate());
    sound.sample_rate = decoder.rate();
    sound.channels = decoder.channels();
}

bool Audio_SoundExists(int id) {
    if (!Audio_IsInstanceId(id)) return Audio_IsEnabled() && Audio_GetSound(id);
    return Audio_IsPlaying(id);
}

const char* Audio_GetName(int id) {
    const char* name = Audio_IsEnabled() ? Audio_GetSoundName(Audio_SoundIdOf(id)) : nullptr;
    return name ? name : "<undefined>";
}

float Audio_GetSoundLength(int id) {
    cAudio_Sound* sound = g_Audio.running ? Audio_GetSound(Audio_SoundIdOf(id)) : nullptr;
    if (!sound) return -1;
    if (sound->length > 0) return sound->length;
    if (sound->plays_compressed())
        Audio_ReadStreamInfo(*sound);
    else if (sound->al_buffer)
        sound->length = length_of_buffer(sound->al_buffer);
    return sound->length;
}

int Audio_GetType(int sound_id) {
    const cAudio_Sound* sound = Audio_IsEnabled() ? Audio_GetSound(sound_id) : nullptr;
    return sound ? sound->kind == SoundKind::Streamed : -1;
}

int Audio_SoundCount() { return static_cast<int>(g_Audio.assets.size()); }

const char* Audio_GetSoundName(int asset) {
    const cAudio_Sound* sound = slot_at(g_Audio.assets, asset);
    return sound ? sound->name.c_str() : nullptr;
}

int Audio_FindSoundByName(std::string_view name) {
    int asset = Audio_SoundCount() - 1;
    while (asset >= 0 && !(g_Audio.assets[asset] && g_Audio.assets[asset]->name == name)) --asset;
    return asset;
}

}  // namespace skl
