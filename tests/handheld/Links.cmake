set(LINKS regression spectra_fixture)
