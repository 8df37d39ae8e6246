#pragma once

#include "platform/Files.h"
#include "platform/Resources.h"
#include "platform/ui/HelpWindow.h"
#include "platform/ui/QtText.h"

#include <QRegularExpression>

#include <gtest/gtest.h>

#include <map>
#include <set>

// The pages of a help folder by their names, each in one line.
inline std::map<std::string, QString> ReadHelpPages(const std::filesystem::path& folder) {
    std::map<std::string, QString> pages;
    for (const auto& file : std::filesystem::directory_iterator(folder))
        if (const TResult<std::string> text = ReadWholeFile(file.path()); text && file.path().extension() == ".html")
            pages[file.path().stem().string()] = QtText(*text).simplified();
    return pages;
}

// The contents list every page once, and every topic and every link leads to a page.
inline void ExpectSoundHelp(const CResourceLibrary& library, const std::filesystem::path& folder) {
    const std::map<std::string, QString> pages = ReadHelpPages(folder);
    std::multiset<std::string> listed;
    for (const THelpPage& page : HelpPages(folder)) {
        EXPECT_FALSE(page.title.isEmpty()) << page.name.toStdString() << " is missing, or has no title";
        listed.insert(page.name.toStdString());
    }
    for (const auto& [topic, page] : library.HelpPages())
        EXPECT_TRUE(pages.contains(std::string(page))) << "topic " << topic << " has no page " << page;
    const QRegularExpression link(QStringLiteral("href=\"(.*?)\""));
    for (const auto& [name, text] : pages) {
        EXPECT_EQ(listed.count(name), 1u) << name << " in contents.txt";
        for (const QRegularExpressionMatch& match : link.globalMatch(text))
            EXPECT_TRUE(std::filesystem::exists(folder / match.captured(1).toStdString()))
                << name << " links to " << match.captured(1).toStdString();
    }
}

// Adds the way to each item, written as the help does: "File &gt; Open". The places of lists, like that of the recent
// files, have no way.
inline void CollectMenuWays(std::span<const TMenuItem> items, const QString& above, const std::set<int>& lists,
                            QStringList& ways) {
    static const QRegularExpression notOfName(QStringLiteral("&|\\.\\.\\.|\t.*"));
    for (const TMenuItem& item : items) {
        if (!item.text || lists.contains(item.command))
            continue;
        const QString name = QtText(item.text).remove(notOfName);
        const bool isShown = !name.startsWith(u'@');
        if (isShown)
            ways << above + name;
        CollectMenuWays({item.items, item.itemCount}, isShown ? above + name + QStringLiteral(" &gt; ") : above, lists,
                        ways);
    }
}

// The help names every command of the menus, in bold or as a link, and no way through the menus that is not there.
inline void ExpectHelpKnowsMenus(const CResourceLibrary& library, const std::filesystem::path& folder,
                                 std::initializer_list<int> menus, const std::set<int>& lists) {
    QStringList ways;
    for (const int menu : menus)
        CollectMenuWays(library.Menu(menu)->items, {}, lists, ways);
    const QString step = QStringLiteral(" &gt; ");
    const QRegularExpression marked(QStringLiteral("<(?:b|a [^>]*)>(.*?)</"));
    QStringList named;
    for (const auto& [name, text] : ReadHelpPages(folder))
        for (const QRegularExpressionMatch& match : marked.globalMatch(text)) {
            const QString way = match.captured(1);
            EXPECT_TRUE(!way.contains(step) || ways.contains(way)) << name << ": no command " << way.toStdString();
            named << way.split(step);
        }
    for (const QString& way : ways)
        EXPECT_TRUE(named.contains(way.section(step, -1))) << "the help lacks " << way.toStdString();
}
