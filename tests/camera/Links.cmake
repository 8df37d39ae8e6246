set(LINKS camera_fixture services_fixture)
