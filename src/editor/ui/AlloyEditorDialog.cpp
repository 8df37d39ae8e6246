#include "editor/ui/AlloyEditorDialog.h"

#include "editor-resources/KezRes.h"
#include "editor/AlloyEdit.h"
#include "editor/ui/ElementsDialog.h"
#include "editor/ui/StandardPropertiesDialog.h"
#include "editor/ui/StandardsDialog.h"
#include "platform/ui/Application.h"
#include "platform/ui/QtText.h"

#include <QPlainTextEdit>
#include <QRegularExpression>

#include <algorithm>

namespace Kez {

static constexpr struct {
    int control;
    std::string TAlloyTexts::*text;
} FIELDS[] = {
    {IDC_ALLOY_NAME, &TAlloyTexts::name},
    {IDC_ALLOY_DESCRIPTION, &TAlloyTexts::description},
    {IDC_ALLOY_COMPOSITION, &TAlloyTexts::composition},
    {IDC_ALLOY_STANDARDS, &TAlloyTexts::standards},
};

static constexpr TDialogLayoutRow LAYOUT[] = {
    {IDC_ALLOY_NAME, DL_LEFT | DL_TOP | DL_SCALE_RIGHT},
    {IDC_ALLOY_DESCRIPTION, DL_LEFT | DL_TOP | DL_BOTTOM | DL_SCALE_RIGHT},
    {IDC_ALLOY_COMPOSITION_LABEL, DL_TOP | DL_SCALE_LEFT},
    {IDC_ALLOY_COMPOSITION, DL_TOP | DL_BOTTOM | DL_SCALE_LEFT | DL_SCALE_RIGHT},
    {IDC_ALLOY_WARNING, DL_BOTTOM | DL_SCALE_LEFT | DL_SCALE_RIGHT},
    {IDC_ALLOY_CHOOSE_ELEMENTS, DL_BOTTOM | DL_SCALE_RIGHT},
    {IDC_ALLOY_STANDARDS_LABEL, DL_TOP | DL_SCALE_LEFT},
    {IDC_ALLOY_STANDARDS, DL_TOP | DL_RIGHT | DL_BOTTOM | DL_SCALE_LEFT},
    {IDC_ALLOY_CHOOSE_STANDARDS, DL_RIGHT | DL_BOTTOM},
    {IDC_ALLOY_APPLY, DL_TOP | DL_RIGHT},
    {IDC_ALLOY_DISCARD, DL_TOP | DL_RIGHT},
    {IDC_ALLOY_PADLOCK, DL_TOP | DL_RIGHT},
};

CAlloyEditorDialog::CAlloyEditorDialog(QWidget* parent) : CDialog(IDD_ALLOY, parent) {
    m_layout.AddItems(*this, LAYOUT);
    setWhatsThis(QtText(CurrentResources().Popup(IDH_POPUP_ALLOY_PANE)));
    for (const auto& field : FIELDS)
        OnChange(field.control, [this] { MarkChanged(); });
    OnCommand(IDC_ALLOY_APPLY, [this] { m_db->ResolvePendingEdits(false); });
    OnCommand(IDC_ALLOY_DISCARD, [this] { m_db->ResolvePendingEdits(true); });
    OnCommand(IDC_ALLOY_CHOOSE_ELEMENTS, [this] { OnElements(); });
    OnCommand(IDC_ALLOY_CHOOSE_STANDARDS, [this] { OnStandards(); });
    LoadAlloy(nullptr, nullptr);
}

void CAlloyEditorDialog::LoadAlloy(COpenAlloysDb* db, Alloy* alloy) {
    m_db = alloy ? db : nullptr;
    m_alloy = alloy;
    const bool isWritable = m_db && m_db->IsWritable();
    for (const auto& field : FIELDS)
        SetReadOnly(field.control, !isWritable);
    Enable({IDC_ALLOY_CHOOSE_ELEMENTS, IDC_ALLOY_CHOOSE_STANDARDS}, isWritable);
    SetPicture(IDC_ALLOY_PADLOCK, m_db && !isWritable ? IDB_PADLOCK : 0);
    FillFields();
}

void CAlloyEditorDialog::FillFields() {
    TAlloyTexts texts;
    bool hasWarning = false;
    if (m_alloy) {
        const auto standards = m_db->Model().GetStandards(*m_alloy);
        texts = AlloyToTexts(*m_alloy, standards ? *standards : std::vector<Standard*>());
        hasWarning = std::ranges::any_of(m_alloy->elements,
                                         [](const AlloyElement& limit) { return limit.maxConcentration > 1; });
    }
    for (const auto& field : FIELDS)
        SetText(field.control, texts.*field.text);
    SetText(IDC_ALLOY_WARNING, hasWarning ? SafeFormat(LoadText(IDS_LIMIT_TOO_HIGH), "100") : "");
    Enable({IDC_ALLOY_APPLY, IDC_ALLOY_DISCARD}, false);
}

void CAlloyEditorDialog::MarkChanged() {
    if (m_db && m_db->BeginEdit(*this))
        Enable({IDC_ALLOY_APPLY, IDC_ALLOY_DISCARD});
}

bool CAlloyEditorDialog::ApplyOrDiscard(bool discard) {
    if (!discard) {
        TAlloyTexts texts;
        for (const auto& field : FIELDS)
            texts.*field.text = GetText(field.control);
        const auto error =
            ApplyAlloyEdit(*m_db, *m_alloy, texts, [this](const std::string& name) { return AskNewStandard(name); });
        if (error) {
            if (!error->reason.text.empty())
                m_db->Questions().Tell(error->reason);
            if (error->field != EEditField::None)
                FocusOn(FIELDS[static_cast<int>(error->field) - 1].control, error->first, error->last);
            return false;
        }
    }
    FillFields();
    return true;
}

Standard* CAlloyEditorDialog::AskNewStandard(const std::string& name) {
    CStandardPropertiesDialog dialog(Application().FrontWindow(), *m_db, nullptr, name);
    return dialog.DoModal() == IDOK ? dialog.GetStandard() : nullptr;
}

// The caret goes to the line after it.
void CAlloyEditorDialog::AppendLine(int field, std::string_view line) {
    auto* edit = Control<QPlainTextEdit>(field);
    QTextCursor cursor(edit->document());
    cursor.movePosition(QTextCursor::End);
    cursor.insertText((cursor.atBlockStart() ? QString() : QStringLiteral("\n")) + QtText(line) + u'\n');
    edit->setTextCursor(cursor);
}

void CAlloyEditorDialog::OnElements() {
    CElementsDialog dialog(window(), m_db->Model());
    connect(&dialog, &CElementsDialog::Added, this,
            [this](const std::string& line) { AppendLine(IDC_ALLOY_COMPOSITION, line); });
    auto* edit = Control<QPlainTextEdit>(IDC_ALLOY_COMPOSITION);
    const auto formerEnd = static_cast<int>(edit->toPlainText().size());
    dialog.DoModal();
    edit->setFocus(); // where the user goes on typing
    // Of the first new line, like "Co: < max", what a number has to replace.
    static const QRegularExpression placeholder(QStringLiteral("(?<=[:<>] )[^<>]+$"));
    if (const QTextCursor found = edit->document()->find(placeholder, formerEnd); !found.isNull())
        edit->setTextCursor(found);
}

void CAlloyEditorDialog::OnStandards() {
    CStandardsDialog dialog(window(), *m_db);
    connect(&dialog, &CStandardsDialog::Added, this,
            [this](const std::string& name) { AppendLine(IDC_ALLOY_STANDARDS, name); });
    dialog.DoModal();
    Control(IDC_ALLOY_STANDARDS)->setFocus();
}

void CAlloyEditorDialog::OnCancel() {
    if (m_db && m_db->HasPendingEdits())
        m_db->ResolvePendingEdits(true);
    else
        Q_EMIT Left();
}

} // namespace Kez
