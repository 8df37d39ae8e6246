#include "regression/ProductEditor.h"

#include "analysis/AnalysisJob.h"
#include "common/Csv.h"
#include "platform/Resources.h"
#include "products/MethodDatabases.h"
#include "products/SampleQueries.h"
#include "regression/Ids.h"
#include "regression/MethodTexts.h"
#include "regression/ProductFiles.h"
#include "regression/ProductSamples.h"
#include "regression/SampleFiles.h"
#include "results/UnitTable.h"
#include "services/Changes.h"

#include <algorithm>

// The item that takes the place of this one when it is removed: the next, else the one before. Null when it is alone.
template<class TItems, class TItem>
static const TItem* NeighbourOf(const TItems& items, const TItem& item) {
    const auto place = std::ranges::find_if(items, [&](const TItem& other) { return &other == &item; });
    if (std::next(place) != items.end())
        return &*std::next(place);
    return place != items.begin() ? &*std::prev(place) : nullptr;
}

// What a question ends with.
static std::string DescribeLossOfFits(const CProduct& product) {
    return HasFits(product) ? " " + LoadText(IDS_FITS_ARE_DISCARDED) : "";
}

static void ShowElementsOf(const CProduct* product, TElementSelection& selection) {
    selection.elements = product ? ElementsFromIndices(product->GetElements()) : TElementList();
}

CProductEditor::CProductEditor(const TServices& services, CMethodSolver::TWarning warn)
    : m_services(services), m_solver(services, std::move(warn)) {
    m_services.products.Registry().SortProducts();
    ShowElementsOf(Product(), m_services.elementSelection);
}

CProduct* CProductEditor::Product() const {
    return m_services.products.Registry().ActiveProduct();
}

const CProductMethod* CProductEditor::Method() const {
    return Product() && !Product()->IsDefaultProduct() ? Product()->CurrentMethod() : nullptr;
}

const CStandardSample* CProductEditor::Sample() const {
    return Product() ? Product()->FindSample(Product()->SelectedSample) : nullptr;
}

TProductAbilities CProductEditor::Abilities() const {
    const CProduct* product = Product();
    if (!product || product->IsDefaultProduct())
        return {.hasProduct = product != nullptr};
    const CProductMethod* method = Method();
    const CStandardSample* sample = Sample();
    return {
        .hasProduct = true,
        .edit = true,
        .deleteSample = sample != nullptr,
        .deleteAllSamples = !product->Samples().empty(),
        .removeReference = product->GetACReferenceSample().has_value(),
        .editMethod = method != nullptr,
        .renameOrDeleteMethod = method && method->Name != DEFAULT_METHOD,
        .solve = method && !method->IsCalibrated() && !method->Databases.empty(),
        .fitCoefficients =
            method && method->BaseModelOnFpaResults && sample && product->FindIntensities(sample->Name, method->Name),
        .importSamples = !product->Samples().empty() && !product->GetElements().empty(),
    };
}

bool CProductEditor::Confirm(int text, std::vector<TTextArgument> arguments) {
    return m_services.questions.Confirm({text, std::move(arguments), EIcon::Question});
}

bool CProductEditor::Report(const TStatus& status) {
    if (!status)
        m_services.questions.Tell(status.Error());
    return status.IsOk();
}

void CProductEditor::OnProductChanged() {
    m_isCorrected = false;
    m_solver.RenewErrorsWarning();
    ShowElementsOf(Product(), m_services.elementSelection);
    OnMethodsChanged();
}

// Another method may bring another reference database.
void CProductEditor::OnMethodsChanged() {
    Q_EMIT m_services.changes.Products();
    Q_EMIT m_services.changes.Calibration();
}

void CProductEditor::DiscardFits() {
    m_isCorrected = true;
    Product()->ClearAllMethodFits();
    Q_EMIT m_services.changes.Calibration();
}

// False when there is nothing to compute them for.
bool CProductEditor::RecalculateIntensities() {
    if (!Method() || Product()->GetElements().empty())
        return false;
    m_solver.RecalculateIntensities();
    return true;
}

// Products.

