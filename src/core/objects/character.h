#pragma once

// Marks the component that makes a draggable a character: those stay where they are let go in the menu strip.
struct ICharacter {
    virtual ~ICharacter() = default;
};
