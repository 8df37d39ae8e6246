#include "platform/Database.h"
#include "platform/Files.h"
#include "platform/Ids.h"
#include "platform/Resources.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

static std::string FirstText(CDatabase& database, std::string_view sql) {
    TResult<CStatement> statement = database.Prepare(sql);
    const TResult<bool> row = statement ? statement->Step() : statement.Error();
    return row && *row ? statement->GetText(0) : "none";
}

TEST(Database, KeepsValuesOfEveryKind) {
    const CTemporaryFolder folder;
    for (const auto& [mode, encoding] :
         {std::pair{EOpenDatabase::Create, "UTF-8"}, {EOpenDatabase::CreateUtf16, "UTF-16le"}}) {
        const auto path = folder / encoding;
        TResult<CDatabase> database = CDatabase::Open(path, mode);
        ASSERT_TRUE(database) << database.Error().text;
        ASSERT_TRUE(database->Execute("CREATE TABLE \"T\" (i, r, t, b, n); CREATE INDEX x ON T (i)"));
        TResult<CStatement> insert = database->Prepare("INSERT INTO T VALUES (?, ?, ?, ?, ?)");
        ASSERT_TRUE(insert) << insert.Error().text;
        insert->Bind(1, INT64_C(5000000000));
        insert->Bind(2, 0.1);
        insert->Bind(3, "Проба ‰ Ω");
        insert->BindBlob(4, std::string_view("\0\xFF", 2));
        insert->Bind(5, std::string_view());
        ASSERT_TRUE(insert->Run());
        insert->BindNull(5);
        ASSERT_TRUE(insert->Run());
        EXPECT_EQ(database->LastInsertId(), 2);
        database->Close();

        database = CDatabase::Open(path, EOpenDatabase::ReadOnly);
        ASSERT_TRUE(database);
        EXPECT_EQ(FirstText(*database, "PRAGMA encoding"), encoding);
        TResult<CStatement> select = database->Prepare("SELECT * FROM T ORDER BY rowid");
        ASSERT_TRUE(select);
        ASSERT_TRUE(*select->Step());
        EXPECT_EQ(select->GetInt64(0), INT64_C(5000000000));
        EXPECT_EQ(select->GetDouble(1), 0.1);
        EXPECT_EQ(select->GetText(2), "Проба ‰ Ω");
        EXPECT_EQ(select->GetBlob(3), std::string_view("\0\xFF", 2));
        EXPECT_FALSE(select->IsNull(4));
        ASSERT_TRUE(*select->Step());
        EXPECT_TRUE(select->IsNull(4));
        EXPECT_EQ(select->GetText(4), "");
        EXPECT_FALSE(*select->Step());
        EXPECT_FALSE(database->Execute("DELETE FROM T"));
    }
}

TEST(Database, CanReplaceAnotherWhole) {
    const CTemporaryFolder folder;
    const auto path = folder / "a.db";
    for (const char* text : {"old", "new"}) {
        CReplacementFile file;
        ASSERT_TRUE(file.Create(path));
        TResult<CDatabase> database = CDatabase::Open(file.TemporaryPath(), EOpenDatabase::CreateUtf16);
        ASSERT_TRUE(database) << database.Error().text;
        ASSERT_TRUE(database->Execute("CREATE TABLE T AS SELECT '" + std::string(text) + "'"));
        database->Close();
        ASSERT_TRUE(file.Commit());
        database = CDatabase::Open(path, EOpenDatabase::ReadOnly);
        ASSERT_TRUE(database) << database.Error().text;
        EXPECT_EQ(FirstText(*database, "SELECT * FROM T"), text);
        EXPECT_EQ(FirstText(*database, "PRAGMA encoding"), "UTF-16le");
    }
}

