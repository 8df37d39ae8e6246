#include "series/ui/SampleChangerDialog.h"

#include "common/ui/BalloonMsg.h"
#include "common/ui/ClipboardText.h"
#include "common/ui/HotEdit.h"
#include "platform/ui/QtText.h"
#include "series/Ids.h"
#include "series/PastedRows.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"

#include <QClipboard>
#include <QEvent>
#include <QGuiApplication>

namespace {

enum EColumn { COLUMN_NUMBER = COLUMN_CHECK + 1, COLUMN_NAME, COLUMN_COMMENT };

bool IsUsable(const QTreeWidgetItem& row) {
    return row.flags().testFlag(Qt::ItemIsUserCheckable);
}

void SetSample(QTreeWidgetItem& row, std::string_view name, std::string_view comment) {
    row.setText(COLUMN_NAME, QtText(name));
    row.setText(COLUMN_COMMENT, QtText(comment));
}

} // namespace

template<class TVisit>
void CSampleChangerDialog::ForEachUsableRow(TVisit visit) {
    m_editor->Commit();
    for (int index = 0; index < m_list.topLevelItemCount(); ++index)
        if (QTreeWidgetItem& row = *m_list.topLevelItem(index); IsUsable(row))
            visit(row, index);
}

CSampleChangerDialog::CSampleChangerDialog(QWidget* parent, const TServices& services)
    : CDialog(IDD_SAMPLE_CHANGER, parent), m_services(services), m_list(*Control<QTreeWidget>(IDC_CHANGER_LIST)),
      m_editor(new CHotEdit(m_list, {COLUMN_NAME, COLUMN_COMMENT})),
      m_runOptions(*this, services,
                   {IDC_CHANGER_PROCESS, IDC_CHANGER_LOG, IDC_CHANGER_SAVE, IDC_CHANGER_FOLDER, IDC_CHANGER_BROWSE,
                    IDC_CHANGER_CLOSE}),
      m_countFormat(GetText(IDC_CHANGER_COUNT)) {
    m_list.setHeaderLabels({QString(), QtText(LoadText(IDS_CHANGER_POSITION)),
                            QtText(LoadText(IDS_CHANGER_SAMPLE_NAME)), QtText(LoadText(IDS_CHANGER_COMMENT))});
    m_list.headerItem()->setTextAlignment(COLUMN_NUMBER, Qt::AlignCenter);
    ApplySampleListLook(m_list);
    connect(&m_list, &QTreeWidget::itemChanged, this, &CSampleChangerDialog::UpdateCheckedCount);
    connect(m_editor, &CHotEdit::Activated, this, &CSampleChangerDialog::EditCell);
    // Not when a cell is only opened: Tab does that in passing, and an empty position would be measured.
    connect(m_editor, &CHotEdit::Typing, this, [](QTreeWidgetItem* row) { Tick(*row, true); });
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, &CSampleChangerDialog::UpdatePasteButton);

    OnCommand(IDC_CHANGER_START, [this] { OnOK(); });
    OnCommand(IDC_CHANGER_DEFAULTS, [this] { FillList(DefaultSetup()); });
    OnCommand(IDC_CHANGER_APPLY_TEMPLATE, [this] { ApplyTemplate(); });
    EnterPresses(IDC_CHANGER_APPLY_TEMPLATE, {IDC_CHANGER_TEMPLATE}); // not Start, before the names are there
    OnCommand(IDC_CHANGER_AUTO_FILL, [this] {
        if (IsChecked(IDC_CHANGER_AUTO_FILL))
            ApplyTemplate();
    });
    OnCommand(IDC_CHANGER_PASTE, [this] { Paste(); });
    OnCommand(IDC_CHANGER_CLEAR, [this] {
        ForEachUsableRow([](QTreeWidgetItem& row, int) {
            SetSample(row, "", "");
            Tick(row, false);
        });
    });
    OnCommand(IDC_CHANGER_ALL, [this] {
        ForEachUsableRow([ticked = IsChecked(IDC_CHANGER_ALL)](QTreeWidgetItem& row, int) { Tick(row, ticked); });
    });
}

bool CSampleChangerDialog::OnInitDialog() {
    const TSampleChangerSetup setup =
        LoadSampleChangerSettings(m_services.workplace.GetCurrentProfile(), m_services.settings);
    FillList(setup);
    if (setup.AutoFill)
        ApplyTemplate();
    m_list.setFocus();
    return false;
}

TSampleChangerSetup CSampleChangerDialog::DefaultSetup() const {
    TSampleChangerSetup setup;
    setup.Reset(m_services.workplace.GetCurrentProfile(), m_services.settings);
    return setup;
}

