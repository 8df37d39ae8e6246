#include "Bench.h"

#include "platform/Files.h"
#include "refdata/ReferenceData.h"
#include "refdata/ReferenceDatabase.h"
#include "xraydata/WyvDatabase.h"
#include "xraydata/XRayDataFile.h"
#include "xraydata/XRayDatabase.h"

static const CBenchFile DataFile("wyv-bench-xraydata.db");
static const CBenchFile ReferenceFile("wyv-bench-reference.mdb");
static CWyvDatabase Database;
static std::string Elements;

static void WriteDataFile() {
    Need(WriteXRayDataFile(DataFile.path, MakeXRayDataSet({}, UsualTubeSetting())).IsOk());
}

static void ReadElements() {
    Elements = *ReadWholeFile(WYV_SOURCE_DIR "/data/elements.csv");
}

static void MakeDatabase() {
    Need(MakeReferenceDatabase(ReferenceFile.path, Elements).IsOk());
}

static void OpenDatabase() {
    Database = CWyvDatabase();
    ReadElements();
    MakeDatabase();
    Database = *CWyvDatabase::Open(ReferenceFile.path);
}

static const CBenchRow ReadDataSet("xraydata: data set of 1,750 lines read from its file", WriteDataFile,
                                   [] { Need(ReadXRayDataFile(DataFile.path).IsOk()); });

static const CBenchRow Load("xraydata: both data sets loaded from the default database", OpenDatabase,
                            [] { Need(LoadXRayDataSets(Database).IsOk()); });

static const CBenchRow FindLine("xraydata: a line found in the default database", OpenDatabase, [] {
    Need(FindRecord<TXrayRecord>(Database, "ANumb = ? AND Line = ?", {79, "LA1"}).has_value());
});

static const CBenchRow Make("xraydata: default database made", ReadElements, MakeDatabase);
