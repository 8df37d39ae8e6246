#pragma once

#include "products/Product.h"

#include <filesystem>
#include <list>
#include <string>
#include <string_view>
#include <vector>

// The loaded products and the active one, whose settings, methods and reference database every measurement uses. A
// product keeps its address until it is removed.
class CProductRegistry {
  public:
    explicit CProductRegistry(const CWorkplace& workplace);

    std::list<CProduct>& Products() { return m_products; }
    const std::list<CProduct>& Products() const { return m_products; }
    CProduct& Add(CProduct product);
    // Removing the active product makes the default product active.
    void Remove(CProduct& product);
    void SortProducts();

    // With regard to case; null when there is none.
    CProduct* FindProduct(std::string_view name);
    bool IsNameUsedByOtherProduct(std::string_view name) const; // than the active one

    CProduct* ActiveProduct() { return m_active; }
    const CProduct* ActiveProduct() const { return m_active; }
    // A product that was active is saved when the program ends. An unknown name leaves no active product.
    bool SelectProduct(std::string_view name);
    void ActivateDefaultProduct();
    void ClearActiveProduct() { m_active = nullptr; }
    // The active product's; the defaults without one.
    const CProductSettings& ActiveSettings() const;

    // Reference databases of all methods of all products.
    bool IsDatabaseUnused(const std::filesystem::path& path) const; // as the current one of a method
    void ForgetDatabase(const std::filesystem::path& path);
    void ReplaceDatabasePath(const std::filesystem::path& path, const std::filesystem::path& by);

    // Names of the user fields of all products, each once, in the order in which they appear.
    std::vector<std::string> CollectUserFieldNames() const;

  private:
    std::list<CProduct> m_products;
    CProduct* m_active = nullptr;
    CProductSettings m_defaults;
};
