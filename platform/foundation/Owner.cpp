/*
 * Holds the message of the exception that a refused Owner assignment throws.
 */
#include "platform/foundation/Owner.h"

char const* DualOwnership::what() const noexcept { return "The owner already holds this object."; }
