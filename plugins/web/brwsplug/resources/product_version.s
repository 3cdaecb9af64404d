.long 1, 0
