#pragma once

#include "products/ProductSettings.h"

#include <filesystem>
#include <span>
#include <string>
#include <vector>

// Which template a product's reports are saved and printed with: the built-in text report, or a file of the templates
// folder.

// Stands for the built-in text report where a path is expected.
constexpr const char* TEXT_TEMPLATE = "default.txt";
constexpr const char* TEXT_REPORT_EXTENSION = ".txt";

struct TReportTemplateInfo {
    bool isText = true;
    std::filesystem::path path; // whole, or TEXT_TEMPLATE
    std::string title;
    std::string extension; // with its point
    bool operator==(const TReportTemplateInfo&) const = default;
};

// Empty when the product has none.
std::filesystem::path GetReportTemplatePath(const CProductSettings& product);
void SetReportTemplatePath(CProductSettings& product, const std::filesystem::path& path);
// Whether its file exists is not looked at.
TReportTemplateInfo ReadReportTemplateInfo(const CProductSettings& product);

// The text report, then the files of the folder by their titles.
std::vector<TReportTemplateInfo> ListReportTemplates();
