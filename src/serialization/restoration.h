#pragma once
#include <functional>

#include "serialization/edits.h"

class AssetDatabase;

// One load of a town. What is read sleeps here until all that belongs together is there; then it is brought up to date,
// and wakes up. Content may have been edited since the town was saved, so that three have a say in each thing:
//
//     content then      a record of what it said is saved with the town
//     the child         has played since
//     content now       as this program has it
//
// What is still as content had it then becomes as content has it now; what the child has changed stays. So a lamp that
// content has moved and a child has lit stands at its new place, and is lit. Edits decides that.
class Restoration {
  public:
    // Without originals nothing is completed: for tools and tests. record: of content then; "" brings no edits.
    // isOfCopies: only what comes from the rooms' copies is as old as that record.
    explicit Restoration(AssetDatabase& assets, Originals* originals = nullptr,
                         const std::vector<GameObject*>& savedParts = {}, std::string_view record = "",
                         bool isOfCopies = false);

    AssetDatabase& assets;
    std::vector<GameObject*> asleep;                    // parents before what is below them
    std::function<bool(const GameObject&)> isSomebody;  // who mustn't be there twice

    // A saved component has lacked a value, or had a damaged one: it comes from the room as it is shipped, or else from
    // the template.
    void Lacks(Component* component, size_t offset);
    void Replace(GameObject* shippedRoom);  // by what was read: it is gone then
    void ComesFromCopy() {
        if (editsOfCopies) edits = std::move(editsOfCopies);
    }
    void WakeUp();

    bool IsTakenOut(const GameObject& object) const { return edits && edits->IsTakenOut(object); }  // of the content
    // Content has put somebody elsewhere, where he would have stood as new.
    bool IsRecognised(const GameObject& somebody) const { return recognised.contains(somebody.GetInstanceID()); }

  private:
    class Batch;
    struct Value {
        Ref<Component> component;
        const Field* field;
        Originals::Parts targets;  // of its references, which wait until all that they may lead to is there
    };
    bool Complete(const Value& lacking, GameObject* from, Origin GameObject::*which);

    Originals* originals;
    std::unique_ptr<Edits> edits;  // null while content says what it said then
    std::unique_ptr<Edits> editsOfCopies;
    std::vector<Value> lacking, completed;
    std::unordered_set<int32_t> recognised;  // by their instance numbers
};
