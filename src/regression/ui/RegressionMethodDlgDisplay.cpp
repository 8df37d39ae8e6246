#include "regression/ui/RegressionMethodDlg.h"

#include "common/Numbers.h"
#include "platform/ui/QtText.h"
#include "products/ProductSession.h"
#include "regression/Ids.h"
#include "regression/MethodTexts.h"
#include "regression/ui/AccuracyControl.h"
#include "regression/ui/MethodControls.h"

#include <QLineEdit>
#include <QTreeWidget>

namespace {

// The pages of the stacks.
enum EOptionalPage { BLANK, CONTROLS }; // the room is kept, so that nothing moves
enum EResultPage { NO_RESULT, STATISTICS };
enum EInclusionPage { NO_INCLUSION_NOTE, ALL_SAMPLES_USED, SAMPLES_EXCLUDED };

} // namespace

void CRegressionMethodDlg::FillMethodCombo() {
    m_methods->clear();
    for (const CProductMethod& method : m_editor.Product().Methods())
        m_methods->addItem(QtText(method.Name));
    m_methods->setCurrentIndex(m_methods->findText(QtText(m_editor.Method().Name)));
}

void CRegressionMethodDlg::FillDatabaseCombo() {
    m_databases->clear();
    for (const std::filesystem::path& path : m_editor.Method().Databases)
        m_databases->addItem(QtText(path.string()));
}

void CRegressionMethodDlg::FillElementLists() {
    const auto fill = [this](int id, const std::vector<TElementIndex>& elements) {
        auto* list = Control<QTreeWidget>(id);
        const QSignalBlocker quiet(list->selectionModel());
        list->clear();
        list->setHeaderLabel(QtText(LoadText(IDS_ANALYTE_COLUMN_ELEMENT)));
        for (const TElementIndex element : elements) {
            m_names[element] = m_services.products.Database().GetElementLabel(element.AtomicNumber(), false);
            new QTreeWidgetItem(list, {QtText(m_names[element])});
        }
    };
    fill(IDC_METHOD_ANALYTES, m_editor.Analytes());
    fill(IDC_METHOD_UNCERTIFIED, m_editor.Uncertified());
}

// After the method or its database has been replaced.
void CRegressionMethodDlg::Refill() {
    if (!m_typedName)
        FillMethodCombo();
    FillDatabaseCombo();
    FillElementLists();
    Refresh();
}

void CRegressionMethodDlg::Refresh() {
    ShowSelection();
    ShowSettings();
    UpdateControlStates();
    ShowFit();
    RefreshTermGrid();
}

void CRegressionMethodDlg::ShowSelection() {
    const std::optional<TElementIndex> selected = m_editor.SelectedElement();
    const auto select = [&](int id, const std::vector<TElementIndex>& elements) {
        auto* list = Control<QTreeWidget>(id);
        const auto row = std::find(elements.begin(), elements.end(), selected) - elements.begin();
        QTreeWidgetItem* item = list->topLevelItem(static_cast<int>(row));
        if (item && item->isSelected())
            return;
        const QSignalBlocker quiet(list->selectionModel());
        list->clearSelection();
        if (item) {
            list->setCurrentItem(item);
            list->scrollToItem(item);
        }
        list->viewport()->update();
    };
    select(IDC_METHOD_ANALYTES, m_editor.Analytes());
    select(IDC_METHOD_UNCERTIFIED, m_editor.Uncertified());
    for (const auto& [label, format] : m_labelFormats)
        SetText(label, SafeFormat(format, selected ? m_names[*selected] : "x"));
}

void CRegressionMethodDlg::ShowSettings() {
    const CProductMethod& method = m_editor.Method();
    const std::optional<TElementIndex> element = m_editor.SelectedElement();
    const auto choose = [this](int id, auto kind) {
        SetIndex(id, Control<QComboBox>(id)->findData(static_cast<int>(kind)));
    };
    SetChecked(IDC_METHOD_USE_FPA, method.BaseModelOnFpaResults);
    choose(IDC_METHOD_FPA_MODE, method.FpaBasisMode);
    SetChecked(IDC_METHOD_NORMALIZE, method.NormalizeToTotal);

    choose(IDC_METHOD_INTENSITY, element ? method.Inputs[*element] : EEceIntensityKind::Model);
    choose(IDC_METHOD_NORM, element ? method.Norm[*element] : NORM_LIVE_TIME);
    choose(IDC_METHOD_TYPE, element ? method.RegressionType[*element] : ERegressionType::OwnTermFirst);
    const std::optional<double> factor = m_editor.ACFactor();
    SetChecked(IDC_METHOD_USE_AC,
               element && method.ACUse[*element] && (factor || m_editor.Product().GetACReferenceSample()));
    SetText(IDC_METHOD_AC_FACTOR,
            factor ? SafeFormat(LoadText(IDS_METHOD_AC_FACTOR), FormatDoubleFixed(*factor, 3)) : "");
    SetChecked(IDC_METHOD_WEIGHTING, element && method.UseWeightRegression[*element]);
    SetChecked(IDC_METHOD_AUTO_TERMS, !m_editor.HasManualTerms());
    for (const auto& [field, control] : FIELDS)
        if (const std::string text = m_editor.FieldText(field); text != GetText(control)) // the cursor stays
            SetText(control, text);
}

