.long 3, 0
