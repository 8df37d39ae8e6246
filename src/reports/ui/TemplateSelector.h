#pragma once

#include "platform/ui/Dialog.h"
#include "products/Product.h"
#include "reports/ReportTemplates.h"
#include "services/Services.h"

class QTreeWidget;

// Stores the chosen template in the product and ends with IDOK.
class CReportTemplateSelectorDialog : public CDialog {
  public:
    CReportTemplateSelectorDialog(QWidget* parent, CQuestions& questions, CProduct& product);

  private:
    // From the folder as it is now.
    void FillList(const std::filesystem::path& selected);
    const TReportTemplateInfo* Selected() const;
    void UpdateButtons();
    void Select();
    void Edit();

    CQuestions& m_questions;
    CProduct& m_product;
    std::vector<TReportTemplateInfo> m_templates;
    QTreeWidget& m_list;
};

// Asks for the right to change products first. True when a template was chosen.
bool ChooseReportTemplate(QWidget* parent, const TServices& services, CProduct& product);

// How the desktop calls and shows files with this extension.
std::string FileTypeName(std::string_view extension);
QIcon FileTypeIcon(std::string_view extension);
