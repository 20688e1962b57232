#pragma once

#include "world/tick/tick.h"

// The visitors' part of a character step. Each does nothing while its visitor is away.

// Fox and penguins run from the snowplow.
void flee_from_snowplow(World& world);
void step_penguins(World& world, const StepContext& step);
void step_snowplow(World& world, const StepContext& step);
void step_train(World& world, const StepContext& step);

// The frost yeti, and what he does to the fox and the penguins to him.
void step_yeti(World& world, const StepContext& step);
