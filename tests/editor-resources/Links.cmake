set(LINKS KezRes platform_ui)
