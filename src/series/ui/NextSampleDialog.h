#pragma once

#include "platform/ui/Dialog.h"
#include "series/SampleRun.h"

// Names the sample that is to be measured next, and lets the user step to another one that remains.
class CChooseNextSampleToMeasureDialog : public CDialog {
  public:
    // `index` is the proposal, and the choice after OK.
    CChooseNextSampleToMeasureDialog(QWidget* parent, const TSampleRun& run, size_t& index);

    // Shows nothing when no sample remains.
    ENextSample Run();

  protected:
    bool OnInitDialog() override;
    void OnOK() override;

  private:
    void ShowNextCandidate(int step);

    const TSampleRun& m_run;
    size_t& m_index;
    size_t m_shown;
};
