#include "AlloysFixture.h"

#include <csignal>
#include <random>
#include <sys/resource.h>

using namespace AlloysDBSpace;

// One user at work: grades, standards and countries that share a handful of texts.
class CRandomEditor {
  public:
    CRandomEditor(AlloysDB& db, unsigned seed) : m_db(db), m_random(seed) {}

    void Edit() {
        switch (Below(10)) {
        case 0: // as the editor adds a grade: stored empty, then filled
            m_db.alloys.AddNew();
            return Expect(m_db.StoreAlloys());
        case 1:
            FillGrade(*m_db.alloys.AddNew());
            return Expect(m_db.StoreAll());
        case 2:
            return ChangeGrade();
        case 3:
            if (Alloy* alloy = Any(m_db.alloys)) {
                std::swap(alloy->name, alloy->description);
                Expect(m_db.Update(*alloy));
            }
            return;
        case 4:
            return Remove(m_db.alloys);
        case 5:
            return AddStandard();
        case 6:
            if (Standard* standard = Any(m_db.standards)) {
                standard->name = Text();
                standard->description = Text();
                standard->country = Any(m_db.countries);
                Expect(m_db.Update(*standard));
            }
            return;
        case 7:
            return Remove(m_db.standards);
        case 8:
            if (Country* country = Any(m_db.countries); country && !HasCountry("D"))
                country->name = "D", Expect(m_db.Update(*country));
            return;
        default:
            return Remove(m_db.countries);
        }
    }

  private:
    unsigned Below(unsigned count) { return m_random() % count; }
    std::string Text() { return std::vector<std::string>{"", "A", "B", "C", "Ä", "D"}[Below(6)]; }
    bool HasCountry(const std::string& name) { return m_db.countries.FindByName(name); }
    void Expect(const TStatus& status) { ASSERT_TRUE(status) << status.Error().text; }

    template<class TTable>
    typename TTable::Entity* Any(const TTable& table) {
        return table.Count() == 0 ? nullptr : std::to_address(table.begin()[Below(table.Count())]);
    }

    void FillGrade(Alloy& alloy) {
        alloy.name = Text();
        alloy.description = Text();
        alloy.elements.clear();
        for (int32_t number = 24; number < 28; number++)
            if (Below(2))
                alloy.elements.push_back({m_db.elements.FindByAtomicNumber(number), 0, Below(100) / 100.0});
    }

    void ChangeGrade() {
        Alloy* alloy = Any(m_db.alloys);
        if (!alloy)
            return;
        ResetAlloy(m_db, *alloy);
        FillGrade(*alloy);
        if (Standard* standard = Any(m_db.standards))
            standard->alloys.Add(*alloy);
        Expect(m_db.Transact([&] {
            const TStatus updated = m_db.Update(*alloy);
            return updated ? StoreAllStandardLinks(m_db) : updated;
        }));
    }

    // Sometimes something that was never stored goes with it, sometimes the user thinks again.
    void Remove(auto& table) {
        auto* entity = Any(table);
        if (!entity)
            return;
        table.Remove(*entity);
        if (Below(4) == 0)
            table.Add(*entity);
        Alloy* neverStored = m_db.alloys.AddNew();
        if (Standard* standard = Any(m_db.standards))
            standard->alloys.Add(*neverStored);
        m_db.alloys.Remove(*neverStored);
        Expect(m_db.Transact([&] {
            const TStatus stored = m_db.StoreAll();
            return stored ? StoreAllStandardLinks(m_db) : stored;
        }));
    }

    void AddStandard() {
        Standard& standard = *m_db.standards.AddNew();
        standard.name = Text();
        standard.description = Text();
        if (const std::string name = Text(); !name.empty() && !HasCountry(name)) {
            standard.country = m_db.countries.AddNew();
            standard.country->name = name;
        }
        // A grade that goes in the same moment.
        if (Alloy* alloy = Any(m_db.alloys)) {
            standard.alloys.Add(*alloy);
            if (Below(4) == 0)
                m_db.alloys.Remove(*alloy);
        }
        Expect(m_db.StoreAll());
    }

    AlloysDB& m_db;
    std::mt19937 m_random;
};

