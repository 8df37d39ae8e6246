#include "regression/ui/FitCoeffsDialog.h"

#include "common/ui/AutoListView.h"
#include "regression/Ids.h"
#include "services/AccessRights.h"
#include "services/ElementLabels.h"

#include <QHeaderView>

static constexpr int NUMBER_WIDTH = 87;
static constexpr int NAME_COLUMN = 1;

// The numbers in the first columns are hidden until the user widens them.
static constexpr TListColumn ANALYTE_COLUMNS[] = {
    {IDS_FIT_COLUMN_ATOMIC_NUMBER, 0, Qt::AlignRight},
    {IDS_FIT_COLUMN_ELEMENT, NUMBER_WIDTH, Qt::AlignHCenter},
    {IDS_FIT_COLUMN_FORMER_COEFFICIENT, NUMBER_WIDTH, Qt::AlignRight},
    {IDS_FIT_COLUMN_COEFFICIENT, NUMBER_WIDTH, Qt::AlignRight},
    {IDS_FIT_COLUMN_FORMER_DEVIATION, NUMBER_WIDTH, Qt::AlignRight},
    {IDS_FIT_COLUMN_DEVIATION, NUMBER_WIDTH, Qt::AlignRight},
};
static constexpr TListColumn SAMPLE_COLUMNS[] = {
    {IDS_FIT_COLUMN_SAMPLE_NUMBER, 0, Qt::AlignRight},
    {IDS_FIT_COLUMN_SAMPLE, 3 * NUMBER_WIDTH},
    {IDS_FIT_COLUMN_SAMPLE_FORMER_DEVIATION, NUMBER_WIDTH, Qt::AlignRight},
    {IDS_FIT_COLUMN_SAMPLE_DEVIATION, NUMBER_WIDTH, Qt::AlignRight},
};

static CAutoListView* MakeList(const char* section, std::span<const TListColumn> columns) {
    auto* list =
        new CAutoListView({.section = section, .columns = columns, .sortColumn = -1, .searchColumn = NAME_COLUMN});
    list->header()->setSectionsClickable(false);
    return list;
}

static std::string FormatIfAny(const char* format, const std::optional<double>& value) {
    return value ? SafeFormat(format, *value) : "";
}

static std::string FormatDeviation(const std::optional<double>& percent) {
    return FormatIfAny("%.3f%%", percent);
}

CFitCoeffsDialog::CFitCoeffsDialog(QWidget* parent, const TServices& services, CMethodSolver& solver)
    : CDialog(IDD_FIT_COEFFICIENTS, parent), m_services(services), m_fitting(services, solver),
      m_analyteView(Place(IDC_FIT_ANALYTES, MakeList("FitCoeffs\\Analytes", ANALYTE_COLUMNS))),
      m_sampleView(Place(IDC_FIT_SAMPLES, MakeList("FitCoeffs\\Samples", SAMPLE_COLUMNS))) {
    FillFitData();
    m_analyteView->SetData(&m_analyteData);
    m_sampleView->SetData(&m_sampleData);
    for (CAutoListView* view : {m_analyteView, m_sampleView})
        connect(view, &CAutoListView::SelectionChanged, this, &CFitCoeffsDialog::UpdateFitButton);
    UpdateFitButton();
    OnCommand(IDC_FIT_RUN, [this] { OnFitCoefficients(); });

    SetText(IDC_FIT_WARNING, LoadText(IDS_FIT_SPURIOUS_INTENSITIES));
    Show({IDC_FIT_WARNING_SIGN, IDC_FIT_WARNING}, m_fitting.HasSpuriousIntensities());
}

// The lists outlive their data.
CFitCoeffsDialog::~CFitCoeffsDialog() {
    for (CAutoListView* view : {m_analyteView, m_sampleView})
        view->SetData(nullptr);
}

void CFitCoeffsDialog::FillFitData() {
    m_analyteData.cells.clear();
    for (const TCoefficientRow& row : m_fitting.Elements())
        m_analyteData.cells.push_back(
            {std::to_string(row.element.AtomicNumber()), GetElementLabel(m_services, row.element.AtomicNumber()),
             FormatIfAny("%.3f", row.previousCoefficient), SafeFormat("%.3f", row.coefficient),
             FormatDeviation(row.deviation.previous), FormatDeviation(row.deviation.current)});
    m_sampleData.cells.clear();
    for (const TDeviationRow& row : m_fitting.Samples())
        m_sampleData.cells.push_back({std::to_string(m_sampleData.cells.size()), row.sample,
                                      FormatDeviation(row.deviation.previous), FormatDeviation(row.deviation.current)});
}

void CFitCoeffsDialog::OnFitCoefficients() {
    if (!m_services.rights.CheckXrayDbRight() ||
        !m_fitting.FitCoefficients(m_analyteView->GetSelectedItems(), m_sampleView->GetSelectedItems()))
        return;
    FillFitData();
    m_analyteView->Redraw();
    m_sampleView->Redraw();
}

void CFitCoeffsDialog::UpdateFitButton() {
    Enable({IDC_FIT_RUN}, !m_analyteView->GetSelectedItems().empty() && !m_sampleView->GetSelectedItems().empty());
}
