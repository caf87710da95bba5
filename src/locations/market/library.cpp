#include "behaviours/characters/character.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/pool.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

namespace {

// A book of the library's sign. It slips down in two steps, and comes up the same way.
class KTCStreetLibrarySignBook : public KTBehaviour {
    COMPONENT(KTCStreetLibrarySignBook, KTBehaviour)
    Vector2 newPositions;  // heights in the world: x after one step, y after both
    float speed = 3;       // units a second

    void Start() override { startPos = WorldPosition().y; }
    void BeforeSave() override { SetWorldPositionY(startPos); }  // where the next start expects it
    void MoveDown() { MoveTo(newPositions.y); }
    void MoveUp() { MoveTo(startPos); }

  private:
    void MoveTo(float height) {
        auto step = [this](float y) { return Tween::MoveTo(this, OnlyY(y)).Speed(speed).Ease(Ease::Linear); };
        step(newPositions.x).Then(this, [step, height] { step(height); });
    }

    float startPos = 0;
};
DESCRIBE(KTCStreetLibrarySignBook, newPositions, speed).NotSaved();

// A tap lets the books of the sign fall, one after the other, and climb up again.
class KTCStreetLibrarySign : public KTInteractive {
    COMPONENT(KTCStreetLibrarySign, KTInteractive)
    List<Ref<KTCStreetLibrarySignBook>> books;
    float waitBetweenBooks = 0.15f;

    void Start() override { std::erase(books, nullptr); }
    void OnPointerDown(Vector2) override {
        if (!moving) moving = StartRoutine(MoveBooks());
    }

  private:
    Routine MoveBooks() {
        for (auto& book : books) {
            book->MoveDown();
            co_await Seconds(waitBetweenBooks);
        }
        co_await Seconds(0.5f);
        for (size_t i = books.size(); i > 0; --i) {
            books[i - 1]->MoveUp();
            co_await Seconds(waitBetweenBooks);
        }
    }

    RoutineHandle moving;
};
DESCRIBE(KTCStreetLibrarySign, books, waitBetweenBooks).NotSaved();

// A bookshelf. The book that is nearest to the finger moves up for a moment. Several books can be up at once.
class KTCStreetBookLift : public KTInteractive {
    COMPONENT(KTCStreetBookLift, KTInteractive)
    float height = 0.4f;
    float time = 0.2f, waitTime = 0.4f;  // seconds: for each way, and for the pause between them
    Ref<AudioClip> sound;
    List<Ref<Transform>> books;

    void Start() override {
        std::erase(books, nullptr);
        for (auto& book : books) initPoses.push_back(book->LocalPosition().y);
    }

    void OnPointerDown(Vector2 position) override { LiftBook(position); }
    void OnPointerDrag(Vector2 position) override { LiftBook(position); }

  private:
    void LiftBook(Vector2 finger) {
        auto distance = [&](auto& book) { return Distance(finger, Vector2(book->Position())); };
        auto nearest = std::ranges::min_element(books, [&](auto& a, auto& b) { return distance(a) < distance(b); });
        if (nearest == books.end()) return;
        float home = initPoses[nearest - books.begin()];
        auto book = *nearest;
        if (book->LocalPosition().y > home + 0.01f) return;  // the book is up already
        PlaySoundHere(sound);
        Tween::MoveTo(book, OnlyY(home + height), time).Local().Ease(Ease::InOutSine).Then(this, [this, book, home] {
            Tween::MoveTo(book, OnlyY(home), time).Local().Delay(waitTime).Ease(Ease::InOutSine);
        });
    }

    List<float> initPoses;
};
DESCRIBE(KTCStreetBookLift, height, time, waitTime, sound, books).NotSaved();

// A reading seat. When the reader holds a magic book, the poster for this book appears on the wall.
class KTCStreetBookChangePoster : public KTResponse {
    COMPONENT(KTCStreetBookChangePoster, KTResponse)
    RGameObject elphantPoster, witchPoster;  // for the magic books 1 and 2

    void WhenLoaded() override { ListenToReader(); }
    void OnReceivedObject(KTDraggableObject*) override { ListenToReader(); }
    void OnRemovedObject(KTDraggableObject*) override {
        for (auto& hand : hands)
            if (hand) Unlisten(hand->OnReceivedObject, &Self::CheckBook);
        hands.clear();
        ChangePoster(0);
    }

  private:
    void ListenToReader() {
        auto reader = Socket()->Within<KTECharacterController>();
        if (!reader || !hands.empty()) return;
        hands = {reader->socketData.leftHand, reader->socketData.rightHand, reader->socketData.accesory};
        for (auto& hand : hands) {
            if (!hand) continue;
            Listen(hand->OnReceivedObject, &Self::CheckBook);
            if (auto held = hand->FirstChild()) CheckBook(held);
        }
    }

    void CheckBook(KTDraggableObject* item) {
        auto book = item->Get<KTEDataHolder>();
        if (book && IsMagicBook(item)) ChangePoster(book->ints);
    }

    static bool IsMagicBook(const Object* item) { return NameContains(item, "magicbook", Letters::AnyCase); }

    void ChangePoster(int book) {
        if (book < 0 || book > 2) return;
        SetShown(elphantPoster, book == 1);
        SetShown(witchPoster, book == 2);
    }