// Edits as programs make them that leave the counting of texts to the file's triggers.
static void EditByTriggersAlone(const std::filesystem::path& path, unsigned seed) {
    std::mt19937 random(seed);
    TResult<CDatabase> file = CDatabase::Open(path, EOpenDatabase::ReadWrite);
    ASSERT_TRUE(file);
    for (const char* text : {"A", "B", "C"})
        ASSERT_TRUE(file->Execute(SafeFormat("INSERT INTO Strings VALUES (NULL, '%s', 0)", text)));
    for (int edit = 0; edit < 20; edit++) {
        ASSERT_TRUE(file->Execute("INSERT INTO Alloys VALUES (NULL, NULL, NULL)"));
        ASSERT_TRUE(
            file->Execute(SafeFormat("UPDATE Alloys SET NameStrID = %d, DescriptionStrID = %d WHERE AlloyID = %d",
                                     random() % 3 + 1, random() % 3 + 1, random() % 20 + 1)));
    }
}

TEST(AlloysDB, RandomEditsLoseNothing) {
    // Thousands of transactions: where there is a disk in memory they need not wait for the real one.
    const std::filesystem::path memory = "/dev/shm";
    const std::filesystem::path folder =
        MakeFolderOfProcess(is_directory(memory) ? memory : std::filesystem::temp_directory_path());
    AlloysDB original;
    MakeDatabase(original, folder / "empty.db");
    for (unsigned seed = 0; seed < 300; seed++) {
        SCOPED_TRACE(seed);
        const auto path = folder / "edited.db";
        std::filesystem::copy_file(folder / "empty.db", path, std::filesystem::copy_options::overwrite_existing);
        if (seed % 2)
            EditByTriggersAlone(path, seed);

        AlloysDB db;
        ASSERT_TRUE(db.OpenAndLoad(path));
        CRandomEditor editor(db, seed);
        for (int edit = 0; edit < 60 && !HasFailure(); edit++)
            editor.Edit();
        ASSERT_EQ(Describe(db), DescribeFile(path));
        if (seed % 2)
            continue;
        TResult<CDatabase> file = CDatabase::Open(path, EOpenDatabase::ReadOnly);
        // Other programs delete a text when its count says that nobody uses it.
        TResult<CStatement> miscounted =
            file->Prepare("SELECT count(*) FROM Strings WHERE Counter == 0 OR Counter !="
                          " (SELECT count(*) FROM (SELECT NameStrID AS id FROM Alloys UNION ALL"
                          " SELECT DescriptionStrID FROM Alloys UNION ALL SELECT NameStrID FROM Standards UNION ALL"
                          " SELECT DescriptionStrID FROM Standards UNION ALL SELECT NameStrID FROM Countries)"
                          " WHERE id == StringID)");
        ASSERT_TRUE(miscounted && miscounted->Step());
        EXPECT_EQ(miscounted->GetInt(0), 0);
    }
}

// Two grades in a standard of a country.
static void MakeExample(const std::filesystem::path& path) {
    AlloysDB db;
    MakeDatabase(db, path);
    Standard& standard = *db.standards.AddNew();
    standard.name = "EN 10088";
    standard.country = db.countries.AddNew();
    standard.country->name = "Europe";
    standard.alloys.Add(AddAlloy(db, "1.4301", {{24, 0.175, 0.195}, {28, 0.08, 0.105}}));
    standard.alloys.Add(AddAlloy(db, "1.4404", {{24, 0.165, 0.185}, {42, 0.02, 0.025}}));
    ASSERT_TRUE(db.StoreAll());
}

static void Execute(const std::filesystem::path& path, const std::string& sql) {
    TResult<CDatabase> file = CDatabase::Open(path, EOpenDatabase::ReadWrite);
    const TStatus done = file ? file->Execute(sql) : TStatus(file.Error());
    ASSERT_TRUE(done) << done.Error().text;
}

