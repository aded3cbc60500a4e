// Draws the tracks that show something themselves. The world matrix holds their placement.
#pragma once

#include "runtime/graphics/transforms.h"
#include "runtime/sequences/draw/clipper.h"
#include "runtime/sequences/playback/acting_tracks.h"

namespace skl {

class [[nodiscard]] ScopedWorldMatrix {
public:
    explicit ScopedWorldMatrix(const Matrix& world) { Graphics_SetMatrix(MatrixType::World, world); }
    ~ScopedWorldMatrix() { Graphics_SetMatrix(MatrixType::World, saved_); }
    ScopedWorldMatrix(const ScopedWorldMatrix&) = delete;
    ScopedWorldMatrix& operator=(const ScopedWorldMatrix&) = delete;

private:
    Matrix saved_ = Graphics_GetMatrix(MatrixType::World);
};

void SequenceTrack_DrawGraphic(const TrackContext& context, CSequenceBaseTrack& track,
                               const TrackEvalNode& node);

// Wrapped text that overflows its box is cut off.
void SequenceTrack_DrawText(const TrackContext& context, CSequenceBaseTrack& track, const TrackEvalNode& node,
                            Clipper& clipper);

// Also makes the system of the key at the head, and destroys that of the key before.
void SequenceTrack_DrawParticles(const TrackContext& context, CSequenceBaseTrack& track,
                                 const TrackEvalNode& node);

}  // namespace skl