    List<Ref<KTSocket>> hands;
};
DESCRIBE(KTCStreetBookChangePoster, elphantPoster, witchPoster);

// A newspaper rack. Newspapers hang over its rods, and other things stand in it as in any socket.
class KTCStreetNewspaperHolder : public KTResponse {
    COMPONENT(KTCStreetNewspaperHolder, KTResponse)
    List<Ref<Transform>> positions;  // the rods

    void OnReceivedObject(KTDraggableObject* paper) override {
        if (!IsNewspaper(paper)) return;
        for (auto& rod : positions) {
            if (!rod || !IsFree(rod->Position(), paper)) continue;
            paper->SetWorldPosition(rod->Position());
            return;
        }
    }

  private:
    static bool IsNewspaper(const Object* thing) { return NameContains(thing, "news", Letters::AnyCase); }
    bool IsFree(Vector2 position, const KTDraggableObject* newPaper) {
        return std::ranges::none_of(Socket()->DraggablesList(), [&](auto& paper) {
            return paper && paper != newPaper && Distance(position, paper->WorldPosition()) < 0.1f;
        });
    }
};
DESCRIBE(KTCStreetNewspaperHolder, positions);

// A slot for all cards of the library. A card shows its other picture while it is in the slot.
class KTCStreetCardHolder : public KTResponse {
    COMPONENT(KTCStreetCardHolder, KTResponse)
    bool Refuses(KTDraggableObject* card) override { return !NameContains(card, "library", Letters::AnyCase); }
    void OnReceivedObject(KTDraggableObject* card) override { ShowLook(card, InSlot); }
    void OnRemovedObject(KTDraggableObject* card) override { ShowLook(card, Outside); }

  private:
    enum Look { Outside, InSlot };  // numbers of a card's pictures
    static void ShowLook(KTDraggableObject* card, Look look) { ShowOnlyChild(card->Sprites()->transform, look); }
};
DESCRIBE(KTCStreetCardHolder);

// A card reader. Its effect plays for anything that is held to it. It blinks green for a library card, and red for
// anything else.
class KTCStreetCardReader : public KTResponse {
    COMPONENT(KTCStreetCardReader, KTResponse)
    Ref<SpriteRenderer> greenLight, redLight;
    Ref<AudioClip> greenSound, redSound;

    void Start() override {
        Beam().Play();
        ShutLights();  // one may have been saved while a card was read
    }

    void OnDraggableEnterOverMe(KTDraggableObject* card, Vector2) override {
        bool green = NameContains(card, "library card", Letters::AnyCase);
        PlaySoundHere(green ? greenSound : redSound);
        Beam().Play();
        if (auto& light = green ? greenLight : redLight) SetPictureShown(light->gameObject, true);
        After(1, &Self::ShutLights);
    }

  private:
    Effect Beam() const { return Within<KTEInstantiateParticleSystem>(); }
    void ShutLights() {
        for (auto& light : {greenLight, redLight})
            if (light) light->SetEnabled(false);
    }
};
DESCRIBE(KTCStreetCardReader, greenLight, redLight, greenSound, redSound).NotSaved().Ignores({"inst"});  // it's below

// A picture that shows its next state at every tap, with a random sound.
class KTCStreetSpriteSequencer : public TapCycle {
    COMPONENT(KTCStreetSpriteSequencer, TapCycle)
    Ref<SpriteRenderer> spriteRenderer;
    List<Ref<Sprite>> states;
    List<Ref<AudioClip>> sounds;

    void OnPointerDown(Vector2 position) override {
        Super::OnPointerDown(position);
        PlaySoundHere(RandomOf(sounds));
    }

  private:
    int& Current() override { return stateIndex; }
    int Count() const override { return int(states.size()); }
    void Show(int number) override {
        if (spriteRenderer) spriteRenderer->SetSprite(states[number]);
    }
    int stateIndex = 0;
};
DESCRIBE(KTCStreetSpriteSequencer, spriteRenderer, states, sounds).NotSaved();

// Puts a thing into a socket when the town is new. If the stock of its spawner runs out, the thing also comes back some
// time after it was thrown away.
class KTCStreetSpawnTheFirstTime : public KTBehaviour {
    COMPONENT(KTCStreetSpawnTheFirstTime, KTBehaviour)
    Ref<KTClickSpawner> spawner;
    Ref<KTSocket> target;
    bool firstStartUp = true;  // false: the town isn't new any more

    void WhenLoaded() override {
        if (!spawner || !target) return;
        if (spawner->runsOut) Listen(spawner->OnDraggableAdded, &Self::HandleThingAdded);
        bool isNew = std::exchange(firstStartUp, false);
        if (isNew || spawner->runsOut) Spawn();
    }

  private:
    void HandleThingAdded() { After(KTPoolManager::kGrowBackTime, &Self::Spawn); }
    void Spawn() {
        if (!spawner->GenerateNewItem()) return;
        auto thing = spawner->SpawnedDraggable();
        thing->LeaveSocket();  // where the spawner puts its things
        target->Receive(thing);
    }
};
DESCRIBE(KTCStreetSpawnTheFirstTime, spawner, target, firstStartUp);

}  // namespace
