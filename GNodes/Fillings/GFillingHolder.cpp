/*
 * Creates and destroys the owning holder here, where GFilling is a complete type.
 */
#include "GNodes/Fillings/GFillingHolder.h"
#include "GNodes/Fillings/GFilling.h"

GFillingHolderOwner::GFillingHolderOwner(GFilling* filling) : m_filling(filling) {}
GFillingHolderOwner::~GFillingHolderOwner() = default;
