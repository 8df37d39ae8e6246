#include "products/ProductSession.h"

#include "common/Paths.h"
#include "common/UserSettings.h"
#include "platform/Resources.h"
#include "products/ElementAssociations.h"
#include "products/Ids.h"
#include "products/MethodDatabases.h"
#include "products/ProductVersions.h"
#include "xraydata/Ids.h"

#include <algorithm>
#include <span>

namespace fs = std::filesystem;

static constexpr const char* DATABASES = "DB";
static constexpr const char* INSTALLED_DATABASE = "DB/Default.mdb";

// The default database lies in the data root, wherever that is now, unless a setting names another file.
static fs::path DefaultDatabasePath(const CSettings& settings) {
    const fs::path stored = Get(settings, DEFAULT_DATABASE);
    return stored.empty() ? DataRoot() / INSTALLED_DATABASE : stored;
}

CProductSession::CProductSession(CWorkplace& workplace, CQuestions& questions, CSettings settings)
    : m_workplace(workplace), m_questions(questions), m_settings(std::move(settings)), m_registry(workplace),
      m_folder({DataRoot() / "Products", DefaultDatabasePath(m_settings)}, questions) {
    m_database.SetDiscard([this] { return DiscardWhatRestsOn(m_database.GetPath(), {IDS_ASK_DISCARD_CALIBRATIONS}); });
}

void CProductSession::AddDefaultProduct() {
    CProduct product(DEFAULT_PRODUCT, m_workplace);
    product.AddMethod(product.MakeMethod(DEFAULT_METHOD));
    product.CurrentMethod()->Databases = {m_folder.Paths().defaultDatabase};
    m_registry.Add(std::move(product));
}

void CProductSession::TellDefaultDatabaseUnusable(const TError& reason) {
    const fs::path& database = m_folder.Paths().defaultDatabase;
    m_questions.Tell({IDS_DEFAULT_DATABASE_UNUSABLE, {database.string(), reason.text}});
}

// A missing or damaged one makes room for the one that came with the program. The user may prefer to put it back.
bool CProductSession::ReplaceDefaultDatabase(const TError& reason) {
    const fs::path& database = m_folder.Paths().defaultDatabase;
    if (!DiscardWhatRestsOn(database, {IDS_ASK_REPLACE_DEFAULT_DATABASE, {database.string(), reason.text}}))
        return false;
    const fs::path aside = FreePathBeside(database, ".refused");
    std::error_code error;
    fs::rename(database, aside, error);
    TStatus status = ProvideInstalledFile(INSTALLED_DATABASE);
    if (status)
        status = CheckDatabaseFile(database, {});
    if (!status) {
        fs::rename(aside, database, error);
        TellDefaultDatabaseUnusable(status.Error());
    } else if (FileExists(aside)) {
        m_questions.Tell({IDS_DEFAULT_DATABASE_REPLACED, {database.string(), reason.text, aside.string()}});
    }
    return status.IsOk();
}

void CProductSession::ActivateLastProduct() {
    const std::string last = Get(m_settings, ACTIVE_PRODUCT);
    m_registry.SelectProduct(last);
    const CProduct* product = m_registry.ActiveProduct();
    const CProductMethod* method = product ? product->CurrentMethod() : nullptr;
    const TStatus checked = method ? CheckCurrentDatabase(*method, {}) : TStatus();
    if (method && checked && m_folder.LoadSpectra(*product))
        return;
    // Before the first sample is measured with the other one.
    if (!last.empty())
        m_questions.Tell(checked ? TMessageText{IDS_LAST_PRODUCT_MISSING, {last}}
                                 : TMessageText{IDS_LAST_PRODUCT_LACKS_DATABASE,
                                                {last, GetDatabasePath(*method).string(), checked.Error().text}});
    m_registry.ActivateDefaultProduct();
}

// Since version 4.6.9 a certified content is that of the element alone, without its associated elements, and totals are
// normalised differently.
static bool HasOldContents(const CProduct& product) {
    return GetPrevFlatVerModified(product.Settings()) < 0x40609;
}

// The old version number is kept, so that the next start tries again even if the product is saved before its upgrade.
static void DelayUpgrade(CProduct& product) {
    if (HasOldContents(product))
        SetProductVersion(product.Settings(), EProductVersion::Modified,
                          std::max(GetPrevFlatVerModified(product.Settings()), FIRST_WITH_CONDITIONS));
}

