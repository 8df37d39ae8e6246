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
    explicit CProductRegistry(const CWorkplace& workplace) : m_defaults(workplace) {}

    std::list<CProduct>& Products() { return m_products; }
    const std::list<CProduct>& Products() const { return m_products; }
    CProduct& Add(CProduct product) { return m_products.emplace_back(std::move(product)); }
    // The default product takes the place of a removed active one.
    void Remove(const CProduct& product);
    void SortProducts();

    // With regard to case; null when there is none.
    CProduct* FindProduct(std::string_view name);
    // Whether a product other than the active one has this name. Letter case is ignored, because names become file
    // names.
    bool IsNameUsedByOtherProduct(std::string_view name) const;

    // Null when there is none. Every product that was active is saved when the program ends.
    CProduct* ActiveProduct() { return m_active; }
    const CProduct* ActiveProduct() const { return m_active; }
    bool IsDefaultProductActive() const { return m_active && m_active->GetName() == DEFAULT_PRODUCT; }
    bool SelectProduct(std::string_view name); // an unknown name leaves none
    void ActivateDefaultProduct();
    // The active product's; without one every setting has its default.
    const CProductSettings& ActiveSettings() const { return m_active ? m_active->Settings() : m_defaults; }

    // The reference databases of all methods of all products.
    bool IsDatabaseUnused(const std::filesystem::path& path) const; // is the current one of no method
    void ForgetDatabase(const std::filesystem::path& path);
    void ReplaceDatabasePath(const std::filesystem::path& path, const std::filesystem::path& by);

    // Names of the user fields of all products, each once, as they appear first.
    std::vector<std::string> CollectUserFieldNames() const;

  private:
    void Activate(CProduct* product);

    std::list<CProduct> m_products;
    CProduct* m_active = nullptr;
    CProductSettings m_defaults;
};