TEST(AlloysDB, FailedWriteCanBeRepeatedOrUndone) {
    struct TCase {
        const char* name;
        std::function<void(AlloysDB&)> edit; // something in it meets the file's refusal
        std::function<TStatus(AlloysDB&)> write;
    };
    const TCase cases[] = {
        {"new grade with new element, country and standard",
         [](AlloysDB& db) {
             Element& element = *db.elements.AddNew();
             element.name = "Xx", element.fullName = "Exium", element.atomicNumber = 120;
             Standard& standard = *db.standards.AddNew();
             standard.name = "EN 10095";
             standard.country = db.countries.AddNew();
             standard.country->name = "Norway";
             standard.alloys.Add(AddAlloy(db, "good", {{120, 0, 0.1}}));
             standard.alloys.Add(AddAlloy(db, "refused", {{120, 0, 0.5}}));
         },
         [](AlloysDB& db) { return db.StoreAll(); }},
        {"changed grade",
         [](AlloysDB& db) {
             Alloy& alloy = *db.alloys.FindByName("1.4404");
             ResetAlloy(db, alloy);
             alloy.name = "1.4301";
             alloy.elements = {{db.elements.FindByName("Fe"), 0, 0.5}};
         },
         [](AlloysDB& db) {
             return db.Transact([&] {
                 const TStatus links = StoreAllStandardLinks(db);
                 return links ? UpdateAlloys(db, {db.alloys.begin()[0].get(), db.alloys.begin()[1].get()}) : links;
             });
         }},
        {"removals together with a new grade",
         [](AlloysDB& db) {
             db.alloys.Remove(*db.alloys.FindByName("1.4301"));
             db.countries.Remove(*db.countries.FindByName("Europe"));
             db.elements.Remove(*db.elements.FindByName("Mo"));
             AddAlloy(db, "refused", {{26, 0, 0.5}});
         },
         [](AlloysDB& db) {
             return db.Transact([&] {
                 const TStatus countries = db.StoreCountries();
                 const TStatus elements = countries ? db.StoreElements() : countries;
                 return elements ? db.StoreAlloys() : elements;
             });
         }},
    };
    const CTemporaryFolder folder;
    const auto path = folder / "example.db";
    for (const TCase& entry : cases)
        for (const bool undo : {false, true}) {
            SCOPED_TRACE(std::string(entry.name) + (undo ? ", undone" : ", repeated"));
            MakeExample(path);
            Execute(path, "CREATE TRIGGER Full BEFORE INSERT ON AlloysElements WHEN NEW.MaxConcentration == 0.5"
                          " BEGIN SELECT RAISE(ABORT, 'the disk is full'); END");
            AlloysDB db;
            ASSERT_TRUE(db.OpenAndLoad(path));
            const std::string before = Describe(db);
            const std::vector<const Alloy*> addresses = {db.alloys.begin()[0].get(), db.alloys.begin()[1].get()};
            entry.edit(db);
            const std::string wanted = Describe(db);

            const TStatus written = entry.write(db);
            ASSERT_FALSE(written);
            EXPECT_EQ(written.Error().text, "the disk is full");
            EXPECT_EQ(DescribeFile(path), before);
            EXPECT_EQ(Describe(db), wanted);

            Execute(path, "DROP TRIGGER Full");
            if (undo) {
                ASSERT_TRUE(db.UndoChanges());
                EXPECT_EQ(Describe(db), before);
                EXPECT_EQ(db.alloys.begin()[0].get(), addresses[0]);
                EXPECT_EQ(db.alloys.begin()[1].get(), addresses[1]);
                ASSERT_TRUE(db.StoreAll());
                EXPECT_EQ(DescribeFile(path), before);
            } else {
                ASSERT_TRUE(entry.write(db));
                EXPECT_EQ(DescribeFile(path), Describe(db));
                EXPECT_NE(DescribeFile(path), before);
            }
        }
}

// The example, opened.
class AlloysDBExample : public testing::Test {
  protected:
    void SetUp() override {
        MakeExample(m_path);
        ASSERT_TRUE(m_db.OpenAndLoad(m_path));
        m_before = Describe(m_db);
    }

    const CTemporaryFolder m_folder;
    const std::filesystem::path m_path = m_folder / "example.db";
    AlloysDB m_db;
    std::string m_before;
};

