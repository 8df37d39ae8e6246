#pragma once

#include "handheld/ModeImport.h"
#include "services/Services.h"

// Makes the products for the modes of a handheld analyser. The new product is the active one; when it is discarded, the
// former one is again. No signal of CChanges is emitted.
class CHandheldProducts : public CImportedProducts {
  public:
    explicit CHandheldProducts(const TServices& services) : m_services(services) {}

    TResult<TNewProduct> Create(const std::string& name) override;
    void Discard(CProduct& product) override;
    TStatus Stored(CProduct& product) override;

  private:
    TServices m_services;
    std::string m_formerProduct;
};
