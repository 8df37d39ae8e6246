set(LINKS refdata xrl)
