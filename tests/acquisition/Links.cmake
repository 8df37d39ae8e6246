set(LINKS spectra_fixture instrument_fixture)