bool CProductEditor::MayLeaveProduct() {
    const bool hasLostFit = Abilities().solve && Method()->FitStatistics.MaxFitErrorElement;
    const bool isGivenUp = hasLostFit && Method()->FittedTermCounts == TElementNumbers() && !m_isCorrected;
    if (!hasLostFit || isGivenUp || Product()->GetCertifiedElements().empty())
        return true;
    if (m_services.questions.Confirm(Harmless({IDS_ASK_SOLVE_AGAIN, {Product()->GetName()}, EIcon::Question})))
        return Solve();
    Product()->CurrentMethod()->FittedTermCounts = {};
    m_isCorrected = false;
    return true;
}

void CProductEditor::SelectProduct(const std::string& name) {
    if ((Product() && Product()->GetName() == name) || !MayLeaveProduct())
        return;
    m_services.products.ActivateProduct(name);
    OnProductChanged();
}

bool CProductEditor::NewProduct() {
    if (!MayLeaveProduct())
        return false;
    const auto wait = m_services.questions.ShowWait();
    const TResult<CProduct*> made = CopyProductFiles(m_services.products, "Product");
    OnProductChanged();
    return made || Report(made.Error());
}

bool CProductEditor::CopyProduct() {
    if (!MayLeaveProduct())
        return false;
    const auto wait = m_services.questions.ShowWait();
    const TResult<CProduct*> made = CopyActiveProduct(m_services.products);
    OnProductChanged();
    return made || Report(made.Error());
}

void CProductEditor::DeleteProduct() {
    if (!Confirm(IDS_ASK_DELETE_PRODUCT, {Product()->GetName()}))
        return;
    const auto wait = m_services.questions.ShowWait();
    const CProduct* neighbour = NeighbourOf(m_services.products.Registry().Products(), *Product());
    if (Report(DeleteActiveProduct(m_services.products, m_services.questions)) && neighbour)
        m_services.products.ActivateProduct(neighbour->GetName());
    OnProductChanged();
}

bool CProductEditor::RenameProduct(const std::string& name) {
    if (name.empty() || name == Product()->GetName())
        return true;
    const auto wait = m_services.questions.ShowWait();
    const TStatus renamed = RenameActiveProduct(m_services.products, name);
    Q_EMIT m_services.changes.Products();
    return Report(renamed);
}

void CProductEditor::ChooseElements(const std::function<TElementSelection(const TElementList&)>& choose) {
    CProduct& product = *Product();
    const bool wasCalibrated = IsProductCalibrated(product);
    const TElementSelection selection = choose(ElementsFromIndices(product.GetElements()));
    if (Product() != &product) // its database could not be opened again
        return;
    m_services.elementSelection = selection;
    if (!selection.IsModified())
        return;
    if (selection.selectionChanged) {
        std::vector<TElementIndex> elements;
        for (const int32_t number : selection.elements)
            if (const std::optional<TElementIndex> element = TElementIndex::FromAtomicNumber(number))
                elements.push_back(*element);
        product.ChangeElements(std::move(elements));
    }
    Q_EMIT m_services.changes.Calibration();
    RecalculateIntensities();
    if (wasCalibrated && !IsProductCalibrated(product)) {
        m_solver.RenewErrorsWarning();
        Solve();
    }
}

void CProductEditor::SetUnit(const std::string& symbol) {
    if (symbol == Product()->GetMeasurementUnit())
        return;
    if ((HasFits(*Product()) || !Product()->GetCertifiedElements().empty()) &&
        !Confirm(IDS_ASK_CHANGE_UNIT,
                 {GetUnitTitle(Product()->GetMeasurementUnit()), GetUnitTitle(symbol), DescribeLossOfFits(*Product())}))
        return;
    Product()->SetMeasurementUnit(symbol);
    Product()->InvalidateAllIntensities();
    DiscardFits();
}

void CProductEditor::SetReportPrecision(int decimals) {
    Product()->Settings().SetInt(ESetting::ReportPrecision, decimals);
}

// Methods.

void CProductEditor::SelectMethod(const std::string& name) {
    CProduct& product = *Product();
    const std::string former = product.GetCurrentMethodName();
    if (name == former)
        return;
    product.SelectMethod(name);
    if (!Method() || Method()->Databases.empty())
        m_services.products.OpenXrayDatabase();
    else if (!m_services.products.ActivateProduct(product.GetName()))
        product.SelectMethod(former);
    OnMethodsChanged();
}

