#pragma once

#include "reports/WebArchive.h"
#include "reports/ui/PrinterJob.h"

#include <QTextDocument>
#include <QTransform>

#include <filesystem>

// Prints an HTML or MHT file, as far as Qt's text documents understand it. Nothing is fetched from the network.
class CWebPagePrint : public CPrinterJob, private QTextDocument {
  public:
    // Pictures that the file does not hold itself are looked for in the folders, in their order.
    CWebPagePrint(std::string_view file, std::vector<std::filesystem::path> folders);

  protected:
    int BeginPrinting(QPainter& painter, const QRect& area) override;
    void PrintPage(QPainter& painter, int page) override;

  private:
    QVariant loadResource(int type, const QUrl& address) override;
    std::optional<std::string> ReadResource(const QUrl& address) const;

    TWebArchive m_archive;
    std::vector<std::filesystem::path> m_folders;
    QTransform m_toPaper;
};