void CSampleChangerDialog::FillList(const TSampleChangerSetup& setup) {
    m_editor->Cancel();
    m_list.clear();
    for (const TSampleChangerPosition& position : setup.positions) {
        auto* row = new QTreeWidgetItem;
        row->setText(COLUMN_NUMBER, position.unavailable ? QStringLiteral("x") : QString::number(position.index + 1));
        if (position.unavailable) {
            row->setFlags(row->flags() & ~Qt::ItemIsUserCheckable);
        } else {
            SetSample(*row, position.name, position.comment);
            Tick(*row, position.occupied);
        }
        m_list.addTopLevelItem(row);
    }
    m_list.setCurrentItem(m_list.topLevelItem(0));
    SetText(IDC_CHANGER_TEMPLATE, setup.Template);
    SetChecked(IDC_CHANGER_AUTO_FILL, setup.AutoFill);
    m_runOptions.Show(setup.Run);
    UpdateCheckedCount();
    UpdatePasteButton();
}

std::optional<TSampleChangerSetup> CSampleChangerDialog::ReadControls() {
    TSampleChangerSetup setup = DefaultSetup();
    ForEachUsableRow([&](const QTreeWidgetItem& row, size_t index) {
        if (index >= setup.positions.size())
            return; // the instrument was lost meanwhile
        TSampleChangerPosition& position = setup.positions[index];
        position.occupied = IsTicked(row);
        position.name = row.text(COLUMN_NAME).toStdString();
        position.comment = row.text(COLUMN_COMMENT).toStdString();
    });
    setup.Template = GetText(IDC_CHANGER_TEMPLATE);
    setup.AutoFill = IsChecked(IDC_CHANGER_AUTO_FILL);
    if (setup.CountOccupied() == 0) {
        ShowFieldError(m_list, IDS_CHANGER_NEEDS_SAMPLES);
        return std::nullopt;
    }
    const std::optional<TRunOptions> run = m_runOptions.Read();
    if (!run)
        return std::nullopt;
    setup.Run = *run;
    return setup;
}

void CSampleChangerDialog::OnOK() {
    const std::optional<TSampleChangerSetup> setup = ReadControls();
    if (!setup)
        return;
    // The run reads its set-up from there, and must not get an older one.
    if (const TStatus stored = SaveSampleChangerSettings(m_services.settings, *setup); !stored)
        return m_services.questions.Tell({IDS_CHANGER_SETUP_NOT_SAVED, {stored.Error().text}});
    m_runOptions.StoreProcessAfterAcq();
    EndDialog(IDOK);
}

void CSampleChangerDialog::UpdatePasteButton() {
    Enable({IDC_CHANGER_PASTE}, IsClipboardTextAvailable());
}

void CSampleChangerDialog::UpdateCheckedCount() {
    int usable = 0;
    int ticked = 0;
    for (int index = 0; index < m_list.topLevelItemCount(); ++index) {
        usable += IsUsable(*m_list.topLevelItem(index));
        ticked += IsTicked(*m_list.topLevelItem(index));
    }
    SetChecked(IDC_CHANGER_ALL, ticked == usable);
    SetText(IDC_CHANGER_COUNT, SafeFormat(m_countFormat, ticked));
}

void CSampleChangerDialog::changeEvent(QEvent* event) {
    CDialog::changeEvent(event);
    // Some desktops tell only the active window what the clipboard holds.
    if (event->type() == QEvent::ActivationChange && isVisible())
        UpdatePasteButton();
}

void CSampleChangerDialog::EditCell(QTreeWidgetItem* row, int column) {
    if (IsUsable(*row))
        m_editor->Edit(*row, column);
}

void CSampleChangerDialog::ApplyTemplate() {
    TSampleChangerSetup setup = DefaultSetup();
    setup.Template = GetText(IDC_CHANGER_TEMPLATE);
    ExpandSampleNameTemplate(setup, m_services.settings);
    setup.positions.resize(m_list.topLevelItemCount());
    ForEachUsableRow([&](QTreeWidgetItem& row, int index) { SetSample(row, setup.positions[index].name, ""); });
}

void CSampleChangerDialog::Paste() {
    const std::optional<std::string> text = GetClipboardText();
    if (!text)
        return UpdatePasteButton();
    const std::vector<TPastedRow> pasted = ParseClipboardRows(m_list.topLevelItemCount(), *text);
    ForEachUsableRow([&](QTreeWidgetItem& row, int index) {
        SetSample(row, pasted[index].name, pasted[index].comment.value_or(row.text(COLUMN_COMMENT).toStdString()));
        Tick(row, !pasted[index].name.empty());
    });
}
