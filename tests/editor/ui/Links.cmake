set(LINKS KezRes)
