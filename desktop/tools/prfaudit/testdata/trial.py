"""Damages a desktop in many ways, lets PRFAUDIT repair it each time, and checks the result.

    python3 trial.py PROGRAM DATA_FOLDER TRIAL FIRST COUNT

kinds    each kind of damage in damage.py that PRFAUDIT repairs without questions, one at a time
random   random damage; the number of the trial is the seed
stop     all kinds at once; the repair is killed at its Nth write, or the disk is full from then on (needs strace)

Afterwards, the profiles must be readable and contain every object that was not damaged, and another run must find
nothing to repair.
Prints a line for each failure, then the counts.
"""
import collections
import copy
import random
import shutil
import subprocess
import sys
import tempfile
import damage
from machine import *

PROGRAM, FOLDER, TRIAL = sys.argv[1:4]
REPAIR = ['/C', '/Y:2', '/S']
MOST_RUNS = 10  # A correction can make another one necessary in a check that has run before.
REFUSALS = ['cannot be read completely', 'block start', 'CORRUPTION', 'not found in profile', 'base Classes',
            'Cannot find', 'INCORRECT TYPE', 'locate the desktop']
counts = collections.Counter()


def audit(switches, before=()):
    environment = dict(os.environ, VELLIXA_DATA=FOLDER)
    if before:
        environment['ASAN_OPTIONS'] = 'detect_leaks=0'  # The leak check traces the process, but strace does so already.
    done = subprocess.run([*before, PROGRAM, '/L' + SPARE + '/log', *switches], input=b'y' * 2000, timeout=100,
                          env=environment, stdout=subprocess.PIPE, stderr=subprocess.STDOUT)
    text = done.stdout.decode(errors='replace')
    assert before or done.returncode in (0, 1), 'ended with %d\n%s' % (done.returncode, text)
    assert not any(sign in text for sign in ('Sanitizer', 'runtime error', 'program aborted')), text
    return done.returncode, text


def stored():
    return [open(FOLDER + '/OS2/' + name, 'rb').read() for name in ('OS2.INI', 'OS2SYS.INI')]


def sound():
    try:
        return Machine(FOLDER).sound_objects(CLASSES)
    except (ValueError, KeyError, struct.error):
        return {}


def expect_kept(before):
    after = sound()
    lost = {name: (what, after.get(name)) for name, what in before.items() if after.get(name) != what}
    assert not lost, 'lost: %s' % lost


def repair_and_judge(findings=(), look_first=True):
    before, files = sound(), stored()
    report = audit(['/S'])[1] if look_first else ''
    assert stored() == files, 'written without /C'
    assert all(each in report for each in findings), 'not named:\n' + report
    for runs in range(MOST_RUNS):
        latest = stored()
        code, text = audit(REPAIR)
        if stored() == latest:
            break
    refusal = 'refused: ' + next((each for each in REFUSALS if each in text), text[-200:])
    counts[refusal if code else 'repaired by run %d' % runs if runs else 'nothing to repair'] += 1
    expect_kept(before)
    text = audit(REPAIR)[1]
    assert stored() == latest, 'more to repair:\n' + text
    assert not any(each in text for each in findings), 'still there:\n' + text


def scramble(data, dice):
    data = bytearray(data or b'\0')
    at = dice.randrange(len(data))
    way = dice.randrange(5)
    data[at:len(data) if way == 0 else at + 1] = [b'', b'', b'\0', b'\xff\xff', dice.randbytes(1)][way]
    return bytes(data)


def damage_table(m, dice):
    entry, other = dice.choice(m.table), dice.choice(m.table)
    way = dice.randrange(6)
    if way == 0:
        m.table.remove(entry)
    elif way == 1:
        m.table.insert(dice.randrange(1, len(m.table) + 1), copy.copy(entry))
    elif way == 2:
        m.table += [copy.copy(each) for each in m.table[:dice.randrange(len(m.table))]]
    elif way == 3 or entry.number is None:
        entry.name = scramble(entry.name, dice).replace(b'\0', b'')
    else:
        setattr(entry, 'parent' if way == 4 else 'number', other.number or 0)


def damage_key(profile, dice):
    keys, name = dice.choice([(keys, name) for keys in profile.values() for name in keys])
    way = dice.randrange(6)
    if way == 0:
        del keys[name]
    elif way == 1:
        keys[scramble(name, dice).replace(b'\0', b'') or b'0'] = keys.pop(name)
    else:
        keys[name] = dice.choice(list(keys.values())) if way == 2 else scramble(keys[name], dice)


def random_trial(seed):
    dice = random.Random(seed)
    damage.apply(FOLDER, dice.sample(damage.REPAIRED_UNASKED, dice.randrange(3)))
    m = Machine(FOLDER)
    for _ in range(dice.randrange(3)):
        damage_table(m, dice)
    m.store_table()
    for _ in range(dice.randrange(1, 8)):
        damage_key(m.system if dice.random() < 0.03 else m.user, dice)
    m.save()
    if dice.random() < 0.05:
        with open(m.files[seed % 2], 'r+b') as file:
            data = scramble(file.read(), dice)
            file.seek(0)
            file.truncate()
            file.write(data)
    repair_and_judge(look_first=seed % 5 == 0)


def kind_trial(number):
    repair_and_judge(damage.apply(FOLDER, [damage.REPAIRED_UNASKED[number]]))


def stop_trial(number):
    findings = damage.apply(FOLDER, ['all'])
    before = sound()
    # Only writes to the profiles fail, not those to pipes and the log. strace counts the calls of each thread
    # separately.
    files = [argument for name in ('OS2.INI$', 'OS2SYS.INI$') for argument in ('-P', FOLDER + '/OS2/' + name)]
    fault = ['write:signal=KILL:when=%d', 'rename:signal=KILL:when=%d', 'write:error=ENOSPC:when=%d+'][number % 3]
    code = audit(REPAIR, ['strace', '-f', '-o', '/dev/null', *files, '-e', 'inject=' + fault % (number // 3 + 1)])[0]
    counts['first run ended with %d' % code] += 1
    expect_kept(before)
    repair_and_judge()
    text = audit(['/S'])[1]
    assert not any(each in text for each in findings), 'still there:\n' + text


def restore():
    for name in set(os.listdir(FOLDER)) - {'.run'}:
        path = FOLDER + '/' + name
        shutil.rmtree(path) if os.path.isdir(path) else os.remove(path)
    shutil.copytree(SPARE + '/data', FOLDER, dirs_exist_ok=True)


with tempfile.TemporaryDirectory() as SPARE:
    shutil.copytree(FOLDER, SPARE + '/data', ignore=shutil.ignore_patterns('.run'))
    CLASSES = {tags(record)[0] for record in Machine(FOLDER).user[OBJECTS].values()}
    assert len(sound()) == len(Machine(FOLDER).user[OBJECTS]), 'the desktop is not sound to begin with'
    first = int(sys.argv[4])
    end = min(first + int(sys.argv[5]), len(damage.REPAIRED_UNASKED) if TRIAL == 'kinds' else sys.maxsize)
    for number in range(first, end):
        try:
            {'kinds': kind_trial, 'random': random_trial, 'stop': stop_trial}[TRIAL](number)
        except (AssertionError, subprocess.TimeoutExpired) as failure:
            counts['FAILED'] += 1
            print('FAILED', TRIAL, number, failure, flush=True)
        restore()
    print(dict(counts))
sys.exit(counts['FAILED'] > 0)
