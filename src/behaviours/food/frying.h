#pragma once

class GameObject;

// Begins or ends the frying of what is in a pan or on a ring: an egg, or dough. It goes on where it ended.
void Fry(const GameObject* what, bool on);

// Cooks all food in an oven whose time is up. Eggs are fried then.
void Bake(const GameObject* what, bool withSteam = false);