void CProductEditor::NewMethod(const std::function<bool()>& edit) {
    CProduct& product = *Product();
    const std::string former = product.GetCurrentMethodName();
    CProductMethod method = product.MakeMethod(SafeFormat("Method_%d", int64_t{product.GetHighestMethodNumber()} + 1),
                                               m_services.products.Database().GetLineLimits());
    if (Method() && !Method()->Databases.empty())
        method.Databases = {GetDatabasePath(*Method())};
    product.RemoveMethodIntensities(method.Name); // see RenameMethod
    product.AddMethod(std::move(method));

    if (!edit()) {
        const std::string cancelled = product.GetCurrentMethodName(); // the user may have renamed it
        product.RemoveMethodIntensities(cancelled);
        product.RemoveMethod(cancelled);
        product.SelectMethod(former);
        m_services.products.OpenXrayDatabase();
    }
    product.SortMethods();
    OnMethodsChanged();
}

void CProductEditor::EditMethod(const std::function<void()>& edit) {
    edit();
    Product()->SortMethods();
    OnMethodsChanged();
}

void CProductEditor::DeleteMethod() {
    const std::string name = Method()->Name;
    if (name == DEFAULT_METHOD)
        return m_services.questions.Tell({IDS_DEFAULT_METHOD_STAYS});
    if (!Confirm(IDS_ASK_DELETE_METHOD, {name}))
        return;
    CProduct& product = *Product();
    const CProductMethod* neighbour = NeighbourOf(std::as_const(product).Methods(), *Method());
    const std::string next = neighbour ? neighbour->Name : DEFAULT_METHOD;
    if (!neighbour) { // a product without a method could not be saved
        CProductMethod blank = product.MakeMethod(next, m_services.products.Database().GetLineLimits());
        blank.Databases = Method()->Databases;
        product.AddMethod(std::move(blank));
    }
    product.RemoveMethodIntensities(name);
    product.RemoveMethod(name);
    SelectMethod(next);
    OnMethodsChanged();
}

bool CProductEditor::RenameMethod(const std::string& name) {
    CProduct& product = *Product();
    if (product.IsMethodNameTaken(name)) {
        m_services.questions.Tell({IDS_METHOD_NAME_TAKEN});
        return false;
    }
    if (!name.empty() && name != Method()->Name) {
        product.RemoveMethodIntensities(name); // older programs left those of cancelled methods behind
        product.RenameCurrentMethod(name);
        product.SortMethods();
        Q_EMIT m_services.changes.Products();
    }
    return true;
}

bool CProductEditor::Solve() {
    const bool isFitted = m_solver.Solve();
    if (isFitted)
        Q_EMIT m_services.changes.Calibration();
    return isFitted;
}

// Standard samples.

void CProductEditor::SelectSample(const std::string& name) {
    Product()->SelectedSample = name;
}

void CProductEditor::AddSamples(std::span<const std::filesystem::path> files) {
    const std::optional<std::string> last = AddStandardSamples(*Product(), files, m_services.questions);
    if (!last)
        return;
    SelectSample(*last);
    const bool isRecalculated = RecalculateIntensities();
    Q_EMIT m_services.changes.Calibration();
    if (!isRecalculated && SamplesDifferInSpectra(*Product()))
        m_services.questions.Tell({IDS_SAMPLES_DIFFER_IN_SPECTRA});
}

void CProductEditor::DeleteSample() {
    const std::string name = Sample()->Name;
    if (!Confirm(IDS_ASK_DELETE_SAMPLE, {name, DescribeLossOfFits(*Product())}))
        return;
    const CStandardSample* neighbour = NeighbourOf(Product()->Samples(), *Sample());
    SelectSample(neighbour ? neighbour->Name : "");
    Product()->RemoveSample(name);
    DiscardFits();
}

void CProductEditor::DeleteAllSamples() {
    if (!Confirm(IDS_ASK_DELETE_ALL_SAMPLES, {DescribeLossOfFits(*Product())}))
        return;
    Product()->RemoveAllSamples(false);
    DiscardFits();
}

// The factors that the accuracy control has found go with its reference sample.
static bool IsCorrected(const CProduct& product) {
    return std::ranges::any_of(product.Methods(), &CProductMethod::HasACCoeffsToReset);
}

void CProductEditor::SetReferenceSample(const std::filesystem::path& file) {
    const bool wasCorrected = IsCorrected(*Product());
    if (!::SetReferenceSample(*Product(), file, m_services.questions))
        return;
    RecalculateIntensities();
    Q_EMIT m_services.changes.Calibration();
    if (wasCorrected)
        m_services.questions.Tell({IDS_ACCURACY_CONTROL_LOST});
}

