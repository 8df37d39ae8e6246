set(LINKS platform_ui)
