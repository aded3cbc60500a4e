// Which instances the collision tree holds, when their entries move, and the pairs that may collide.
#pragma once

#include "runtime/world/instances/instance.h"

namespace skl {

class RTree;

enum class QueryMode { Nothing, Tree, Walk };

// Chooses how to search for a resolved target, and makes the tree track it when that is the way.
QueryMode Instance_PrepareCollisionQuery(int target);

// Moves the entries of the instances that changed, and gives the tree, ready to be searched.
const RTree& Instance_FlushCollisionUpdates();

// Fills a new tree from the current room. `reset_tracking` forgets which objects queries have asked for.
void Instance_RebuildCollisionTree(bool reset_tracking);

// Empties the tree and the queues, and clears the in-tree flag of their instances.
void Instance_ResetCollisionTree();

// Both rebuild the tree.
void Instance_ExcludeManagedFromCollision();
void Instance_IncludeManagedInCollision();

// The instances whose boxes meet and whose objects have a Collision event between them, each pair once. Only
// pairs with an instance that changed since the last call, or that Instance_KeepCollisionCandidate named.
struct CollisionPair {
    CInstance* first;
    CInstance* second;
};
std::vector<CollisionPair> Instance_FindCollisionPairs();
void Instance_KeepCollisionCandidate(CInstance& instance);

}  // namespace skl