void CProductEditor::RemoveReferenceSample() {
    const bool wasCorrected = IsCorrected(*Product());
    Product()->ClearACReference();
    Q_EMIT m_services.changes.Calibration();
    if (wasCorrected)
        m_services.questions.Tell({IDS_ACCURACY_CONTROL_LOST});
}

// Certificates.

std::vector<TAnalyteRow> CProductEditor::AnalyteRows() const {
    return Product() ? BuildAnalyteRows(m_services, *Product(), m_productOrder) : std::vector<TAnalyteRow>();
}

bool CProductEditor::EditCertifiedValue(size_t row, ECertified kind, std::string_view text) {
    const bool isError = kind == ECertified::Error;
    const std::optional<double> value =
        ParseCertifiedValue(text, kind, GetUnitTable().FullScaleOf(Product()->GetMeasurementUnit()));
    if (!value) {
        m_services.questions.Tell({isError ? IDS_CERTIFIED_ERROR_REFUSED : IDS_CERTIFIED_VALUE_REFUSED});
        return false;
    }
    const TAnalyteRow analyte = AnalyteRows().at(row);
    if (*value >= 0 && (isError ? Sample()->CertifiedErrors : Sample()->Certified)[analyte.element] < 0)
        m_solver.RenewErrorsWarning();
    SetCertifiedValue(*Product(), Sample()->Name, analyte, kind, *value);
    DiscardFits();
    return true;
}

std::vector<TPastedLine> CProductEditor::ParsePaste(std::string_view text) const {
    return ParsePastedLines(text, AnalyteRows(), CsvFormatInit().decimalSymbol, Product()->GetMeasurementUnit());
}

bool CProductEditor::CanPaste(std::string_view text) const {
    return Sample() && std::ranges::any_of(ParsePaste(text), [](const TPastedLine& line) {
               return line.HasValue() || !line.unread.empty();
           });
}

void CProductEditor::Paste(std::string_view text) {
    const std::vector<TPastedLine> lines = ParsePaste(text);
    std::string unread;
    for (const TPastedLine& line : lines)
        if (!line.unread.empty())
            unread += "\n" + line.row.label + ": " + line.unread;
    if (std::ranges::none_of(lines, &TPastedLine::HasValue))
        return m_services.questions.Tell({IDS_NOTHING_PASTED, {unread}});
    PasteSampleConcentrations(*Product(), Sample()->Name, lines);
    m_solver.RenewErrorsWarning();
    DiscardFits();
    if (!unread.empty())
        m_services.questions.Tell({IDS_CELLS_NOT_PASTED, {unread}});
}

void CProductEditor::ImportSamples(AlloyDbList& alloys) {
    const auto find = [&] {
        const auto wait = m_services.questions.ShowWait();
        return FindProductSamples(*Product(), alloys);
    };
    const TResult<std::vector<CStandardSample>> found = find();
    if (!found) {
        Report(found.Error());
        return;
    }
    const size_t count = found->size();
    const size_t all = Product()->Samples().size();
    const auto isCertified = [this](const CStandardSample& sample) {
        return std::ranges::any_of(Product()->GetElements(), [&](TElementIndex e) { return sample.IsCertified(e); });
    };
    const bool replaces = std::ranges::any_of(
        *found, [&](const CStandardSample& sample) { return isCertified(*Product()->FindSample(sample.Name)); });
    if (count == 0)
        return m_services.questions.Tell({IDS_NO_CERTIFICATES_FOUND, {}, EIcon::Information});
    if (replaces && !Confirm(IDS_ASK_REPLACE_CERTIFICATES, {count, all, DescribeLossOfFits(*Product())}))
        return;
    for (const CStandardSample& sample : *found)
        for (const TElementIndex element : Product()->GetElements()) {
            const TAnalyteRow row{element, ""};
            SetCertifiedValue(*Product(), sample.Name, row, ECertified::Concentration, sample.Certified[element]);
            SetCertifiedValue(*Product(), sample.Name, row, ECertified::Error, sample.CertifiedErrors[element]);
        }
    m_solver.RenewErrorsWarning();
    DiscardFits();
    if (!replaces)
        m_services.questions.Tell({IDS_CERTIFICATES_IMPORTED, {count, all}, EIcon::Information});
}
