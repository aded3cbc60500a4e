#include "runtime/audio/groups.h"

#include "runtime/audio/state.h"
#include "runtime/core/reports/console.h"
#include "runtime/storage/async.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

using State = AudioGroupState;
using Entries = std::vector<std::optional<ByteView>>;

constexpr int kComplete = 100;

AudioGroupInfo* find_group(int index) { return slot_at(g_Audio.groups, index); }

// Group 0 is in none of the states.
AudioGroupInfo* find_group_in(State state, int index) {
    AudioGroupInfo* group = index > 0 ? find_group(index) : nullptr;
    return group && group->state == state ? group : nullptr;
}

void set_state(int index, State state) {
    constexpr const char* kNames[] = {"Unloaded", "Loading...", "Loaded", "Unloading..."};
    find_group(index)->state = state;
    g_ReleaseConsole.Output("Audio group %d -> %s\n", index, kNames[static_cast<int>(state)]);
}

bool plays_in_group(const CNoise& voice, int group) {
    const cAudio_Sound* sound = voice.active ? Audio_GetSound(voice.sound_id) : nullptr;
    return sound && sound->group == group;
}

bool Audio_GroupIsSilent(int group) {
    return std::none_of(g_Audio.voices.begin(), g_Audio.voices.end(),
                        [=](const CNoise& voice) { return plays_in_group(voice, group); });
}

std::optional<Entries> read_group_file(ByteView image) try {
    constexpr size_t kContainerHeader = 8;
    DataReader reader(image, kContainerHeader);
    if (as_text(reader.bytes(4)) != "AUDO" || reader.u32() == 0) return std::nullopt;
    const Entries entries = Audio_ReadEntries(reader);
    const bool intact =
        std::all_of(entries.begin(), entries.end(), [](const auto& entry) { return entry.has_value(); });
    return intact ? std::optional(entries) : std::nullopt;
} catch (const ReadError&) {
    return std::nullopt;
}

void Audio_LoadGroupSounds(AudioGroupInfo& group) {
    for (size_t item = 0; item < group.items.size() && !group.loader.stop_requested(); ++item) {
        group.loaded_buffers[item] = Audio_PrepareSoundData(*group.items[item]);
        ++group.loaded_count;
    }
}

void finish_load(int index, AudioGroupInfo& group) {
    group.loader.Join();
    for (size_t item = 0; item < group.items.size(); ++item)
        group.items[item]->al_buffer = group.loaded_buffers[item];
    set_state(index, State::Loaded);
    Async_PostEvent(DS_Map_CreateWithPairs({{"type", "audiogroup_load"}, {"group_id", index}}),
                    kAsyncSaveLoad);
}

void finish_unload(int index, const AudioGroupInfo& group) {
    for (cAudio_Sound* sound : group.items) {
        al::alDeleteBuffer(std::exchange(sound->al_buffer, 0));
        sound->encoded = {};
        sound->encoded_owner.reset();
    }
    set_state(index, State::Unloaded);
}

}  // namespace

bool AudioGroup_LoadGroup(int index) {
    AudioGroupInfo* group = find_group_in(State::Unloaded, index);
    if (!group || group->items.empty()) return false;
    const std::string file_name = format("audiogroup%d.dat", index);
    std::optional<Bytes> file = LoadSave_ReadBundleFile(file_name);
    if (!file) {
        g_ReleaseConsole.Output("Failed to load %s\n", file_name.c_str());
        return false;
    }
    const auto image = std::make_shared<const Bytes>(std::move(*file));
    const std::optional<Entries> entries = read_group_file(*image);
    if (!entries) {
        g_ReleaseConsole.Output("Format error loading %s\n", file_name.c_str());
        return false;
    }

    set_state(index, State::Loading);
    Audio_AssignEntries(*entries, index, image);
    group->loaded_buffers.assign(group->items.size(), 0);
    group->loaded_count = 0;
    const auto load = [group](Thread&) { Audio_LoadGroupSounds(*group); };
    if (g_Audio.offline || !group->loader.Start("Audio group load thread", ThreadPriority::Low, load))
        Audio_LoadGroupSounds(*group);
    return true;
}

bool AudioGroup_UnloadGroup(int index) {
    if (!find_group_in(State::Loaded, index)) return false;
    set_state(index, State::Unloading);
    Audio_StopGroupSounds(index);
    return true;
}

void AudioGroup_Tick(int64_t now) {
    for (int index = 0; index < std::ssize(g_Audio.groups); ++index) {
        AudioGroupInfo& group = *g_Audio.groups[index];
        if (group.state == State::Unloading && Audio_GroupIsSilent(index)) finish_unload(index, group);
        if (group.state == State::Loading && group.loaded_count == std::ssize(group.items))
            finish_load(index, group);
        group.gain.Tick(now);
    }
}

bool AudioGroup_IsLoaded(int index) { return index == 0 || find_group_in(State::Loaded, index); }

int AudioGroup_GetProgress(int index) {
    if (AudioGroup_IsLoaded(index)) return kComplete;
    const AudioGroupInfo* group = find_group_in(State::Loading, index);
    return group ? static_cast<int>(group->loaded_count * size_t{kComplete} / group->items.size()) : 0;
}

const char* AudioGroup_GetName(int index) {
    const AudioGroupInfo* group = find_group(index);
    return group ? group->name.c_str() : "<undefined>";
}

void AudioGroup_SetGain(int index, float gain, int milliseconds) {
    if (AudioGroupInfo* group = find_group(index)) group->gain.Set(at_least_zero(gain), milliseconds);
}

float AudioGroup_GetGain(int index) {
    const AudioGroupInfo* group = find_group(index);
    return group ? group->gain.current() : 1;
}

void Audio_StopGroupSounds(int group) {
    for (CNoise& voice : g_Audio.voices)
        if (plays_in_group(voice, group)) Audio_StopVoice(voice, false);
}

std::vector<int> Audio_GetGroupAssets(int group) {
    std::vector<int> assets;
    for (int asset = 0; asset < Audio_SoundCount(); ++asset)
        if (g_Audio.assets[asset] && g_Audio.assets[asset]->group == group) assets.push_back(asset);
    return assets;
}

int Audio_GetSoundGroup(int id) {
    const cAudio_Sound* sound = Audio_GetSound(Audio_SoundIdOf(id));
    return sound ? sound->group : -1;
}

}  // namespace skl
