set(LINKS program_fixture)
