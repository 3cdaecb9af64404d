.asciz "Tarvo"
