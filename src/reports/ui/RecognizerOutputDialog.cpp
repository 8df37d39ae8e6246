#include "reports/ui/RecognizerOutputDialog.h"

#include "common/Csv.h"
#include "common/ui/ClipboardText.h"
#include "platform/ui/ListLook.h"
#include "reports/Ids.h"
#include "reports/ReportSettings.h"
#include "reports/ui/Lists.h"

CRecognizerOutputDialog::CRecognizerOutputDialog(QWidget* parent, const TServices& services,
                                                 std::vector<TAlloyMatch> matches)
    : CDialog(IDD_RECOGNIZER_OUTPUT, parent), m_output(std::move(matches), ElementLabels(services)),
      m_matches(*Control<QTreeWidget>(IDC_GRADES_MATCHES)), m_elements(*Control<QTreeWidget>(IDC_GRADES_ELEMENTS)) {
    const Qt::Alignment left = Qt::AlignLeft;
    const Qt::Alignment centre = Qt::AlignHCenter;
    const Qt::Alignment label = ShowsElementSymbols(services.settings) ? centre : left;
    SetListColumns(m_matches, CRecognizerOutput::MatchCaptions(), std::array{centre, left, centre, left});
    SetListColumns(m_elements, CRecognizerOutput::ElementCaptions(),
                   std::array{centre, label, centre, centre, centre, left});

    OnColumnClick(m_matches, [this](int column) {
        m_output.SortMatchesBy(column);
        ShowMatches();
    });
    OnColumnClick(m_elements, [this](int column) {
        m_output.SortElementsBy(column);
        ShowElements();
    });
    connect(&m_matches, &QTreeWidget::itemSelectionChanged, this, [this] {
        if (const int row = SelectedRow(m_matches); row >= 0)
            m_output.Select(row);
        ShowElements();
    });
    OnCommand(IDC_GRADES_COPY, [this] { CopyTextToClipboard(m_output.ClipboardText(CsvFormatInit().decimalSymbol)); });

    ShowMatches();
    ShowElements();
    FitColumns(m_matches);
    FitColumns(m_elements);
}

void CRecognizerOutputDialog::ShowMatches() {
    FillList(m_matches, m_output.MatchRows());
    SelectRow(m_matches, static_cast<int>(m_output.SelectedRow()));
    ShowSortMode(m_matches, m_output.MatchOrder());
}

void CRecognizerOutputDialog::ShowElements() {
    const TAlloyMatch* match = m_output.Selected();
    SetText(IDC_GRADES_TITLE, match ? SafeFormat(LoadText(IDS_MATCH_TITLE), match->name) : "");
    Enable({IDC_GRADES_COPY}, match != nullptr);
    FillList(m_elements, m_output.ElementRows());
    SelectRow(m_elements, 0);
    ShowSortMode(m_elements, m_output.ElementOrder());
}

void ShowRecognizerOutput(QWidget* parent, const TServices& services, std::vector<TAlloyMatch> matches) {
    CRecognizerOutputDialog(parent, services, std::move(matches)).DoModal();
}
