#include "platform/ui/WindowQuestions.h"

#include "platform/ui/Application.h"
#include "platform/ui/DialogItems.h"
#include "platform/ui/FrameWindow.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>
#include <QStyle>

#include <vector>

namespace {

struct TAnswerButton {
    QMessageBox::StandardButton button;
    EAnswer answer;
};

class CWaitCursor : public CQuestions::CWait {
  public:
    CWaitCursor() { QApplication::setOverrideCursor(Qt::WaitCursor); }
    ~CWaitCursor() override { QApplication::restoreOverrideCursor(); }
};

} // namespace

static constexpr TAnswerButton ANSWERS[] = {
    {QMessageBox::Ok, EAnswer::Ok}, {QMessageBox::Cancel, EAnswer::Cancel}, {QMessageBox::Yes, EAnswer::Yes},
    {QMessageBox::No, EAnswer::No}, {QMessageBox::Retry, EAnswer::Retry},
};

// In the order of EButtons. The last of a set leaves everything as it is.
static const std::vector<QMessageBox::StandardButton> BUTTON_SETS[] = {
    {QMessageBox::Ok},
    {QMessageBox::Ok, QMessageBox::Cancel},
    {QMessageBox::Yes, QMessageBox::No},
    {QMessageBox::Yes, QMessageBox::No, QMessageBox::Cancel},
    {QMessageBox::Retry, QMessageBox::Cancel},
};

static QMessageBox::Icon IconOf(EIcon icon) {
    switch (icon) {
    case EIcon::Information:
        return QMessageBox::Information;
    case EIcon::Question:
        return QMessageBox::Question;
    case EIcon::Warning:
        return QMessageBox::Warning;
    case EIcon::Stop:
        return QMessageBox::Critical;
    case EIcon::None:
        break;
    }
    return QMessageBox::NoIcon;
}

// Without a wait each control keeps its own pointer.
CQuestionCursor::CQuestionCursor() : m_isWaiting(QApplication::overrideCursor()) {
    if (m_isWaiting)
        QApplication::setOverrideCursor(Qt::ArrowCursor);
}

CQuestionCursor::~CQuestionCursor() {
    if (m_isWaiting)
        QApplication::restoreOverrideCursor();
}

void FillMessageBox(QMessageBox& box, const TMessageText& message) {
    box.setIcon(IconOf(message.icon));
    if (message.picture) {
        const int size = box.style()->pixelMetric(QStyle::PM_MessageBoxIconSize, nullptr, &box);
        box.setIconPixmap(LoadPicture(message.picture, {size, size}));
    }
    box.setWindowTitle(QtText(message.title ? LoadText(message.title) : Application().Name()));
    box.setTextFormat(Qt::PlainText);
    box.setText(BreakableText(FormatMessageText(message)));
}

EAnswer CWindowQuestions::Ask(const TMessageText& message, EButtons buttons) {
    QMessageBox box(Application().FrontWindow());
    FillMessageBox(box, message);
    const auto& set = BUTTON_SETS[static_cast<size_t>(buttons)];
    for (const QMessageBox::StandardButton button : set)
        box.addButton(button);
    box.setDefaultButton(message.isHarmless ? set.front() : set.back());
    const CQuestionCursor cursor;
    const int button = box.exec();
    for (const TAnswerButton& row : ANSWERS)
        if (row.button == button)
            return row.answer;
    return EAnswer::Cancel;
}

int CWindowQuestions::Choose(const TMessageText& message, const std::vector<int>& buttonTexts) {
    QMessageBox box(Application().FrontWindow());
    FillMessageBox(box, message);
    std::vector<QPushButton*> buttons;
    for (const int text : buttonTexts)
        buttons.push_back(box.addButton(QtText(LoadText(text)), QMessageBox::ActionRole));
    if (!buttons.empty()) {
        box.setDefaultButton(buttons.back());
        box.setEscapeButton(buttons.back());
    }
    const CQuestionCursor cursor;
    box.exec();
    const auto clicked = std::find(buttons.begin(), buttons.end(), box.clickedButton());
    return static_cast<int>(std::min<size_t>(clicked - buttons.begin(), buttons.size() - 1));
}

void CWindowQuestions::ShowStatus(std::string_view text) {
    if (CFrameWindow* window = Application().MainWindow())
        window->SetStatus(text);
}

std::unique_ptr<CQuestions::CWait> CWindowQuestions::ShowWait() {
    return std::make_unique<CWaitCursor>();
}
