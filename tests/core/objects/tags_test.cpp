/*
 * Gathers the listed tags as category, backslash and type, then loads the town and looks up the
 * tags that its sockets, hover regions and draggable things carry, inactive ones included.
 */
#include <gtest/gtest.h>

#include <set>

#include "core/objects/draggable.h"
#include "core/objects/hovering.h"
#include "core/objects/socket.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

// A misspelt tag fits nothing and nobody would be told, so those of the sample town are compared with the list.
TEST(Tags, TheTownUsesOnlyThoseThatAreListed) {
    auto definitions = Assets::Load<KTTagsDefinitions>("Tags");
    for (int i = 0; i < 2; ++i) definitions->UpdateDefault();  // the second time adds nothing
    std::set<std::string> listed;
    size_t count = 0;
    // The set drops doubles and count doesn't, so a tag listed twice, or added again by the second
    // UpdateDefault, would make count the greater.
    for (auto& category : definitions->categories)
        for (auto& type : category.socketTypes) listed.insert(category.name + "\\" + type.name), ++count;
    EXPECT_EQ(listed.size(), count);
    EXPECT_TRUE(listed.count("Default\\CharGloveLeft") && listed.count("DefaultHover\\CharMouth"));

    Scene::Load("Town");
    Frame::Advance();
    // The loops below also pass when they find nothing, so this makes sure that there is a town to
    // check.
    ASSERT_GT(GameObject::FindAll<KTDraggableObject>(Inactive::Include).size(), 20u);
    auto check = [&](const SensitiveType& type, Component* user) {
        EXPECT_TRUE(listed.count(type.name)) << type.name << " of " << user->Describe();
    };
    for (auto* socket : GameObject::FindAll<KTSocket>(Inactive::Include)) check(socket->socketTag, socket);
    for (auto* region : GameObject::FindAll<KTHovering>(Inactive::Include)) check(region->hoverTag, region);
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) {
        for (auto& tag : thing->socketTags) check(tag.socketTag, thing);
        for (auto& tag : thing->hoverTags) check(tag.hoverTag, thing);
    }
}