TEST(Database, RefusesWhatIsNone) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(ReplaceWholeFile(folder / "text.db", std::string(5000, 'x')));
    EXPECT_EQ(CDatabase::Open(folder / "text.db", EOpenDatabase::ReadWrite).Error().code, ERROR_DAMAGED);
    EXPECT_EQ(CDatabase::Open(folder / "none.db", EOpenDatabase::ReadWrite).Error().code, ERROR_FILE_MISSING);
    EXPECT_EQ(CDatabase::Open("", EOpenDatabase::Create).Error().code, ERROR_FILE_MISSING);
    EXPECT_FALSE(CDatabase::Open(folder.Path(), EOpenDatabase::Create));

    CDatabase closed;
    EXPECT_FALSE(closed.Execute("SELECT 1"));
    EXPECT_FALSE(closed.Prepare("SELECT 1"));
    EXPECT_FALSE(CStatement().Step());
    TResult<CDatabase> database = CDatabase::OpenInMemory();
    EXPECT_NE(database->Execute("SELECT * FROM Nowhere").Error().text.find("Nowhere"), std::string::npos);
}

TEST(Database, TellsThatItsFileIsNoLongerThere) {
    const CTemporaryFolder folder;
    TResult<CDatabase> database = CDatabase::Open(folder / "a.db", EOpenDatabase::Create);
    ASSERT_TRUE(database && database->Execute("CREATE TABLE T (X)"));
    std::filesystem::rename(folder / "a.db", folder / "b.db");
    EXPECT_EQ(database->Execute("INSERT INTO T VALUES (1)").Error().text, LoadText(IDS_DATABASE_MOVED));
}

TEST(Database, ReadsNoViewInPlaceOfATable) {
    const CTemporaryFolder folder;
    const auto path = folder / "a.db";
    {
        TResult<CDatabase> made = CDatabase::Open(path, EOpenDatabase::Create);
        ASSERT_TRUE(made->Execute("CREATE TABLE T (a); INSERT INTO T VALUES (1); CREATE VIEW Endless AS WITH RECURSIVE "
                                  "n(a) AS (SELECT 1 UNION ALL SELECT a + 1 FROM n) SELECT a FROM n ORDER BY a;"
                                  "CREATE TRIGGER Count AFTER INSERT ON T BEGIN UPDATE T SET a = a + 1; END"));
    }
    const CDatabase database = std::move(*CDatabase::Open(path, EOpenDatabase::ReadWrite));
    EXPECT_EQ(database.Prepare("SELECT * FROM Endless").Error().code, ERROR_DAMAGED);
    EXPECT_EQ(database.Prepare("SELECT * FROM T WHERE a IN (SELECT a FROM Endless)").Error().code, ERROR_DAMAGED);
    // The view does no harm to the rest, and triggers work.
    EXPECT_TRUE(database.Prepare("SELECT * FROM T"));
    CDatabase changed = std::move(*CDatabase::Open(path, EOpenDatabase::ReadWrite));
    ASSERT_TRUE(changed.Prepare("INSERT INTO T VALUES (7)")->Run());
    EXPECT_EQ(FirstText(changed, "SELECT max(a) FROM T"), "8");
}

TEST(Transaction, TakesEverythingBackWithoutCommit) {
    CDatabase database = std::move(*CDatabase::OpenInMemory());
    ASSERT_TRUE(database.Execute("CREATE TABLE T (a UNIQUE)"));
    {
        CTransaction transaction(database);
        ASSERT_TRUE(database.Execute("INSERT INTO T VALUES (1)"));
        // A second one inside fails and leaves the first alone.
        {
            CTransaction inner(database);
            EXPECT_FALSE(inner.Status());
            EXPECT_FALSE(inner.Commit());
        }
        EXPECT_FALSE(Transact(database, [] {
            ADD_FAILURE() << "work outside a transaction";
            return TStatus();
        }));
        EXPECT_EQ(FirstText(database, "SELECT count(*) FROM T"), "1");
    }
    EXPECT_EQ(FirstText(database, "SELECT count(*) FROM T"), "0");
    CTransaction transaction(database);
    ASSERT_TRUE(database.Execute("INSERT INTO T VALUES (1)"));
    EXPECT_TRUE(transaction.Commit());
    EXPECT_FALSE(transaction.Commit());
    EXPECT_EQ(FirstText(database, "SELECT count(*) FROM T"), "1");
}

TEST(Database, QuotesNames) {
    EXPECT_EQ(QuoteIdentifier("a\"; DROP"), "\"a\"\"; DROP\"");
}