void CRegressionMethodDlg::UpdateControlStates() {
    const TMethodAbilities can = m_editor.Abilities();
    const bool usesFpa = m_editor.Method().BaseModelOnFpaResults;
    const bool canCorrect = m_editor.Product().GetACReferenceSample() || m_editor.ACFactor();

    m_methods->lineEdit()->setReadOnly(!can.editMethod);
    Enable({IDC_METHOD_DATABASE, IDC_METHOD_BROWSE}, can.editMethod);
    Enable({IDC_METHOD_USE_FPA, IDC_METHOD_NORMALIZE}, can.editModel);
    Enable({IDC_METHOD_FPA_MODE}, can.editMethod && usesFpa);
    Enable({IDC_METHOD_TOTAL, IDC_METHOD_TOTAL_UNIT}, can.editTotal);
    Enable({IDC_METHOD_INTENSITY, IDC_METHOD_NORM}, can.editInput);
    Enable({IDC_METHOD_USE_AC}, can.editAccuracyControl && canCorrect);
    Enable({IDC_METHOD_TYPE}, can.editRegression);
    Enable({IDC_METHOD_WEIGHTING}, can.editWeighting);
    Enable({IDC_METHOD_MAX_TERMS}, can.editMaxTerms);
    Enable({IDC_METHOD_AUTO_TERMS}, can.chooseAutoTerms);
    Enable({IDC_METHOD_SOLVE}, can.solve);

    Show({IDC_METHOD_FPA_INTENSITY, IDC_METHOD_FPA_NORM}, usesFpa);
    Show({IDC_METHOD_INTENSITY, IDC_METHOD_NORM}, !usesFpa);
    Show({IDC_METHOD_USE_AC}, canCorrect);
    SetIndex(IDC_METHOD_FPA_PAGES, usesFpa ? CONTROLS : BLANK);
    SetIndex(IDC_METHOD_INTENSITY_WINDOW, can.editIntensityWindow ? CONTROLS : BLANK);
    SetIndex(IDC_METHOD_NORM_WINDOW, can.editNormWindow ? CONTROLS : BLANK);
}

void CRegressionMethodDlg::ShowFit() {
    const CProductMethod& method = m_editor.Method();
    const bool isAnalyteCalibrated = method.Fit && m_editor.SelectedAnalyte();
    m_plot->SetData(m_editor.AccuracyData());
    SetIndex(IDC_METHOD_INCLUSION_PAGES, m_editor.HasExcludedSamples() ? SAMPLES_EXCLUDED
                                         : isAnalyteCalibrated         ? ALL_SAMPLES_USED
                                                                       : NO_INCLUSION_NOTE);

    const TAnalyteFit* fit = m_editor.SelectedFit();
    SetIndex(IDC_METHOD_RESULT_PAGES, fit ? STATISTICS : NO_RESULT);
    if (!fit)
        return SetText(IDC_METHOD_NO_RESULT, LoadText(method.UsesEceRegression() ? IDS_METHOD_IMPORTED
                                                      : isAnalyteCalibrated      ? IDS_METHOD_ANALYTE_NOT_FITTED
                                                      : method.IsCalibrated()    ? IDS_METHOD_NO_ANALYTE_SELECTED
                                                                                 : IDS_METHOD_NOT_CALIBRATED));
    const TFitStatistics& statistics = method.FitStatistics;
    const std::pair<int, double> values[] = {
        {IDC_METHOD_RESIDUAL, fit->error},
        {IDC_METHOD_ERROR_RMS, statistics.ResidualRms[fit->element]},
        {IDC_METHOD_COMBINED_ERROR, statistics.TotalError[fit->element]},
        {IDC_METHOD_OVERALL_RESIDUAL, statistics.MeanFitError},
        {IDC_METHOD_WORST_RESIDUAL, statistics.MaxFitError},
    };
    for (const auto& [control, value] : values)
        SetText(control, FormatFitError(value, m_editor.Product().GetMeasurementUnit()));
    const std::optional<TElementIndex> worst = statistics.MaxFitErrorElement;
    SetText(IDC_METHOD_WORST_LINE, SafeFormat(LoadText(IDS_METHOD_WORST_ANALYTE), worst ? m_names[*worst] : ""));
    SetText(IDC_METHOD_ANALYTE_LINE, SafeFormat(LoadText(IDS_METHOD_SELECTED_ANALYTE), m_names[fit->element]));
}

void CRegressionMethodDlg::RefreshTermGrid() {
    if (!m_showCoefficients)
        return;
    QStringList titles;
    for (const int input : m_editor.GridInputs())
        titles.push_back(QtText(input == 0 ? "1" : m_names[TElementIndex::Of(input)]));
    m_grid->ShowTerms(titles, m_editor.GridCells(), m_editor.HasManualTerms());
}

void CRegressionMethodDlg::ShowLayout() {
    Show({IDC_METHOD_TERMS_PART}, m_showCoefficients);
    SetCaption(IDC_METHOD_LAYOUT, LoadText(m_showCoefficients ? IDS_METHOD_HIDE_TERMS : IDS_METHOD_SHOW_TERMS));
}
