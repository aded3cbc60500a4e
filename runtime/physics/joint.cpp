// The table of joints, and what keeps springs and gears in step with their bodies.
#include "runtime/physics/joint.h"

#include <unordered_map>

#include "runtime/physics/joint_checks.h"
#include "runtime/physics/library.h"

namespace skl {
namespace {

// Any faster spring is as good as rigid, and its stiffness might overflow.
constexpr float kHighestFrequency = 1e4f;

struct JointTable {
    std::unordered_map<int, CPhysicsJoint> by_id;
    int last_id = 0;
} g_joints;

CPhysicsJoint& add_joint(CPhysicsWorld& world, JointKind kind) {
    const int id = ++g_joints.last_id;
    return g_joints.by_id[id] = {.world = &world, .id = id, .kind = kind};
}

// Games may join their bodies again whenever they enter a persistent room.
void delete_earlier_twins(const CPhysicsWorld& world, JointKind kind, const b2JointDef& definition) {
    std::vector<int> twins;
    for (const b2JointEdge* edge = definition.bodyA->GetJointList(); edge; edge = edge->next) {
        const CPhysicsJoint& joint = PhysicsJoint_FindByLibraryJoint(*edge->joint);
        if (edge->other == definition.bodyB && joint.kind == kind && joint.came_at == world.steps)
            twins.push_back(joint.id);
    }
    for (const int id : twins) PhysicsJoint_Delete(id);
}

void attach(CPhysicsJoint& joint, const b2JointDef& definition) {
    joint.joint = joint.world->library->CreateJoint(&definition);
    joint.joint->GetUserData().pointer = reinterpret_cast<uintptr_t>(&joint);
}

void detach(CPhysicsJoint& joint) {
    if (joint.joint) joint.world->library->DestroyJoint(std::exchange(joint.joint, nullptr));
}

// The library solves a gear only while all four bodies share an island; otherwise it would write through the
// stale index of the one that is missing. So the gear exists there only while both inputs can drive it.
void mesh(CPhysicsJoint& gear) {
    const auto drives = [](const CPhysicsJoint* input) {
        return input->joint->IsEnabled() && is_dynamic(*input->joint->GetBodyB());
    };
    if (!drives(gear.inputs[0]) || !drives(gear.inputs[1])) return detach(gear);
    if (gear.joint) return;
    b2GearJointDef definition;
    definition.joint1 = gear.inputs[0]->joint;
    definition.joint2 = gear.inputs[1]->joint;
    definition.bodyA = definition.joint1->GetBodyB();
    definition.bodyB = definition.joint2->GetBodyB();
    definition.ratio = gear.gear_ratio;
    attach(gear, definition);
}

template <typename Joint>
void stiffen(const CPhysicsJoint& wrapper, decltype(b2LinearStiffness) convert) {
    Joint& joint = static_cast<Joint&>(*wrapper.joint);
    float stiffness = 0, damping = 0;
    convert(stiffness, damping, std::clamp(wrapper.spring.frequency, 0.0f, kHighestFrequency),
            wrapper.spring.damping_ratio, joint.GetBodyA(), joint.GetBodyB());
    joint.SetStiffness(std::min(stiffness, b2_maxFloat));
    joint.SetDamping(std::min(damping, b2_maxFloat));
}

void update_stiffness(const CPhysicsJoint& joint) {
    if (joint.kind == JointKind::Distance) stiffen<b2DistanceJoint>(joint, b2LinearStiffness);
    if (joint.kind == JointKind::Wheel) stiffen<b2WheelJoint>(joint, b2LinearStiffness);
    if (joint.kind == JointKind::Weld) stiffen<b2WeldJoint>(joint, b2AngularStiffness);
}

}  // namespace

CPhysicsJoint& PhysicsJoint_Create(CPhysicsWorld& world, JointKind kind, const b2JointDef& definition) {
    delete_earlier_twins(world, kind, definition);
    CPhysicsJoint& joint = add_joint(world, kind);
    attach(joint, definition);
    return joint;
}

CPhysicsJoint& PhysicsJoint_CreateGear(CPhysicsJoint& first, CPhysicsJoint& second, float ratio) {
    CPhysicsJoint& gear = add_joint(*first.world, JointKind::Gear);
    gear.inputs = {&first, &second};
    gear.gear_ratio = ratio;
    for (CPhysicsJoint* input : gear.inputs) input->gears.push_back(&gear);
    mesh(gear);
    return gear;
}

CPhysicsJoint* PhysicsJoint_Find(int id) {
    const auto found = g_joints.by_id.find(id);
    return found == g_joints.by_id.end() ? nullptr : &found->second;
}

CPhysicsJoint& PhysicsJoint_FindByLibraryJoint(b2Joint& joint) {
    return *reinterpret_cast<CPhysicsJoint*>(joint.GetUserData().pointer);
}

bool PhysicsJoint_Delete(int id) {
    CPhysicsJoint* joint = PhysicsJoint_Find(id);
    if (!joint) return false;
    while (!joint->gears.empty()) PhysicsJoint_Delete(joint->gears.back()->id);
    for (CPhysicsJoint* input : joint->inputs) {
        if (input) std::erase(input->gears, joint);
    }
    detach(*joint);
    g_joints.by_id.erase(id);
    return true;
}

void PhysicsJoint_DeleteAllOn(CPhysicsObject& object) {
    while (const b2JointEdge* edge = object.body->GetJointList())
        PhysicsJoint_Delete(PhysicsJoint_FindByLibraryJoint(*edge->joint).id);
}

void PhysicsJoint_ResetIds() { g_joints.last_id = 0; }

void PhysicsJoint_BodyChanged(CPhysicsObject& object) {
    std::vector<CPhysicsJoint*> gears;  // meshing changes the list that is being walked
    for (const b2JointEdge* edge = object.body->GetJointList(); edge; edge = edge->next) {
        const CPhysicsJoint& joint = PhysicsJoint_FindByLibraryJoint(*edge->joint);
        update_stiffness(joint);
        gears.insert(gears.end(), joint.gears.begin(), joint.gears.end());
    }
    for (CPhysicsJoint* gear : gears) mesh(*gear);
}

void PhysicsJoint_SetSpring(CPhysicsJoint& joint, JointSpring spring) {
    if (!kSpringFrequency.accepts(spring.frequency) || !kSpringDamping.accepts(spring.damping_ratio)) return;
    joint.spring = spring;
    update_stiffness(joint);
    if (joint.kind == JointKind::Distance)
        PhysicsJoint_SetLength(joint, static_cast<b2DistanceJoint*>(joint.joint)->GetLength());
}

// The library's joint is rigid while its limits meet, and lets neither limit pass the other.
void PhysicsJoint_SetLength(CPhysicsJoint& joint, float length) {
    auto& distance = static_cast<b2DistanceJoint&>(*joint.joint);
    length = distance.SetLength(length);
    const bool rigid = joint.spring.frequency <= 0;
    distance.SetMaxLength(b2_maxFloat);
    distance.SetMinLength(rigid ? length : 0);
    if (rigid) distance.SetMaxLength(length);
}

}  // namespace skl
