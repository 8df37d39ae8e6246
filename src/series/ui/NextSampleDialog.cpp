#include "series/ui/NextSampleDialog.h"

#include "common/ui/StyledText.h"
#include "series/Ids.h"

#include <QShortcut>

CChooseNextSampleToMeasureDialog::CChooseNextSampleToMeasureDialog(QWidget* parent, const TSampleRun& run,
                                                                   size_t& index)
    : CDialog(IDD_NEXT_SAMPLE, parent), m_run(run), m_index(index), m_shown(index) {
    OnCommand(IDC_NEXT_SAMPLE_PREVIOUS, [this] { ShowNextCandidate(-1); });
    OnCommand(IDC_NEXT_SAMPLE_NEXT, [this] { ShowNextCandidate(+1); });
    OnCommand(IDC_NEXT_SAMPLE_STOP, [this] { EndDialog(IDC_NEXT_SAMPLE_STOP); });
    // Else they lead from "Measure" to "End the series", and Enter drops the samples that remain.
    new QShortcut(Qt::Key_Left, this, [this] { ShowNextCandidate(-1); });
    new QShortcut(Qt::Key_Right, this, [this] { ShowNextCandidate(+1); });
}

ENextSample CChooseNextSampleToMeasureDialog::Run() {
    const int button = m_run.HasRemaining() ? DoModal() : IDC_NEXT_SAMPLE_STOP;
    return button == IDOK                   ? ENextSample::Chosen
           : button == IDC_NEXT_SAMPLE_STOP ? ENextSample::SeriesOver
                                            : ENextSample::Cancelled;
}

bool CChooseNextSampleToMeasureDialog::OnInitDialog() {
    static constexpr int NAME_POINTS = 16; // to be read from the instrument
    ApplyStyledStatic(*Control(IDC_NEXT_SAMPLE_NAME), {.size = NAME_POINTS, .flags = TEXT_BOLD});
    ApplyStyledStatic(*Control(IDOK), {.flags = TEXT_BOLD});
    SetText(IDC_NEXT_SAMPLE_PROGRESS, m_run.DescribeProgress());
    Enable({IDC_NEXT_SAMPLE_PREVIOUS, IDC_NEXT_SAMPLE_NEXT}, m_run.CountRemaining() > 1);
    ShowNextCandidate(m_run.samples[m_shown].state == ESampleState::Measured ? -1 : 0);
    return true;
}

void CChooseNextSampleToMeasureDialog::ShowNextCandidate(int step) {
    m_shown = m_run.StepToRemaining(m_shown, step);
    SetText(IDC_NEXT_SAMPLE_NAME, m_run.samples[m_shown].name);
}

void CChooseNextSampleToMeasureDialog::OnOK() {
    m_index = m_shown;
    EndDialog(IDOK);
}
