#pragma once

#include <string_view>

namespace AlloysDBSpace {

// The schema of every alloys database. Other programs read and write these files: it never changes.
// A text is stored once and counts the columns that refer to it; the triggers delete it when the count falls to 0.
inline constexpr std::string_view ALLOYSDB_CREATE = R"sql(-- PRAGMA encoding = "UTF-16";

CREATE TABLE DBProperties (
  Name VARCHAR(32) NOT NULL UNIQUE,
  Value VARCHAR(32) NOT NULL
);

--
CREATE TABLE Alloys (
  AlloyID INTEGER PRIMARY KEY,
  NameStrID INTEGER,
  DescriptionStrID INTEGER
);
CREATE INDEX AlloyNameIndex ON Alloys (NameStrID);
CREATE INDEX AlloyDescriptionIndex ON Alloys (DescriptionStrID);
CREATE TRIGGER AlloysInsert AFTER INSERT ON Alloys
BEGIN
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.NameStrID;
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.DescriptionStrID;
END;
CREATE TRIGGER AlloysDelete AFTER DELETE ON Alloys
BEGIN
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.NameStrID;
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.DescriptionStrID;
  DELETE FROM AlloysElements WHERE AlloyID == OLD.AlloyID;
  DELETE FROM StandardsAlloys WHERE AlloyID == OLD.AlloyID;
END;
CREATE TRIGGER AlloysNameStrIDUpdate AFTER UPDATE OF NameStrID ON Alloys
WHEN NEW.NameStrID != OLD.NameStrID
BEGIN
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.NameStrID;
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.NameStrID;
END;
CREATE TRIGGER AlloysDescriptionStrIDUpdate AFTER UPDATE OF DescriptionStrID ON Alloys
WHEN NEW.DescriptionStrID != OLD.DescriptionStrID
BEGIN
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.DescriptionStrID;
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.DescriptionStrID;
END;

--
CREATE TABLE Countries (
  CountryID INTEGER PRIMARY KEY,
  NameStrID INTEGER NOT NULL
);
CREATE UNIQUE INDEX CountriesNameStrIDIndex ON Countries (NameStrID);
CREATE TRIGGER CountriesInsert AFTER INSERT ON Countries
BEGIN
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.NameStrID;
END;
CREATE TRIGGER CountriesDelete AFTER DELETE ON Countries
BEGIN
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.NameStrID;
  UPDATE Standards SET CountryID = NULL WHERE CountryID == OLD.CountryID;
END;
CREATE TRIGGER CountriesNameStrIDUpdate AFTER UPDATE OF NameStrID ON Countries
WHEN NEW.NameStrID != OLD.NameStrID
BEGIN
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.NameStrID;
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.NameStrID;
END;

--
CREATE TABLE Standards (
  StandardID INTEGER PRIMARY KEY,
  NameStrID INTEGER,
  DescriptionStrID INTEGER,
  CountryID INTEGER
);
CREATE INDEX StandardNameIndex ON Standards (NameStrID);
CREATE INDEX StandardDescriptionIndex ON Standards (DescriptionStrID);
CREATE INDEX StandardCountryIDIndex ON Standards (CountryID);
CREATE TRIGGER StandardsInsert AFTER INSERT ON Standards
BEGIN
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.NameStrID;
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.DescriptionStrID;
END;
CREATE TRIGGER StandardsDelete AFTER DELETE ON Standards
BEGIN
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.NameStrID;
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.DescriptionStrID;
  DELETE FROM StandardsAlloys WHERE StandardID == OLD.StandardID;
END;
CREATE TRIGGER StandardsNameStrIDUpdate AFTER UPDATE OF NameStrID ON Standards
WHEN NEW.NameStrID != OLD.NameStrID
BEGIN
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.NameStrID;
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.NameStrID;
END;
CREATE TRIGGER StandardsDescriptionStrIDUpdate AFTER UPDATE OF DescriptionStrID ON Standards
WHEN NEW.DescriptionStrID != OLD.DescriptionStrID
BEGIN
  UPDATE Strings SET Counter = Counter - 1 WHERE StringID == OLD.DescriptionStrID;
  UPDATE Strings SET Counter = Counter + 1 WHERE StringID == NEW.DescriptionStrID;
END;

--
CREATE TABLE Strings (
  StringID INTEGER PRIMARY KEY,
  String VARCHAR(256) NOT NULL,
  Counter INTEGER NOT NULL DEFAULT 0
);
CREATE UNIQUE INDEX StringsIndex ON Strings (String);
CREATE TRIGGER StringsGC AFTER UPDATE OF Counter ON Strings
WHEN NEW.Counter <= 0
BEGIN
  DELETE FROM Strings WHERE StringID == NEW.StringID;
END;

--
CREATE TABLE StandardsAlloys (
  StandardID INTEGER NOT NULL,
  AlloyID INTEGER NOT NULL,
  PRIMARY KEY (StandardID, AlloyID)
);
CREATE INDEX SAStandardIDIndex ON StandardsAlloys (StandardID);
CREATE INDEX SAAlloyIDIndex ON StandardsAlloys (AlloyID);

--
CREATE TABLE Elements (
  ElementID INTEGER PRIMARY KEY,
  Name VARCHAR(4) NOT NULL,
  FullName VARCHAR(32) NOT NULL,
  AtomicNumber INTEGER NOT NULL
);
CREATE UNIQUE INDEX ElementNameIndex ON Elements (Name);
CREATE UNIQUE INDEX ElementFullNameIndex ON Elements (FullName);
CREATE INDEX ElementAtomicNumberIndex ON Elements (AtomicNumber);
CREATE TRIGGER ElementsDelete AFTER DELETE ON Elements
BEGIN
  DELETE FROM AlloysElements WHERE ElementID == OLD.ElementID;
END;

--
CREATE TABLE AlloysElements (
  AlloyID INTEGER NOT NULL,
  ElementID INTEGER NOT NULL,
  MinConcentration REAL NOT NULL,
  MaxConcentration REAL NOT NULL,
  PRIMARY KEY (AlloyID, ElementID)
);
CREATE INDEX AEAlloyIDIndex ON AlloysElements (AlloyID);
CREATE INDEX AEElementIDIndex ON AlloysElements (ElementID);
)sql";

} // namespace AlloysDBSpace
