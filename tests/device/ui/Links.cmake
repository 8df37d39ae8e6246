set(LINKS instrument_fixture services_fixture)
