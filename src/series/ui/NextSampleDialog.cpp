#include "series/ui/NextSampleDialog.h"

#include "common/ui/StyledText.h"
#include "series/Ids.h"

CChooseNextSampleToMeasureDialog::CChooseNextSampleToMeasureDialog(QWidget* parent, const TSamplesToMeasure& list,
                                                                   size_t& index)
    : CDialog(IDD_NEXT_SAMPLE, parent), m_list(list), m_index(index), m_shown(index) {
    OnCommand(IDC_NEXT_SAMPLE_PREVIOUS, [this] { ShowNextCandidate(-1); });
    OnCommand(IDC_NEXT_SAMPLE_NEXT, [this] { ShowNextCandidate(+1); });
    OnCommand(IDC_NEXT_SAMPLE_STOP, [this] { EndDialog(IDC_NEXT_SAMPLE_STOP); });
}

ENextSample CChooseNextSampleToMeasureDialog::Run() {
    const int button = m_list.HasRemaining() ? DoModal() : IDC_NEXT_SAMPLE_STOP;
    return button == IDOK                   ? ENextSample::Chosen
           : button == IDC_NEXT_SAMPLE_STOP ? ENextSample::SeriesOver
                                            : ENextSample::Cancelled;
}

bool CChooseNextSampleToMeasureDialog::OnInitDialog() {
    static constexpr int NAME_POINTS = 16; // to be read from the instrument
    ApplyStyledStatic(*Control(IDC_NEXT_SAMPLE_NAME), {.size = NAME_POINTS, .flags = TEXT_BOLD});
    ApplyStyledStatic(*Control(IDOK), {.flags = TEXT_BOLD});
    Enable({IDC_NEXT_SAMPLE_PREVIOUS, IDC_NEXT_SAMPLE_NEXT}, m_list.CountRemaining() > 1);
    ShowNextCandidate(m_list.entries[m_shown].state == ESampleState::Measured ? -1 : 0);
    return true;
}

void CChooseNextSampleToMeasureDialog::ShowNextCandidate(int step) {
    m_shown = m_list.StepToRemaining(m_shown, step);
    SetText(IDC_NEXT_SAMPLE_NAME, m_list.entries[m_shown].name);
}

void CChooseNextSampleToMeasureDialog::OnOK() {
    m_index = m_shown;
    EndDialog(IDOK);
}
