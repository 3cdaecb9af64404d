.asciz "Vellixa (*.pdf)"