// Data copied from another computer may have other letter case. They take the place of what is there, as they would
// have with the same names. Gives the new name of the file that had to make room. Without the right to change it, it
// stays, and so does the copy until the next start.
static std::optional<fs::path> TakeCopyOf(const fs::path& database, CWorkplace& workplace) {
    std::optional<fs::path> former;
    for (const fs::path& copy : ListFiles(database.parent_path(), "*.mdb")) {
        std::error_code error;
        if (copy == database || !EqualNoCase(copy.string(), database.string()))
            continue;
        if (FileExists(database) && !fs::equivalent(copy, database, error)) {
            if (!workplace.MayChangeReferenceData())
                return {};
            former = FreePathBeside(database, ".refused");
            fs::rename(database, *former, error);
        }
        if (!error)
            fs::rename(copy, database, error);
    }
    return former;
}

bool CProductSession::LoadProducts() {
    (void)ProvideInstalledFolder("Products");
    (void)CreateDirectoryPath(m_folder.Paths().folder); // a failure is reported when a product is saved
    const fs::path& database = m_folder.Paths().defaultDatabase;
    const std::optional<fs::path> former = TakeCopyOf(database, m_workplace);
    // While another program uses the database, the products are its own too.
    const TStatus checked = CheckDatabaseFile(database, {});
    const bool isLost =
        !checked && (checked.Error().code == ERROR_FILE_MISSING || checked.Error().code == ERROR_DAMAGED);
    if (!checked && !(isLost && SamePath(database, DataRoot() / INSTALLED_DATABASE))) {
        TellDefaultDatabaseUnusable(checked.Error());
        return false;
    }
    AddDefaultProduct();
    m_folder.LoadProducts(m_registry, m_workplace);
    m_registry.SortProducts();
    for (CProduct& product : m_registry.Products())
        DelayUpgrade(product);
    if (isLost && !ReplaceDefaultDatabase(checked.Error()))
        return false;
    if (former) {
        m_questions.Tell({IDS_OTHER_DEFAULT_DATABASE, {database.string(), former->string()}});
        (void)DiscardWhatRestsOn(database, {IDS_ASK_DISCARD_FORMER_CALIBRATIONS});
    }
    UpgradeProducts();

    ActivateLastProduct();
    OpenXrayDatabase();
    return m_database.Get() != nullptr;
}

void CProductSession::StoreActiveProduct() {
    const CProduct* active = m_registry.ActiveProduct();
    (void)Set(m_settings, ACTIVE_PRODUCT, active ? active->GetName() : "");
}

bool CProductSession::Close() {
    StoreActiveProduct();
    m_database.Close();
    return m_folder.SaveMarkedProducts(m_registry);
}

// A product without a current method works with the default database.
static fs::path DatabaseOf(const CProduct& product, const fs::path& defaultDatabase) {
    const CProductMethod* method = product.CurrentMethod();
    return method && !method->Databases.empty() ? method->Databases.front() : defaultDatabase;
}

TStatus CProductSession::OpenDatabaseOf(const CProduct& product, bool again) {
    const fs::path path = DatabaseOf(product, m_folder.Paths().defaultDatabase);
    const double separationEnergy = product.Settings().GetReal(ESetting::SeparationEnergy);
    if (!again && m_database.Get() && SamePath(path, m_database.GetPath()))
        return m_database.SetSeparationEnergy(separationEnergy);
    if (const TStatus status = m_database.Open(path, separationEnergy); !status)
        return TError{status.Error().code,
                      SafeFormat(LoadText(IDS_XRAY_DB_NOT_OPENED), path.string(), status.Error().text)};
    if (const std::optional<fs::path>& former = m_database.GetFormer())
        m_questions.Tell({IDS_DATABASE_CONVERTED, {path.string(), former->string()}, EIcon::Information});
    return {};
}

bool CProductSession::OpenXrayDatabase(bool again) {
    const CProduct* active = m_registry.ActiveProduct();
    const TStatus status = active ? OpenDatabaseOf(*active, again) : TStatus();
    if (status)
        return true;
    m_questions.Tell(status.Error());
    m_registry.ActivateDefaultProduct();
    if (!OpenDatabaseOf(*m_registry.ActiveProduct(), false))
        m_database.Close(); // the program goes on without one
    return false;
}

bool CProductSession::ActivateProduct(std::string_view name) {
    CProduct* product = m_registry.FindProduct(name);
    if (!product || !m_folder.LoadSpectra(*product) || !EnsureMethodDatabase(*product, product->GetCurrentMethodName()))
        return false;
    if (const TStatus opened = OpenDatabaseOf(*product, false); !opened) {
        m_questions.Tell(opened.Error());
        return false;
    }
    m_registry.SelectProduct(name);
    return true;
}

