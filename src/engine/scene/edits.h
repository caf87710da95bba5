#pragma once
#include <string>
#include <vector>

class Component;
class GameObject;
class Type;
struct Field;

// What was edited in the content since a town was saved comes into it, unless a player had changed just that: new
// things and furniture, other places, pictures and settings; what was taken out of the content goes. What a player
// moved, took along or threw away stays so.
struct Edits {
    static std::string Version();  // changes with any file of the content, and with the program
    // What content says of the saved parts, to be saved with them; "" when it still says what it did at the last save.
    static const std::string& Record();
    // Looks for edits since that record was saved; "" finds none. Call it after Shipped::Remember, before anything else
    // wakes up.
    static void Find(const std::string& record);
    // Changes all that is restored at once, before Shipped::GiveBack.
    static void Bring(std::vector<GameObject*>& restored);
    // A record that play changes, too, as a machine does: keep brings into an edited one what play has changed.
    static void Merge(const Type& record, void (*keep)(void* edited, void* played));
    // Content alone decides: where such a reference leads, or how what stands in its place is sorted.
    static void Replace(const Type& recordOrComponent);
    // Whether the content had it when the town was saved, and has it no more.
    static bool HasTakenOut(const GameObject& object);
    static bool IsAtHome(const GameObject& object);  // below the same object as in the content
    static bool IsHomeOf(const GameObject& object, const GameObject& parent);  // below that one
    static void End();  // all of the town is restored: what is read from now on was saved by this build

    // A saved component lacked a value, or had a damaged one. It comes from the room as it is shipped, or else from the
    // template.
    static void Lacks(Component* component, size_t offset);
    static void Complete(GameObject* shippedRoom);
};
