// CRoom, one level or screen of the game. The rooms of the data file are templates; entering one makes a live
// copy, which holds the instances.
#pragma once

#include <array>
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "runtime/world/instances/instance_list.h"
#include "runtime/world/layers/layer.h"

namespace skl {

class CCode;
class DataReader;
class IBuffer;
struct CPhysicsWorld;

inline constexpr int kViewCount = 8;
inline constexpr int kBackgroundSlotCount = 8;

// Kept for the variables of games without layers.
struct RoomBackground {
    bool visible = false;
    bool foreground = false;
    int index = -1;
    float x = 0, y = 0;
    bool htiled = true, vtiled = true;
    float hspeed = 0, vspeed = 0;
    float xscale = 1, yscale = 1;
    uint32_t blend = 0xFFFFFF;
    float alpha = 1;
};

// In a game with layers the camera, not the view's own area, decides what the port shows.
struct RoomView {
    bool visible = false;
    float x = 0, y = 0, width = 640, height = 480;
    int port_x = 0, port_y = 0, port_width = 640, port_height = 480;
    float angle = 0;
    int border_x = 32, border_y = 32;
    int speed_x = -1, speed_y = -1;  // negative: unlimited
    int target = -1;                 // an object or an instance
    int surface_id = -1;
    int camera_id = -1;
};

struct RoomTile {
    float x = 0, y = 0;
    int background = -1;
    int left = 0, top = 0, width = 0, height = 0;
    float depth = 0;
    int id = 0;
    float xscale = 1, yscale = 1;
    uint32_t blend = 0xFFFFFF;
    float alpha = 1;
    bool visible = true;
};

// An instance that the room starts with.
struct PlacedInstance {
    int x = 0, y = 0;
    int object = -1;
    int id = 0;
    float xscale = 1, yscale = 1;
    float image_speed = 1;
    int image_index = 0;
    uint32_t blend = 0xFFFFFF;
    float alpha = 1;
    float angle = 0;
    const CCode* creation_code = nullptr;
    const CCode* pre_create_code = nullptr;
};

// What a copy of a room takes over as it is.
struct RoomSettings {
    std::string caption;
    int speed = 30;
    int width = 640, height = 480;
    bool persistent = false;
    uint32_t background_colour = 0xC0C0C0;
    bool show_background_colour = true;
    std::array<RoomBackground, kBackgroundSlotCount> backgrounds;
    bool views_enabled = false;
    bool clear_view_backgrounds = false;
    bool clear_display_buffer = false;
    std::array<RoomView, kViewCount> views;
    const CCode* creation_code = nullptr;
    bool physics_enabled = false;
    int gravity_x = 0, gravity_y = 0;
    float physics_scale = 0;
    std::vector<RoomTile> tiles;
};

class CRoom : public RoomSettings {
public:
    CRoom() = default;
    CRoom(const CRoom&) = delete;
    CRoom& operator=(const CRoom&) = delete;

    // These three fill a new room. The copy's views get cameras of their own. No event runs.
    void LoadFromChunk(DataReader record);
    void CopyFrom(const CRoom& source, bool create_instances);
    // `running` for the room that becomes the current one; `original` is its template, or null. Throws
    // ReadError for a damaged record.
    void Deserialise(IBuffer& in, bool running, const CRoom* original);
    void Serialise(IBuffer& out) const;
    // What that record lacks. A room that has only that is complete, but its layers are not in their old
    // order.
    void SerialiseDetails(IBuffer& out);
    void DeserialiseDetails(IBuffer& in);

    // Gives the id of the instance that will be placed.
    int AddInstanceData(float x, float y, int object);
    void ClearInstanceData() { placed_instances.clear(); }

    // With a new id, on a layer and in the collision tree. No event runs. Null only after an error.
    CInstance* CreateInstance(float x, float y, int object);
    CInstance* CreateInstanceAtDepth(float x, float y, int depth, int object);
    CInstance* CreateInstanceOnLayer(float x, float y, RoomLayer* layer, int object);
    // The same for an instance that was made elsewhere.
    void AddInstance(CInstance& instance);

    // Out of the room and of the world. It keeps its object, so it can enter another room; if it does not,
    // the collector frees it.
    void RemoveInstance(CInstance& instance);

    void FreeActiveInstances();
    void FreeInactiveInstances();
    void FreeManagedInstances();

    // Moves the instances that were activated or deactivated to the other list.
    void ApplyActivationChanges();
    // `next_frame` also carries out the deferred destroys of frames that are not yet confirmed.
    void RemoveDeadInstances(bool next_frame);
    void CleanUpPersistentInstances();

    // The end of a live room: performs the Clean Up events and empties it. Destroying a room does neither,
    // since a destructor must not run scripts.
    void Close();
    // Empties the room without events.
    void Clear();

    // Once a step: scrolls the layers and animates their elements.
    void LayerPreStep();
    void ScrollBackgrounds();

    void AddSequenceElement(int element_id) { sequence_elements.push_back(element_id); }
    void RemoveSequenceElement(int element_id);
    void AddEffectLayer(int layer_id);
    void RemoveEffectLayer(int layer_id);
    void ClearEffectLayers() { effect_layers.clear(); }

    void Trace(Tracer& tracer) const;

    InstanceList active;
    InstanceList inactive;
    RoomLayers layers;
    std::vector<PlacedInstance> placed_instances;  // of a template
    std::deque<int> created_ids;                   // placed instances that await their Create event
    std::vector<int> sequence_elements;
    std::vector<int> effect_layers;
    std::shared_ptr<CPhysicsWorld> physics_world;

private:
    void CreatePlacedInstance(const PlacedInstance& placed);
    void RemoveInstances(InstanceList& list, uint32_t flag);
};

}  // namespace skl
