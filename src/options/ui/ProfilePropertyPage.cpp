#include "options/ui/ProductPages.h"

#include "common/Ids.h"
#include "options/Ids.h"
#include "platform/ui/DialogTemplate.h"
#include "platform/ui/SafeFileDialog.h"
#include "profile/ProfileTexts.h"
#include "profile/ui/HardwareProfileDialog.h"

CProfilePropertyPage::CProfilePropertyPage(CSAPrefsDialog& dialog, CProductOptions& options)
    : CSAPrefsSubDlg(IDD_PAGE_PROFILE, IDS_PAGE_PROFILE, dialog), m_options(options) {
    SetDescriptionTabStop(*this, IDC_OWN_PROFILE_TEXT);
    Show({IDC_OWN_PROFILE_LOAD, IDC_OWN_PROFILE_TAKE, IDC_OWN_PROFILE_REMOVE}, options.IsMakersMode());
    ShowProfile();

    connect(&options, &CProductOptions::ProfileChanged, this, &CProfilePropertyPage::ShowProfile);
    OnCommand(IDC_OWN_PROFILE_LOAD, [this] { LoadProfile(); });
    OnCommand(IDC_OWN_PROFILE_TAKE,
              [this] { m_options.SetProfile(&m_options.Product().Settings().Workplace().GetCurrentProfile()); });
    OnCommand(IDC_OWN_PROFILE_REMOVE, [this] { m_options.SetProfile(nullptr); });
}

void CProfilePropertyPage::ShowProfile() {
    const THardwareProfile* profile = m_options.GetOwnProfile();
    SetText(IDC_OWN_PROFILE_TEXT, !profile                   ? LoadText(IDS_NO_OWN_PROFILE)
                                  : m_options.IsMakersMode() ? FormatProfileDescription(*profile, true)
                                                             : FormatInstrumentSummary(*profile));
    const bool mayHaveOne = !m_options.Product().IsDefaultProduct();
    Enable({IDC_OWN_PROFILE_LOAD, IDC_OWN_PROFILE_TAKE}, mayHaveOne);
    Enable({IDC_OWN_PROFILE_REMOVE}, mayHaveOne && profile);
}

void CProfilePropertyPage::LoadProfile() {
    CSafeFileDialog file(EFileDialog::Open, LoadText(IDS_PROFILE_FILE_EXTENSION), {}, LoadText(IDS_PROFILE_FILE_FILTER),
                         this);
    if (file.DoModal() != IDOK)
        return;
    if (const TResult<THardwareProfile> profile = LoadHardwareProfileFile(file.GetPathName()))
        m_options.SetProfile(&*profile);
    else
        Dialog().Services().questions.Tell({IDS_FILE_NOT_READ, {file.GetPathName().string(), profile.Error().text}});
}
