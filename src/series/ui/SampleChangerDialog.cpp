#include "series/ui/SampleChangerDialog.h"

#include "common/UserSettings.h"
#include "common/ui/BalloonMsg.h"
#include "common/ui/ClipboardText.h"
#include "common/ui/HotEdit.h"
#include "series/Ids.h"
#include "series/PastedRows.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"

#include <algorithm>
#include <tuple>

static constexpr int COLUMN_NUMBER = 1;

CSampleChangerDialog::CSampleChangerDialog(QWidget* parent, const TServices& services)
    : CRunSetupDialog(IDD_SAMPLE_CHANGER, parent, services,
                      {IDS_CHANGER_POSITION, IDS_SAMPLE_NAME_COLUMN, IDS_SAMPLE_COMMENT_COLUMN}) {
    m_list.headerItem()->setTextAlignment(COLUMN_NUMBER, Qt::AlignCenter);
    OnCommand(IDC_CHANGER_APPLY_TEMPLATE, [this] { ApplyTemplate(); });
    EnterPresses(IDC_CHANGER_APPLY_TEMPLATE, {IDC_CHANGER_TEMPLATE}); // not Start, before the names are there
    OnCommand(IDC_CHANGER_AUTO_FILL, [this] {
        if (IsChecked(IDC_CHANGER_AUTO_FILL))
            ApplyTemplate();
    });
    OnCommand(IDC_CHANGER_CLEAR, [this] {
        ForEachUsableRow([](QTreeWidgetItem& row, int) {
            SetSample(row, "", "");
            Tick(row, false);
        });
    });
}

bool CSampleChangerDialog::IsEditable(const QTreeWidgetItem& row) const {
    return row.flags().testFlag(Qt::ItemIsUserCheckable);
}

template<class TVisit>
void CSampleChangerDialog::ForEachUsableRow(TVisit visit) {
    m_editor->Commit();
    for (int index = 0; index < m_list.topLevelItemCount(); ++index)
        if (QTreeWidgetItem& row = *m_list.topLevelItem(index); IsEditable(row))
            visit(row, index);
}

TSampleChangerSetup CSampleChangerDialog::DefaultSetup() const {
    TSampleChangerSetup setup;
    setup.Reset(m_services.workplace.GetCurrentProfile(), m_services.settings);
    return setup;
}

void CSampleChangerDialog::ShowSetup(bool restoresDefaults) {
    const TSampleChangerSetup setup =
        restoresDefaults ? DefaultSetup()
                         : LoadSampleChangerSettings(m_services.workplace.GetCurrentProfile(), m_services.settings);
    m_editor->Cancel();
    m_list.clear();
    for (const TSampleChangerPosition& position : setup.positions) {
        auto* row = new QTreeWidgetItem(&m_list);
        row->setText(COLUMN_NUMBER, position.unavailable ? QStringLiteral("x") : QString::number(position.index + 1));
        if (position.unavailable) {
            row->setFlags(row->flags() & ~Qt::ItemIsUserCheckable);
        } else {
            SetSample(*row, position.name, position.comment);
            Tick(*row, position.occupied);
        }
    }
    m_list.setCurrentItem(m_list.topLevelItem(0));
    SetText(IDC_CHANGER_TEMPLATE, setup.Template);
    SetChecked(IDC_CHANGER_AUTO_FILL, setup.AutoFill);
    ShowOptions(setup.Run);
    UpdateCheckedCount();
    if (restoresDefaults)
        return;
    if (setup.AutoFill)
        ApplyTemplate(ETypedNames::Keep);
    m_opened = ReadSetup().positions;
}

TSampleChangerSetup CSampleChangerDialog::ReadSetup() {
    TSampleChangerSetup setup = DefaultSetup();
    ForEachUsableRow([&](const QTreeWidgetItem& row, size_t index) {
        if (index >= setup.positions.size())
            return; // the instrument was lost meanwhile
        TSampleChangerPosition& position = setup.positions[index];
        position.occupied = IsTicked(row);
        position.name = NameIn(row);
        position.comment = CommentIn(row);
    });
    setup.Template = GetText(IDC_CHANGER_TEMPLATE);
    setup.AutoFill = IsChecked(IDC_CHANGER_AUTO_FILL);
    return setup;
}

std::optional<TSampleRun> CSampleChangerDialog::ReadSamples() {
    TSampleRun run = ReadSetup().MakeRun();
    if (!run.samples.empty())
        return run;
    ShowFieldError(m_list, IDS_CHANGER_NEEDS_SAMPLES);
    return std::nullopt;
}

TStatus CSampleChangerDialog::StoreSetup(const TSampleRun& run) {
    TSampleChangerSetup setup = ReadSetup();
    setup.Run = run.options;
    return SaveSampleChangerSettings(m_services.settings, setup);
}

void CSampleChangerDialog::ApplyTemplate(ETypedNames typed) {
    TSampleChangerSetup setup = DefaultSetup();
    setup.Template = GetText(IDC_CHANGER_TEMPLATE);
    ExpandSampleNameTemplate(setup, m_services.settings);
    setup.positions.resize(m_list.topLevelItemCount());
    ForEachUsableRow([&](QTreeWidgetItem& row, int index) {
        const std::string name = NameIn(row);
        if (typed == ETypedNames::Replace || name.empty() || IsNameFromTemplate(name, setup.Template, index))
            SetSample(row, setup.positions[index].name, typed == ETypedNames::Keep ? CommentIn(row) : "");
    });
}

// Names are work, and whoever only has to choose another product first comes back to them.
void CSampleChangerDialog::OnCancel() {
    const auto texts = [](const TSampleChangerPosition& position) { return std::tie(position.name, position.comment); };
    if (!std::ranges::equal(ReadSetup().positions, m_opened, {}, texts, texts)) {
        const EAnswer answer =
            m_services.questions.Ask({IDS_ASK_KEEP_SAMPLES, {}, EIcon::Question}, EButtons::YesNoCancel);
        if (answer == EAnswer::Cancel)
            return;
        const TRunOptions options = LoadRunOptions(m_services.settings.Section(CHANGER_SECTION));
        if (const TStatus stored = answer == EAnswer::Yes ? StoreSetup({.options = options}) : TStatus(); !stored)
            return m_services.questions.Tell(stored.Error());
    }
    CRunSetupDialog::OnCancel();
}

void CSampleChangerDialog::OnPaste() {
    const std::vector<TPastedRow> pasted =
        ParseClipboardRows(m_list.topLevelItemCount(), GetClipboardText().value_or(""));
    ForEachUsableRow([&](QTreeWidgetItem& row, int index) {
        SetSample(row, pasted[index].name, pasted[index].comment.value_or(CommentIn(row)));
        Tick(row, !pasted[index].name.empty());
    });
}
