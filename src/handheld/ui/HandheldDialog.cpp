#include "handheld/ui/HandheldDialog.h"

#include "handheld/Ids.h"
#include "handheld/ui/HandheldWindows.h"
#include "platform/ui/QtText.h"

#include <QComboBox>

static constexpr std::chrono::milliseconds FIRST_REFRESH_DELAY{250};

CHandheldDialog::CHandheldDialog(int id, QWidget* parent, CQuestions& questions)
    : CDialog(id, parent), m_questions(questions) {
    const auto refresh = [this] {
        m_firstRefresh.stop();
        const auto wait = m_questions.ShowWait();
        OnRefresh();
    };
    OnCommand(IDC_HANDHELD_REFRESH, refresh);
    connect(&m_firstRefresh, &QTimer::timeout, this, refresh);
}

bool CHandheldDialog::OnInitDialog() {
    FillModeCombo({}, "");
    m_firstRefresh.start(FIRST_REFRESH_DELAY);
    FocusOn(IDCANCEL);
    return false;
}

std::optional<CHandheldConnection> CHandheldDialog::Connect() {
    const TResult<CHandheldConnection> handheld = CHandheldConnection::Open();
    if (handheld)
        return *handheld;
    ShowError(IDC_HANDHELD_REFRESH, handheld.Error());
    return std::nullopt;
}

void CHandheldDialog::ShowError(int control, const TError& error) {
    ShowResultBalloon(Control(control), {0, {error.text}});
}

void CHandheldDialog::FillModeCombo(const std::vector<TModeRow>& modes, std::string_view preferred) {
    QComboBox& box = *Control<QComboBox>(IDC_HANDHELD_MODE);
    box.clear();
    int chosen = modes.size() == 1 ? 0 : -1;
    for (const TModeRow& mode : modes) {
        if (chosen < 0 && !preferred.empty() && EqualNoCase(mode.name, preferred))
            chosen = box.count();
        box.addItem(QtText(SafeFormat("%s  |  %s", mode.title, mode.name)));
    }
    SetIndex(IDC_HANDHELD_MODE, chosen);
    Enable({IDC_HANDHELD_MODE}, !modes.empty());
}
