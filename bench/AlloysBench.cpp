#include "Bench.h"

#include "alloys/AlloyEdits.h"
#include "alloys/AlloyRecognizer.h"

#include <random>

using namespace AlloysDBSpace;

static const CBenchFile databaseFile("wyv-bench-alloys.db");

// 10,000 grades of nine metals, with eight to twelve limits each, in 300 standards.
static void MakeDatabase() {
    AlloysDB db;
    Need(db.Recreate(databaseFile.path).IsOk());
    Need(InitNewDatabase(db, EDbType::System).IsOk());
    for (int i = 0; i < 300; i++)
        db.standards.AddNew()->name = "Standard " + std::to_string(i);
    std::mt19937 random(1);
    const int bases[] = {26, 26, 26, 26, 28, 29, 13, 22, 27};
    const int others[] = {6, 14, 15, 16, 24, 25, 28, 29, 40, 41, 42, 50, 74};
    for (int i = 0; i < 10000; i++) {
        Alloy& alloy = *db.alloys.AddNew();
        alloy.name = "Grade " + std::to_string(i);
        alloy.description = "UNS S" + std::to_string(i * 7);
        const int base = bases[random() % std::size(bases)];
        alloy.elements.push_back({db.elements.FindByAtomicNumber(base), 0.6, 0.9});
        for (const int number : others)
            if (number != base && random() % 4) {
                const double low = number < 20 ? 0 : random() % 20 / 100.0;
                alloy.elements.push_back({db.elements.FindByAtomicNumber(number), low, low + 0.02});
            }
        db.standards.begin()[random() % 300]->alloys.Add(alloy);
    }
    Need(db.StoreAll().IsOk());
}

static std::unique_ptr<AlloysDB> openDatabase;

static void OpenDatabase() {
    MakeDatabase();
    openDatabase = std::make_unique<AlloysDB>();
    Need(openDatabase->OpenAndLoad(databaseFile.path).IsOk());
}

static const CBenchRow open("alloys: database of 10,000 grades opened", MakeDatabase, [] {
    AlloysDB db;
    Need(db.OpenAndLoad(databaseFile.path).IsOk());
});
static const CBenchRow recognise("alloys: one composition among 10,000 grades", OpenDatabase, [] {
    const std::vector<TElementValuePair> steel = {{24, 0.182, 0.001}, {25, 0.016, 0.001}, {26, 0.707, 0.002},
                                                  {28, 0.081, 0.001}, {29, 0.004, 0.001}, {42, 0.003, 0.001}};
    Need(MatchAlloyGrades(*openDatabase, {}, steel).size() == 200);
});
static const CBenchRow update("alloys: one of 10,000 grades changed and stored", OpenDatabase, [] {
    Alloy& alloy = **openDatabase->alloys.begin();
    alloy.name = alloy.name == "304" ? "304L" : "304";
    Need(openDatabase->Update(alloy).IsOk());
});
