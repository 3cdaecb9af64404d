.asciz "PDF Plugin"
