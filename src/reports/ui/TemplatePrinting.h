#pragma once

#include <filesystem>
#include <string>

class CReportSession;
class QWidget;

// Printing of reports that come from a template. They are filled into a temporary folder of their own, which only the
// user can read. The user is told of every failure.

// A web page is printed by this program, after the print dialog. RTF goes to an office program and the default printer.
void ShellPrint(QWidget* parent, const CReportSession& session);

// Asks first, unless the user has had enough of that. The program goes on by itself, so its file stays until the next
// start of this one.
void PrintThroughOfficeProgram(QWidget* parent, const CReportSession& session, const std::filesystem::path& program,
                               const std::string& printer);
