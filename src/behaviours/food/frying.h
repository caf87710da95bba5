#pragma once

class GameObject;

// Begins or ends the frying of what is in a pan, on a ring or in an oven: an egg, or dough. It goes on where it ended.
void Fry(const GameObject* what, bool on);
