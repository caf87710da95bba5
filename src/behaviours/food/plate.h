#pragma once
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/names.h"

// On the socket of a dish, which holds food or soup. A dish that is held over a bin for a while is emptied into it.
class KTEPlate : public KTBehaviour {
    COMPONENT(KTEPlate, KTBehaviour)

    List<CulteryType> canTakeWith, canPutWith;
    int soupPortions = 5;  // spoonfuls
    Vector3 _soupScale{0.8f, 0.7f, 1};
    int _consumedPortions = 0;  // of the soup that is in it

    Ref<KTSocket> PlateSocket() const { return Get<KTSocket>(); }
    bool HasSoup() const { return bool(soupInstance); }
    Ref<GameObject> SoupInstance() const { return soupInstance; }
    bool CheckType(CulteryType type, bool take) const;  // true if such cutlery can take food away, or put food here
    void PourSoup(const Ref<GameObject>& soup);         // a copy of what the ladle holds
    void scaleSoup();                                   // takes a spoonful away
    void RemoveSoup();

    void Start() override;

  private:
    bool IgnoreDraggable(KTDraggableObject* thing);
    void HandleRecieve(KTDraggableObject* thing);
    void HandleHold(KTSocket* socket);
    Routine YThrowFood(Ref<KTSocket> bin);

    Ref<GameObject> soupInstance;
    Ref<KTDraggableObject> dish;
    RoutineHandle throwing;
};

// Plates are known by their names. Bowls and cups aren't plates.
inline bool IsPlate(const Object* dish) { return NameContainsAny(dish, {"plate", "dish"}); }
