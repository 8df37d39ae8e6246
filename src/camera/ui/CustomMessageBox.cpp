#include "camera/ui/CustomMessageBox.h"

#include "platform/ui/Application.h"
#include "platform/ui/QtText.h"
#include "platform/ui/WindowQuestions.h"

#include <QDeadlineTimer>
#include <QDialogButtonBox>
#include <QMessageBox>
#include <QPushButton>
#include <QTimer>

// In the language and the spelling of the desktop.
static QString UsualLabel(EAnswer answer) {
    static constexpr QDialogButtonBox::StandardButton BUTTONS[] = {
        QDialogButtonBox::Ok,    QDialogButtonBox::Cancel, QDialogButtonBox::Yes,    QDialogButtonBox::No,
        QDialogButtonBox::Retry, QDialogButtonBox::Abort,  QDialogButtonBox::Ignore,
    };
    const QDialogButtonBox::StandardButton button = BUTTONS[static_cast<size_t>(answer)];
    return QDialogButtonBox(button).button(button)->text();
}

EAnswer RunCustomMessageBox(const TCustomMessageBoxParams& params) {
    if (params.buttons.empty())
        return EAnswer::Cancel;
    QMessageBox box(params.owner ? params.owner : Application().FrontWindow());
    box.setWindowFlag(Qt::WindowStaysOnTopHint, params.topmost);
    FillMessageBox(box, params.message);
    if (!params.picture.isNull())
        box.setIconPixmap(params.picture);

    std::vector<QPushButton*> buttons;
    for (const TMessageButton& row : params.buttons) {
        const QString label = row.label.empty() ? UsualLabel(row.answer) : QtText(row.label);
        buttons.push_back(box.addButton(label, QMessageBox::ActionRole)); // this role keeps their order
        if (row.answer == EAnswer::Cancel)
            box.setEscapeButton(buttons.back());
    }
    const size_t defaultButton = params.defaultButton;
    QPushButton* usual = buttons[std::min(defaultButton, buttons.size() - 1)];
    box.setDefaultButton(usual);

    const QDeadlineTimer end(params.countdown * 1000);
    const QString label = usual->text();
    const auto countDown = [&] {
        const qint64 seconds = (end.remainingTime() + 999) / 1000;
        usual->setText(QStringLiteral("%1 (%2)").arg(label).arg(seconds));
        if (seconds == 0)
            usual->click();
    };
    QTimer timer;
    if (params.countdown > 0) {
        QObject::connect(&timer, &QTimer::timeout, &box, countDown);
        timer.start(100);
        countDown();
    }
    const CQuestionCursor cursor;
    box.exec();
    const auto clicked = std::find(buttons.begin(), buttons.end(), box.clickedButton());
    return clicked == buttons.end() ? EAnswer::Cancel : params.buttons[clicked - buttons.begin()].answer;
}
