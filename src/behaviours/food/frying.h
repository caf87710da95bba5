#pragma once

class GameObject;

// Fries the eggs and the dough in a pan, or in all that stands on a stove. Dough goes on where it was stopped.
void StartFrying(const GameObject* pan);
void StopFrying(const GameObject* pan);

// Makes all food in an oven done, also eggs. Called at the end of the baking time.
void Bake(const GameObject* oven, bool withSteam = false);
