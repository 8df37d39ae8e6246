#pragma once

#include "platform/Settings.h"
#include "products/ProductFolder.h"
#include "products/ReferenceDatabase.h"

#include <set>

// The products while the program runs. The active one always has its reference database open, unless none can be
// opened.
class CProductSession {
  public:
    CProductSession(CWorkplace& workplace, CQuestions& questions, CSettings settings);
    CProductSession(const CProductSession&) = delete;

    CProductRegistry& Registry() { return m_registry; }
    CReferenceDatabase& Database() { return m_database; }
    CProductFolder& Folder() { return m_folder; }

    // When the program starts: loads all products and activates the one that was active last. False when the program
    // cannot work; the user was told why.
    bool LoadProducts();
    // For the next start. Whoever has made another product the active one calls it, by CChanges::Products.
    void StoreActiveProduct();
    // When it ends: saves the products that were in use. False when one of them could not be saved.
    bool Close();

    // Makes a product the active one, once its database is open. On failure the former product stays; the user knows.
    bool ActivateProduct(std::string_view name);
    // Opens the database of the active product's current method, when another one is open; `again` also opens the same
    // one anew. On failure the user was told and the default product is active.
    bool OpenXrayDatabase(bool again = false);

    // Lets the user mend or replace the database of a method that cannot be used. A replaced one takes fits and
    // intensities of the product with it. False when the user gives up.
    bool EnsureMethodDatabase(CProduct& product, std::string_view method);

    // For the choice of another database: the file of that name in the database folder, else the default one.
    std::filesystem::path ProposeDatabasePath(const std::filesystem::path& former) const;
    // Why a database cannot be used.
    TStatus CheckDatabase(const std::filesystem::path& path) const;
    // Tells the user when the chosen database cannot be used.
    bool CheckChosenDatabase(const std::filesystem::path& path);

  private:
    // What all products have computed with a reference database. The question gets the names of those that lose their
    // calibration as its last argument. False, and nothing changed, when the user wants to keep it or a product cannot
    // be saved without it.
    bool DiscardWhatRestsOn(const std::filesystem::path& database, TMessageText question);
    void AddDefaultProduct();
    void ActivateLastProduct();
    void TellDefaultDatabaseUnusable(const TError& reason);
    bool ReplaceDefaultDatabase(const TError& reason);
    void UpgradeProducts();
    bool UpgradeProduct(CProduct& product);
    TStatus OpenDatabaseOf(const CProduct& product, bool again);

    CWorkplace& m_workplace;
    CQuestions& m_questions;
    CSettings m_settings;
    CProductRegistry m_registry;
    CReferenceDatabase m_database;
    CProductFolder m_folder;
    std::set<std::string> m_changedImports; // products whose imported model the user has let change
};
