#pragma once

struct World;

// Writes what the user has built, unless an older scene still waits to be restored.
void save_scene(World& world);