// The engine keeps the changed pages in memory: a disk that is full is noticed by the commit.
TEST_F(AlloysDBExample, FailedCommitIsAFailure) {
    for (int i = 0; i < 300; i++)
        AddAlloy(m_db, "grade " + std::to_string(i), {{26, 0.9, 1}});

    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full{std::filesystem::file_size(m_path), usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const TStatus stored = m_db.StoreAll();
    setrlimit(RLIMIT_FSIZE, &usual);

    EXPECT_FALSE(stored);
    EXPECT_EQ(DescribeFile(m_path), m_before);
    ASSERT_TRUE(m_db.StoreAll());
    EXPECT_EQ(DescribeFile(m_path), Describe(m_db));
}

TEST_F(AlloysDBExample, ListsCannotChangeWhileTheyAreWritten) {
    ASSERT_TRUE(m_db.Transact([&]() -> TStatus {
        EXPECT_EQ(m_db.alloys.AddNew(), nullptr);
        EXPECT_FALSE(m_db.alloys.Remove(*m_db.alloys.FindByName("1.4301")));
        EXPECT_FALSE(m_db.standards.begin()[0]->alloys.RemoveAll());
        return {};
    }));
    EXPECT_EQ(Describe(m_db), m_before);
}

// Its limits would belong to no grade, and nobody could open the file again.
TEST_F(AlloysDBExample, DeletedGradeIsNotWritten) {
    Alloy& alloy = *m_db.alloys.FindByName("1.4404");
    m_db.alloys.Remove(alloy);
    EXPECT_FALSE(m_db.Transact([&] {
        const TStatus stored = m_db.StoreAlloys();
        return stored ? m_db.Update(alloy) : stored;
    }));
    EXPECT_EQ(DescribeFile(m_path), m_before);
}

TEST(AlloysDB, RecreateEmptiesAnyDatabase) {
    const CTemporaryFolder folder;
    const auto path = folder / "any.db";
    for (const bool existing : {false, true}) {
        SCOPED_TRACE(existing);
        if (existing)
            Execute(path, "CREATE TABLE \"two words\" (a INTEGER PRIMARY KEY AUTOINCREMENT);"
                          "CREATE TABLE \"x\"\"; DROP TABLE y; --\" (a); INSERT INTO \"two words\" VALUES (NULL);");
        AlloysDB db;
        MakeDatabase(db, path);
        EXPECT_EQ(DescribeFile(path), Describe(db));
        EXPECT_EQ(db.elements.Count(), 109u);
    }
    TResult<CDatabase> file = CDatabase::Open(path, EOpenDatabase::ReadOnly);
    for (const auto& [query, answer] : {std::pair("SELECT count(*) FROM sqlite_master WHERE name LIKE '% %'", "0"),
                                        std::pair("PRAGMA encoding", "UTF-16le")}) {
        TResult<CStatement> statement = file->Prepare(query);
        ASSERT_TRUE(statement && statement->Step());
        EXPECT_EQ(statement->GetText(0), answer);
    }

    AlloysDB missing;
    EXPECT_FALSE(missing.OpenAndLoad(folder / "none.db"));
    EXPECT_FALSE(missing.OpenAndLoad(folder.Path()));
    EXPECT_FALSE(std::filesystem::exists(folder / "none.db"));
}

// Files that other programs have left with gaps.
TEST(AlloysDB, LoadsWhatDamagedFilesStillHold) {
    const struct {
        const char* damage;
        const char* found; // none: the file is refused
    } cases[] = {
        {"UPDATE Standards SET CountryID = 77", "standard EN 10088||- 1.4301| 1.4404|"},
        {"DELETE FROM Strings WHERE String = 'Europe'", "standard EN 10088||- 1.4301| 1.4404|"},
        {"DELETE FROM Strings WHERE String = '1.4301'", "grade | Cr 0.175000000-0.195000000"},
        {"DROP TRIGGER AlloysDelete; DELETE FROM Alloys WHERE AlloyID = 1", "standard EN 10088||Europe 1.4404|\n"},
        {"INSERT INTO AlloysElements VALUES (1, 500, 0, 1)", "grade 1.4301| Cr 0.175000000-0.195000000 Ni"},
        {"DROP TRIGGER AlloysDelete; DELETE FROM Alloys WHERE AlloyID = 2", nullptr},
        {"INSERT INTO AlloysElements VALUES (9, 24, 0, 1); INSERT INTO AlloysElements VALUES ('x', 24, 0, 1)", nullptr},
        {"DELETE FROM Alloys; INSERT INTO AlloysElements VALUES (0, 24, 0, 1)", nullptr},
        {"DROP TABLE StandardsAlloys", nullptr},
    };
    const CTemporaryFolder folder;
    const auto path = folder / "damaged.db";
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.damage);
        MakeExample(path);
        Execute(path, entry.damage);
        AlloysDB db;
        const TStatus opened = db.OpenAndLoad(path);
        EXPECT_EQ(opened.IsOk(), entry.found != nullptr);
        if (entry.found)
            EXPECT_NE(Describe(db).find(entry.found), std::string::npos) << Describe(db);
        else
            EXPECT_FALSE(opened.Error().text.empty());
    }
}

TEST_F(AlloysDBExample, OptimisingRemovesWhatNothingUses) {
    ASSERT_TRUE(OptimizeAlloysDB(m_db, true));
    EXPECT_EQ(m_db.standards.Count(), 1u);
    for (const char* name : {"1.4301", "1.4404"})
        m_db.alloys.Remove(*m_db.alloys.FindByName(name));
    ASSERT_TRUE(m_db.StoreAlloys());
    ASSERT_TRUE(OptimizeAlloysDB(m_db, true));
    EXPECT_EQ(m_db.standards.Count(), 0u);
    EXPECT_EQ(m_db.countries.Count(), 0u);
    EXPECT_EQ(DescribeFile(m_path), Describe(m_db));
}
