/*
 * Exchanges the pictures, colours and worn things of one person directly on their renderers, face
 * and sockets. The setters for hair and face get their pictures from Chosen, which picks the set
 * by name among those that fit the person's gender and age, so these two must be right beforehand.
 * An empty set leaves the part as it is. Clothes are copied from templates into sockets, after
 * what was worn there is destroyed.
 */
#include "behaviours/characters/builder/makeover.h"

#include "behaviours/characters/builder/builder_options.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/toolkit/lists.h"

static List<Ref<Sprite>> Chosen(const KTECharacterController& person, const List<BuilderOptions::SpriteToChar>& sets,
                                const std::string& name) {
    BuilderOptions::CharCompatibility kind{person.gender, person.bodyType};
    List<std::string> names;
    for (auto* set : BuilderOptions::GetSpritesFor(kind, sets)) names.push_back(set->name);
    // An empty name is no mistake and isn't logged. An unknown one is logged, but the lookup still
    // runs and its result is used.
    if (!name.empty() && !IsListed(names, name))
        LogError(person.GetName() + " can't have " + name + DidYouMean(name, names));
    return BuilderOptions::Chosen(kind, sets, name);
}

static constexpr auto Part = BuilderOptions::Part;

static void ShowPart(const Ref<SpriteRenderer>& renderer, const Ref<Sprite>& picture) {
    if (renderer) renderer->SetSprite(picture);
}

// Without a set to choose from, people keep what they have.
static void ShowFirst(const Ref<SpriteRenderer>& renderer, const List<Ref<Sprite>>& set) {
    if (!set.empty()) ShowPart(renderer, set[0]);
}

void Makeover::Paint(std::initializer_list<Ref<SpriteRenderer>> parts, Color color) {
    for (auto& part : parts)
        if (part) part->SetColor(color);
}

void Makeover::SetHair(const std::string& name) const {
    auto& look = person.visualData;
    auto set = Chosen(person, BuilderOptions::Instance()->hairSprites, name);
    if (set.empty() || !look.hairRenderer) return;
    // Kept in the look as well as shown, because MadePerson::Of recognises the hair by this field.
    look.hairSprite = set[0];
    look.hairRenderer->SetSprite(look.hairSprite);
    ShowPart(look.hairRenderer2, Part(set, 1));
    // Ribbons hang on the old hair and would otherwise stay on the new one.
    for (auto* ribbon : look.hairRenderer->transform->Children()) DestroyNow(ribbon->gameObject);
}

void Makeover::SetHead(const std::string& name) const {
    ShowFirst(person.visualData.headRenderer, Chosen(person, BuilderOptions::Instance()->headSprites, name));
}

void Makeover::SetEyes(const std::string& name) const {
    auto& options = *BuilderOptions::Instance();
    ShowFirst(person.visualData.eyesOpenRenderer, Chosen(person, options.eyesSprites, name));
    if (options.closedEye) ShowPart(person.visualData.eyesCloseRenderer, options.closedEye);
}

void Makeover::SetEyebrows(const std::string& name) const {
    auto face = person.Face(Inactive::Include);
    auto set = Chosen(person, BuilderOptions::Instance()->eyebrowsSprites, name);
    if (set.empty()) return;
    // A set of eyebrows is ordered angry, normal, sad. The face shows the normal one at first,
    // whatever mood it was in.
    face->angryEyebrow = set[0];
    face->normalEyebrow = Part(set, 1);
    face->sadEyebrow = Part(set, 2);
    ShowPart(face->eyebrowsRenderer, face->normalEyebrow);
}

void Makeover::SetNose(const std::string& name) const {
    ShowFirst(person.Face(Inactive::Include)->noseRenderer,
              Chosen(person, BuilderOptions::Instance()->noseSprites, name));
}

void Makeover::SetMouth(const std::string& name) const {
    auto face = person.Face(Inactive::Include);
    auto set = Chosen(person, BuilderOptions::Instance()->mouthSprites, name);
    if (set.empty()) return;
    // The mood on show is recognised by its picture, so this has to happen before the loop
    // replaces the pictures.
    auto shown = std::ranges::find_if(
        face->datas, [&](auto& mood) { return face->interior && mood.interior == face->interior->GetSprite(); });
    bool isMood = shown != face->datas.end();
    int shownMood = int(shown - face->datas.begin());
    // Pictures come in pairs of interior and exterior: six make three moods, and five also make
    // three, since (5 + 1) / 2 rounds to 3. Mood 1 takes pictures 2 and 3.
    face->datas.resize((set.size() + 1) / 2);
    for (size_t mood = 0; mood < face->datas.size(); ++mood) {
        face->datas[mood].interior = Part(set, 2 * mood);
        face->datas[mood].exterior = Part(set, 2 * mood + 1);
    }
    if (isMood) face->UpdateFace(shownMood);
}

// Whoever wants eyebrows in another colour must paint them after this call.
void Makeover::SetHairColor(Color color) const {
    auto& look = person.visualData;
    Paint({look.hairRenderer, look.hairRenderer2, person.Face(Inactive::Include)->eyebrowsRenderer}, color);
}

void Makeover::SetSkinColor(Color color) const {
    // Head and body are painted together because a record keeps one skin colour, read from the
    // body alone.
    Paint({person.visualData.headRenderer, person.visualData.bodyRenderer}, color);
}

void Makeover::PutOn(const Ref<KTSocket>& socket, const GameObject* thing) const {
    if (!socket) return;
    // Only things that can be dragged are taken off; other children of the socket stay.
    for (auto* worn : socket->transform->Children())
        if (worn->Get<KTDraggableObject>()) DestroyNow(worn->gameObject);
    // The copy takes the template's exact name, because records store clothes by name and look
    // them up that way.
    if (thing) Instantiate(thing, socket->transform)->name = thing->name;
}

void Makeover::PutOn(const GameObject* thing) const {
    auto worn = thing->Get<KTDraggableObject>();
    auto& body = person.socketData;
    // The order decides when a thing fits several places: something that suits both hat and wig
    // goes to the hat socket. Missing sockets are skipped.
    for (auto& socket : {body.outfit, body.shoes, body.hat, body.wig, body.glasses, body.mask, body.neck, body.accesory,
                         body.gloveLeft, body.gloveRight}) {
        if (worn && socket && worn->ContainsTagType(socket->socketTag.name)) {
            PutOn(socket, thing);
            return;
        }
    }
    LogError(person.GetName() + " can't wear " + thing->name);
}
