set(LINKS services_fixture)
