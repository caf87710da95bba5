#pragma once

class GameObject;

// Starts or stops the frying of the eggs or the dough in a pan or on a stove. Dough continues where it was stopped.
void Fry(const GameObject* what, bool on);

// Makes all food in an oven done, also eggs. Called at the end of the baking time.
void Bake(const GameObject* what, bool withSteam = false);
