#pragma once

#include "renderer/companions/brush.h"
#include "world/companions/fox.h"

// Paints the fox and says where its head has come to lie; unit px.
FoxHeadFrame draw_fox(const UnitBrush& brush, const Fox& fox, float ground_y);
