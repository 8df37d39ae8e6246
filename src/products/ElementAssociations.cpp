#include "products/ElementAssociations.h"

bool AssocAddsToMaster(const TAssocSettings& settings, int32_t number) {
    return settings.Involve && settings.AddToMaster && !ElementListContains(settings.AddToMasterExceptions, number);
}

double AssociationFactor(std::span<const TElementAssociation> associations, int32_t master) {
    double factor = 1;
    for (const TElementAssociation& association : associations)
        if (association.Master == master)
            factor += association.Factor;
    return factor;
}
