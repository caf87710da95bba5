#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

namespace {

// The base of vending machines: a product falls into the tray, one at a time, and lies there until somebody takes it.
class VendingMachine : public KTBehaviour {
    COMPONENT(VendingMachine, KTBehaviour)

  protected:
    VendingMachine() = default;
    void Drop(Ref<Transform> product, const KTSocket* tray, float seconds) {
        falling = std::move(product);
        dropping.Begin(this, seconds, &Self::HandleDown);
        Tween::MoveTo(falling, OnlyY(tray->WorldPosition().y), seconds).Ease(Ease::InQuad);
    }

    virtual void HandleDropped(Ref<Transform> product) = 0;

    TimedWork dropping;  // the subclass sets its lock

  private:
    void HandleDown() {
        if (!falling) return;
        Tween::Stop(falling);
        HandleDropped(std::exchange(falling, nullptr));
    }

    Ref<Transform> falling;
};
DESCRIBE(VendingMachine);

// A vending machine with a button for each product. A ring around the button shows how far the product is. A new
// product takes its place behind the glass.
class KTCFireStationVendingmachine : public VendingMachine {
    COMPONENT(KTCFireStationVendingmachine, VendingMachine)
    struct VendingObject {
        RECORD(VendingObject)
        int id = 0, col = 0;  // not used; saved rooms contain them
        Ref<KTClickableObject> click;
        Ref<KTConstantSpawner> spawner;  // the product waits at its first target
        RGameObject ring;
    };
    struct VendingPos {  // not used; saved rooms contain it
        RECORD(VendingPos)
        List<Vector2> startPos;
    };
    float speed = 0;         // products a second; 0.5, unless set
    Ref<Material> material;  // of the rings
    List<VendingObject> buttons;
    Ref<KTSocket> socket;  // the tray
    Ref<AudioClip> sound;

    void Start() override {
        if (speed <= 0) speed = 0.5f;
        for (auto& button : buttons) {
            if (auto ring = RingOf(button))
                ring->SetSharedMaterial(material);
            else if (button.ring.Target())
                for (auto* message : {"Addmat: no sprite", "Setmat: no sprite"}) LogInfo(message, this);
            ShowProgress(button, 0);
            if (button.click) Listen(button.click->OnPointerDown, &Self::HandleClick);
            if (button.spawner) Listen(button.spawner->OnDraggableSpawned, &Self::LockShelves);
        }
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::HandleRemove);
    }

    void WhenLoaded() override {
        LockShelves();
        if (!socket) return;
        for (auto& product : socket->DraggablesList()) product->SetScale({kInTray, kInTray});
    }

  protected:
    void HandleDropped(Ref<Transform> product) override {
        for (auto& button : buttons) ShowProgress(button, 0);
        auto thing = product->Get<KTDraggableObject>();
        if (!socket->CanRecieve(thing)) MakeRoom();
        socket->Receive(thing);
    }

  private:
    static constexpr float kInTray = 0.5f;  // the scale of a product in the tray

    // Throws the products out of a full tray, to both sides of the machine, because a heap would hide the tray.
    void MakeRoom() {
        auto products = socket->DraggablesList();
        socket->DiscardAll();
        for (auto& product : products) {
            constexpr float kBeside[] = {0.9f, -0.9f, 1.5f, -1.5f, 2.1f, -2.1f};
            if (!product) continue;
            product->SetWorldPositionX(product->WorldPosition().x + kBeside[productsThrownOut % std::size(kBeside)]);
            ++productsThrownOut;
        }
    }

    // Locks the products behind the glass, so that a finger there touches the button instead.
    void LockShelves() {
        shelves.Open();
        for (auto& button : buttons)
            if (auto* shelf = ShelfOf(button)) shelves.CloseAll(shelf);
    }

    void HandleClick(Object* sender) {
        auto pressed = std::ranges::find_if(buttons, [&](auto& button) { return button.click == sender; });
        if (dropping || pressed == buttons.end() || !socket) return;
        auto* shelf = ShelfOf(*pressed);
        auto product = shelf ? shelf->Within<KTDraggableObject>() : nullptr;
        if (!product) return;
        product->transform->SetParent(transform);
        LockShelves();
        Drop(product->transform, socket, 1 / speed);
        dropping.lock.CloseAll(product);
        pressed->spawner->GenerateNewItem();
        PlaySoundHere(sound);
        Tween::Value(this, 0, 1, 1 / speed, [this, index = pressed - buttons.begin()](float part) {
            if (dropping) ShowProgress(buttons[index], part);
        }).Ease(Ease::Linear);
    }

    void HandleReceived(KTDraggableObject* product) { product->SetScale({kInTray, kInTray}); }
    void HandleRemove(KTDraggableObject* product) { product->SetScale({1, 1}); }

    static Transform* ShelfOf(const VendingObject& button) {  // where its product waits, or null
        return button.spawner ? button.spawner->spawnTargets.at(0).get() : nullptr;
    }

