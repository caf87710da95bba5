/*
 * Holds the list that static objects join in their constructors; it is made on first use, because
 * the order in which static objects of different files are made isn't fixed.
 */
#include "core/basics/surroundings.h"

List<const ISurroundings*>& ISurroundings::All() {
    static List<const ISurroundings*> all;
    return all;
}
