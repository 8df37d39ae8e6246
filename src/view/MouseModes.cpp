#include "view/MouseModes.h"

#include "platform/Questions.h"
#include "platform/Resources.h"
#include "view/Ids.h"

// In the order of EMouseMode.
static constexpr int STATUS_TEXTS[] = {IDS_MODE_POINTER,   IDS_MODE_K_LINES,    IDS_MODE_L_LINES,    IDS_MODE_PAN,
                                       IDS_MODE_ZOOM_BAND, IDS_MODE_FIRST_PEAK, IDS_MODE_SECOND_PEAK};

EMouseMode CMouseModes::Mode() const {
    switch (Tool()) {
    case EMouseTool::Pan:
        return EMouseMode::Pan;
    case EMouseTool::ZoomBand:
        return EMouseMode::ZoomBand;
    case EMouseTool::PeakPicker:
        return m_firstPick ? EMouseMode::SecondPeak : EMouseMode::FirstPeak;
    case EMouseTool::Pointer:
        break;
    }
    if (m_series == SERIES_NONE)
        return EMouseMode::Pointer;
    return m_series == SERIES_K ? EMouseMode::IdentifyK : EMouseMode::IdentifyL;
}

void CMouseModes::ShowStatus() const {
    m_questions.ShowStatus(LoadText(STATUS_TEXTS[static_cast<size_t>(Mode())]));
}

void CMouseModes::Announce() {
    ShowStatus();
    Q_EMIT Changed();
}

void CMouseModes::ChooseTool(EMouseTool tool) {
    m_tool = tool;
    Announce();
}

void CMouseModes::Identify(ESeries series) {
    m_series = series;
    ChooseTool(EMouseTool::Pointer);
}

void CMouseModes::SetSpacePan(bool held) {
    if (std::exchange(m_isSpacePan, held) != held)
        Announce();
}

void CMouseModes::BeginPicking(const CWyvDoc& document) {
    if (!m_picking)
        m_toolBeforePicking = m_tool;
    m_picking = &document;
    m_firstPick.reset();
    ChooseTool(EMouseTool::PeakPicker);
}

void CMouseModes::SetFirstPick(int channel) {
    m_firstPick = channel;
    ChooseTool(EMouseTool::PeakPicker);
}

void CMouseModes::EndPicking() {
    if (!m_picking)
        return;
    m_picking = nullptr;
    m_firstPick.reset();
    ChooseTool(m_toolBeforePicking);
}

void CMouseModes::Escape() {
    if (m_picking)
        EndPicking();
    else if (Mode() != EMouseMode::Pointer)
        Identify(SERIES_NONE);
}
