#include "services/ElementLabels.h"

#include "products/ProductSession.h"
#include "services/ViewSettings.h"

std::string GetElementLabel(const TServices& services, int32_t number) {
    const bool bySymbol = ReadViewSettings(services.settings).elementRepresentation != EElementRepresentation::Name;
    return services.products.Database().GetElementLabel(number, bySymbol);
}