bool CProductSession::EnsureMethodDatabase(CProduct& product, std::string_view name) {
    const fs::path& defaultDatabase = m_folder.Paths().defaultDatabase;
    CProductMethod* method = product.FindMethod(name);
    while (method) {
        const fs::path former = GetDatabasePath(*method);
        const TStatus checked = CheckDatabase(former);
        if (checked)
            return true;
        if (SamePath(former, defaultDatabase)) {
            const TMessageText question{IDS_DATABASE_UNUSABLE_RETRY, {former.string(), checked.Error().text}};
            if (m_questions.Ask(Harmless(question), EButtons::RetryCancel) == EAnswer::Cancel)
                return false;
            continue;
        }
        const std::optional<fs::path> chosen = m_workplace.ChooseDatabase(product.GetName(), former);
        if (!chosen)
            return false;
        if (SamePath(*chosen, former))
            continue; // the user has put it back, and the calibration stays
        for (CProductMethod& user : product.Methods())
            if (SamePath(GetDatabasePath(user), former))
                product.OnInputsChanged(user);
        ReplaceDatabasePath(product, former, *chosen);
        if (method->Databases.empty())
            method->Databases = {*chosen};
        return true;
    }
    return true;
}

fs::path CProductSession::ProposeDatabasePath(const fs::path& former) const {
    const fs::path sameName = FindPathNoCase(DataRoot() / DATABASES / former.filename());
    return FileExists(sameName) && !SamePath(sameName, former) ? sameName : m_folder.Paths().defaultDatabase;
}

TStatus CProductSession::CheckDatabase(const fs::path& path) const {
    return CheckDatabaseFile(path, m_database.GetPath());
}

bool CProductSession::CheckChosenDatabase(const fs::path& path) {
    const TStatus checked = CheckDatabase(path);
    if (!checked)
        m_questions.Tell({IDS_CHOSEN_DATABASE_UNUSABLE, {path.string(), checked.Error().text}});
    return checked.IsOk();
}

static bool ConvertCertifiedContents(CProduct& product, const TAssocSettings& settings,
                                     std::span<const TElementAssociation> associations) {
    bool converted = false;
    for (const TElementIndex element : product.GetElements()) {
        const double factor = AssocAddsToMaster(settings, element.AtomicNumber())
                                  ? AssociationFactor(associations, element.AtomicNumber())
                                  : 1;
        if (factor == 1)
            continue;
        for (const CStandardSample& sample : product.Samples()) {
            const double content = sample.Certified[element];
            const double error = sample.CertifiedErrors[element];
            if (content > 0)
                product.SetSampleConcentration(sample.Name, element, content / factor);
            if (error > 0)
                product.SetSampleCertifiedError(sample.Name, element, error / factor);
            converted = converted || content > 0 || error > 0;
        }
    }
    return converted;
}

bool CProductSession::UpgradeProduct(CProduct& product) {
    if (!HasOldContents(product))
        return false;
    const auto settings = ReadSettings<TAssocSettings>(product.Settings());
    bool changed = settings.Involve && std::any_of(product.Methods().begin(), product.Methods().end(),
                                                   [](const auto& method) { return method.NormalizeToTotal; });
    if (settings.Involve && settings.AddToMaster) {
        const bool isOpen = OpenDatabaseOf(product, false).IsOk();
        const auto data = m_database.GetXrayData();
        if (!isOpen || !data)
            return false;
        changed = ConvertCertifiedContents(product, settings, (*data)->Associations) || changed;
    }
    SetProductVersion(product.Settings(), EProductVersion::Modified, ProgramFlatVersion());
    product.SaveAtExit = true;
    if (changed)
        product.ClearAllMethodFits();
    return changed;
}

void CProductSession::UpgradeProducts() {
    static constexpr size_t MOST_NAMES = 29;
    const auto wait = m_questions.ShowWait();
    std::string names;
    size_t count = 0;
    for (CProduct& product : m_registry.Products())
        if (UpgradeProduct(product) && ++count <= MOST_NAMES + 1)
            names += count <= MOST_NAMES ? "* " + product.GetName() + "\n" : "...\n";
    m_database.Close();
    if (count > 0)
        m_questions.Tell({IDS_PRODUCTS_CONVERTED, {names, m_folder.KeptFilesFolder().string()}});
}
