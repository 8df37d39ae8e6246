#include "ManyAlloys.h"

#include "alloys/AlloyRecognizer.h"

using namespace AlloysDBSpace;

static const CBenchFile databaseFile("wyv-bench-alloys.db");

static void MakeDatabase() {
    MakeManyAlloys(databaseFile.path);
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
