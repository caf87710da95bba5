#pragma once

// An animation on the object of the hearts bar. It plays while there are enough hearts for a gift.
struct IGlow {
    virtual ~IGlow() = default;
    virtual void SetGlowing(bool on) = 0;
};
