#pragma once

#include "products/ReferenceDatabase.h"
#include "products/SettingRecords.h"

#include <span>

// Elements that are not measured but follow from others, their masters, by the compounds of the reference database.

// Whether the associated elements count to this master's own content.
bool AssocAddsToMaster(const TAssocSettings& settings, int32_t number);
// What the content of a master is multiplied by to have its associated elements with it.
double AssociationFactor(std::span<const TElementAssociation> associations, int32_t master);