    static Ref<SpriteRenderer> RingOf(const VendingObject& button) {
        return GetFrom<SpriteRenderer>(button.ring.Target());
    }

    static void ShowProgress(const VendingObject& button, float part) {
        if (auto ring = RingOf(button)) ring->OwnMaterial()->Set("_Cutoff", part);
    }

    TouchLock shelves;
    size_t productsThrownOut = 0;  // by the full tray
};
DESCRIBE(KTCFireStationVendingmachine::VendingObject, id, col, click, spawner, ring);
DESCRIBE(KTCFireStationVendingmachine::VendingPos, startPos);
DESCRIBE_WITH_UNUSED(KTCFireStationVendingmachine, speed, material, buttons, UNUSED_FIELD(List<RComponent>, RObj),
                     UNUSED_FIELD(List<VendingPos>, startPos), socket, sound, UNUSED_FIELD(float, delay))
    .Ignores({"obj"});

WITHOUT_EFFECT(KTCVendingObject);  // a shelf, which the machine doesn't need

// A vending machine: two buttons choose a row of products, and a third one drops one of them. Behind the glass, a row
// shows its products as long as its spawner has some.
class KTCHospitalVendingMachine : public VendingMachine {
    COMPONENT(KTCHospitalVendingMachine, VendingMachine)
    List<RGameObject> items;          // the products behind the glass, row after row; as many in each as rows
    List<Ref<KTClickSpawner>> spawn;  // one for each row; it puts products into the tray
    Ref<KTClickableObject> upButton, downButton, checkButton;
    RGameObject display;      // has a picture for each row
    Ref<KTSocket> dropPoint;  // the tray
    int spawnId = 0;          // the chosen row
    Ref<Transform> door;      // is seen while the tray is empty

    void Start() override {
        if (upButton) Listen(upButton->OnPointerUp, &Self::HandleClickUp);
        if (downButton) Listen(downButton->OnPointerUp, &Self::HandleClickDown);
        if (checkButton) Listen(checkButton->OnPointerUp, &Self::HandleClick);
        for (auto& button : {upButton, downButton, checkButton}) MakeTouchable(button);
        for (auto& product : items)
            if (product.IsAssigned()) product.Target()->transform->SetLocalPosition({});
        for (auto& row : spawn)
            if (row) Listen(row->OnDraggableAdded, &Self::ShowStock);
        if (!dropPoint) return;
        Listen(dropPoint->OnReceivedObject, &Self::ShowTray);
        Listen(dropPoint->OnRemovedObject, &Self::ShowTray);
    }

    void WhenLoaded() override {
        ShowTray();
        ShowStock();
        SetDisplay();
    }

  protected:
    void HandleDropped(Ref<Transform> product) override {
        product->SetLocalPosition({});
        Row().GenerateNewItem();
        ShowTray();  // the product may still glide there
        ShowStock();
    }

  private:
    KTClickSpawner& Row() const { return *spawn.at(spawnId); }
    void HandleClickUp() { ChangeDisplay(spawnId + 1); }
    void HandleClickDown() { ChangeDisplay(spawnId - 1); }
    void ChangeDisplay(int row) {  // after the last one comes the first
        int rows = int(spawn.size());
        if (rows == 0 || dropping) return;
        spawnId = Wrap(row, rows);
        SetDisplay();
    }

    void SetDisplay() {
        if (display.IsAssigned()) ShowOnlyChild(display.Target()->transform, spawnId);
    }

    void HandleClick() {
        if (spawn.empty() || !spawn.at(spawnId) || !dropPoint || dropping) return;
        int left = std::min(Row().AvailItemsCount(), int(spawn.size()));
        auto* product = left > 0 ? ProductAt(spawnId, left - 1) : nullptr;
        if (!product) return;
        float height = product->transform->Position().y - dropPoint->WorldPosition().y;
        Drop(product->transform, dropPoint, 1 / (2 * std::max(0.25f, 4 - height)));
        for (auto& button : {upButton, downButton, checkButton}) dropping.lock.CloseAll(button);
    }

    GameObject* ProductAt(int row, int number) const {
        size_t slot = size_t(row) * spawn.size() + size_t(number);
        return slot < items.size() ? items[slot].Target() : nullptr;
    }

    void ShowStock() {
        for (int row = 0; row < int(spawn.size()); ++row) {
            if (!spawn[row]) continue;
            for (int number = 0; number < int(spawn.size()); ++number) {
                if (auto* product = ProductAt(row, number)) product->SetActive(number < spawn[row]->AvailItemsCount());
            }
        }
    }

    void ShowTray() {
        bool isEmpty = !dropPoint || dropPoint->Count() == 0;
        SetShown(door, isEmpty);
        full.Open();
        if (!isEmpty) full.CloseAll(checkButton);
    }

    TouchLock full;
};
DESCRIBE_WITH_UNUSED(KTCHospitalVendingMachine, items, spawn, upButton, downButton, checkButton, display, dropPoint,
                     UNUSED_FIELD(int, spawnSize), UNUSED_FIELD(int, rowSize), spawnId, door);

}  // namespace
