/* The routines behind every transcript; see test_lan.h. Their own variables begin with "!", so that
   none can stand in for the tail of a stem. */

Begin:
    call RxFuncAdd 'LoadNetRxFnFuncs', 'NETRXFN', 'LoadNetRxFnFuncs'
    call LoadNetRxFnFuncs
    call RxFuncAdd 'SR_RegisterExtFunc', 'SPEAKRX', 'SR_REGISTEREXTFUNC'
    call SR_RegisterExtFunc
    call NetGetInfo 350, 'x', ''
    unc = x.computername   /* \\SERVER */
    me = x.username
    return

/* In a value $S is the server and $U the user, ~ is a line feed and ^ a carriage return, and "..." at
   its end stands for anything. */
Expect:
    parse arg !text, !wanted
    !wanted = changestr('$U', changestr('$S', translate(!wanted, '0A0D'x, '~^'), substr(unc, 3)), me)
    drop x.
    !value = Evaluate(!text)
    if right(!wanted, 3) == '...' then !value = left(!value, length(!wanted) - 3)'...'
    if !value \== !wanted then say strip(!text) 'is ['!value'], not ['!wanted']'
    return

Evaluate:
    signal on syntax name Refused
    interpret '!value =' arg(1)
    return !value
Refused:
    return 'error' rc

/* Elements of X, or of another stem, with bars between them; "?" for one that is not set. */
Show:
    !stem = word(arg(2) 'x', 1)'.'
    !line = ''
    do !i = 1 to words(arg(1))
        if symbol(!stem || word(arg(1), !i)) == 'VAR' then !line = !line'|'value(!stem || word(arg(1), !i))
        else !line = !line'|?'
    end
    return substr(!line, 2)

/* The numbered elements of X. */
List:
    !line = ''
    do !i = 1 to x.0
        !line = !line'|'x.!i
    end
    return '('substr(!line, 2)')'

/* Makes the stem S anew from "tail=value;tail=value", and returns its name. */
With:
    drop s.
    !rest = arg(1)
    do while !rest \== ''
        parse var !rest !tail '=' !value ';' !rest
        call value 's.'strip(!tail), !value
    end
    return 's'

/* What a file holds, or the code for which it cannot be opened. */
Peek:
    !code = SR_DosOpen('!file', arg(1))
    if !code \= 0 then return !code
    call SR_DosRead !file, '!data'
    call SR_DosClose !file
    return !data
