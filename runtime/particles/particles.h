// Starts, restarts and stops the particle module.
#pragma once

namespace skl {

void Particles_CreateShapeTextures();
// Once the data file's named images are read: one with "pt_shape_disk" in its name replaces the disk, and so
// on.
void Particles_BindShapeImages();

// For a restart: no systems, and no types but those of the assets, as the data file has them.
void Particles_FreeAll();
void Particles_Shutdown();

}  // namespace skl
