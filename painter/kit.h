#pragma once
// Everything that a recipe needs.
#include "houses.h"
#include "indoors.h"
#include "land.h"
#include "moods.h"
#include "plants.h"
#include "rocks.h"
#include "sky_lights.h"
#include "things.h"
#include "woods.h"
