"""Damages the desktop that prfaudit_test.cpp creates, and prints the messages that PRFAUDIT must write about it.

    python3 damage.py DATA_FOLDER KIND...         "all" means all kinds that one run of PRFAUDIT repairs without questions
"""
import os
import shutil
import sys
from machine import *

KINDS, REPAIRED_UNASKED = {}, []
GONE = 0x7777  # a number that no object has


def kind(function):
    KINDS[function.__name__] = function
    return function


def repaired(function):
    REPAIRED_UNASKED.append(function.__name__)
    return kind(function)


def new_node(m, name, parent):
    node = Entry(name, max(each.number or 0 for each in m.table) + 1, parent & 0xFFFF)
    m.table.insert(m.table.index(m.node(parent)) + 1, node)
    return node.number | FILE


def new_object(m, model, title, folder):
    """Adds a copy of the object with the title `model`. `title` must have the same length as `model`."""
    number = max(int(name, 16) for name in m.user[OBJECTS]) + 1
    record = next(each for each in m.user[OBJECTS].values() if model + b'\0' in each)
    m.put(OBJECTS, key(number), record.replace(model + b'\0', title + b'\0'))
    if folder:
        m.put(CONTENTS, key(folder), m.user[CONTENTS].get(key(folder), b'') + word(number))
    return number | ABSTRACT


def new_tray_shadow(m, title, folder):
    shadow = key(new_object(m, b'Alias', title, folder))
    m.put(OBJECTS, shadow, m.user[OBJECTS][shadow].replace(b'WPShadow', b'TDShadow', 1))


def set_link(m, shadow, target):
    record = bytearray(m.user[OBJECTS][key(shadow)])
    record[tags(bytes(record))[1][b'WPShadow', 104]] = word(target)
    m.put(OBJECTS, key(shadow), bytes(record))


def top_of_c(m):
    return next(each for each in m.table if each.number and each.name == b'C:')


@kind
def wrong_first_node(m):
    top_of_c(m).name = b'Q:x'
    return "=> ERROR: Incorrect first NODE 'Q:x'"


@kind
def lost_first_node(m):
    m.table.remove(top_of_c(m))
    return '=> ERROR: Incorrect first NODE'


@kind
def wrong_drive_name(m):
    m.table[m.table.index(top_of_c(m)) - 1].name = b'Q:'
    return "=> ERROR: Incorrect first NODE 'C:'"


@kind
def drive_split_from_its_top(m):
    m.table.insert(m.table.index(top_of_c(m)) + 1, Entry(b'C:'))
    return '=> ERROR: duplicate DRIV => ERROR: Incorrect first NODE'


@kind
def duplicate_drive(m):
    """Adds a second block for drive C:, with a folder that the first block has, too, and one that it lacks.

    Both folders contain objects.
    """
    os.makedirs(m.folder + '/Work/Elsewhere')
    m.table += [Entry(b'C:'), Entry(b'C:', 0x6000), Entry(b'Work', 0x6001, 0x6000), Entry(b'Elsewhere', 0x6002, 0x6001)]
    new_object(m, b'Plain', b'Twice', 0x6001)
    new_object(m, b'Plain', b'Apart', 0x6002)
    return '=> ERROR: duplicate DRIV'


@kind
def unknown_record(m):
    m.table.append(b'JUNK')
    return 'FATAL CORRUPTION DETECTED in PM_Workplace:Handles!'


@kind
def base_classes_moved(m):
    classes = m.user[b'PM_Workplace:BaseClass']
    classes[b'ClassList'] = classes[b'ClassList'].replace(b'Transient', b'Tra\0sient')
    return 'FATAL CORRUPTION DETECTED in PM_Workplace:BaseClass!'


@kind
def lost_drive(m):
    m.table += [Entry(b'Q:'), Entry(b'Q:', 0x6100), Entry(b'Old', 0x6101, 0x6100)]
    return ' DRIV: Q:\\<-UNABLE TO ACCESS  (2 handles)'


@repaired
def stale_handles(m):
    new_node(m, b'Under', new_node(m, b'Stale', m.handle(b'<WORK>')))
    return 'Stale          =>C:\\Work\\Stale<-UNABLE TO ACCESS'


@repaired
def looping_handles(m):
    m.table += [Entry(b'Hen', 0x6200, 0x6201), Entry(b'Egg', 0x6201, 0x6200)]
    return '36200:Hen            =>UNABLE TO CONSTRUCT FILENAME!'


@repaired
def number_given_twice(m):
    folder = m.node(m.handle(b'<TOOLS>'))
    m.table.insert(m.table.index(folder) + 1, Entry(b'Nowhere', folder.number, top_of_c(m).number))
    return 'C:\\Nowhere<- HANDLE ALREADY ASSIGNED TO C:\\Desktop\\Tools'


@repaired
def second_handle_in_use(m):
    second = new_node(m, b'WORK', top_of_c(m).number)
    set_link(m, new_object(m, b'Alias', b'Other', second), second)
    m.put(b'PM_Workplace:FolderPos', b'%d@10' % second)
    return 'C:\\WORK<-HAS MULTIPLE OBJECTHANDLES ASSIGNED! %X' % m.handle(b'<WORK>')


@kind
def missing_module(m):
    m.system.setdefault(b'PM_Objects', {})[b'Lost'] = b'lostlib\0'
    return 'Class Lost in Module LOSTLIB (lostlib CANNOT be loaded: SYS0002)'


@repaired
def missing_folder(m):
    new_tray_shadow(m, b'Taken', m.handle(b'<GAMES>'))
    shutil.rmtree(m.folder + '/Desktop/Games')
    return 'C:\\Desktop\\Games<-UNABLE TO ACCESS'


@repaired
def unknown_folder(m):
    new_object(m, b'Plain', b'Stray', GONE)
    new_tray_shadow(m, b'Moved', GONE)
    return 'CANNOT TRANSLATE OBJECTHANDLE 37777 TO A FOLDERNAME!'


@repaired
def orphan(m):
    new_object(m, b'Plain', b'Alone', None)
    return 'CANNOT TRANSLATE OBJECTHANDLE 0 TO A FOLDERNAME!'


@repaired
def also_in_unknown_folder(m):
    m.put(CONTENTS, b'7778', word(m.handle(b'<EDITOR>') & 0xFFFF))
    return 'Object %X is in two locations' % m.handle(b'<EDITOR>')


@repaired
def listed_without_record(m):
    m.user[CONTENTS][key(m.handle(b'<TOOLS>'))] += word(GONE)
    return '  Object 27777, Class UNKNOWN: OBJECT DOES NOT EXIST!'


@kind
def unknown_class_with_shadow(m):
    """The shadow is checked before its target is removed, so it has no error at that time."""
    shadow = new_object(m, b'Alias', b'Early', m.handle(b'<WP_DESKTOP>'))
    target = new_object(m, b'Plain', b'Alien', m.handle(b'<TOOLS>'))
    m.put(OBJECTS, key(target), m.user[OBJECTS][key(target)].replace(b'WPProgram\0', b'XXProgram\0').replace(
        b'WPProgramRef\0\4\0\x0b\0\x1c', b'WPProgramRef\0\4\0\x0b\0\xff'))
    set_link(m, shadow, target)
    return 'CLASS XXProgram IS NOT A REGISTERED CLASS!'


@repaired
def dangling_shadow(m):
    set_link(m, new_object(m, b'Alias', b'Loose', m.handle(b'<TOOLS>')), ABSTRACT | GONE)
    return '   Linked to 27777: LINKED OBJECT 27777 NOT FOUND!'


@repaired
def unused_tray_shadow(m):
    new_tray_shadow(m, b'Spare', m.handle(b'<WP_NOWHERE>'))
    os.makedirs(m.folder + '/OS2/DLL', exist_ok=True)
    with open(m.folder + '/OS2/DLL/dock0.cfg', 'wb') as tray:  # without buttons
        tray.write(bytes(46))
    return 'Class TDShadow : Spare\n IS NOT USED BY DOCKLINE'


@kind
def missing_program(m):
    os.remove(m.folder + '/Work/edit.exe')
    return '   Exename: C:\\Work\\edit.exe<-UNABLE TO ACCESS! Curdir: C:\\Work'


@kind
def record_without_length(m):
    number = key(new_object(m, b'Plain', b'Short', m.handle(b'<TOOLS>')))
    m.put(OBJECTS, number, word(0) + m.user[OBJECTS][number][4:])
    return '  NEXT OBJECT DATA DAMAGED!'


@repaired
def identifier_not_recorded(m):
    del m.user[LOCATION][b'<CHESS>']
    return '  OBJECTID <CHESS> (from Chess) NOT FOUND AT PM_Workplace:Location'


@repaired
def identifier_claimed_twice(m):
    new_object(m, b'Editor', b'Copier', m.handle(b'<TOOLS>'))
    return '- Copier) POINTS TO ANOTHER OBJECT %X - Editor' % m.handle(b'<EDITOR>')


@repaired
def location_of_nothing(m):
    m.put(LOCATION, b'<GONE>', word(ABSTRACT | GONE))
    return '<GONE>          points to 27777 - Object 27777 - DOES NOT EXIST!'


@repaired
def location_cut(m):
    m.put(LOCATION, b'<CUT>', b'\1\0')
    return '<CUT> CONTAINS AN INVALID VALUE!'


@repaired
def location_of_another(m):
    m.put(LOCATION, b'<OLD>', m.user[LOCATION][b'<EDITOR>'])
    return "- Editor) CLAIMS TO HAVE ID '<EDITOR>'!"


@repaired
def location_of_nameless(m):
    m.put(LOCATION, b'<NEW>', word(new_object(m, b'Plain', b'Blank', m.handle(b'<TOOLS>'))))
    return 'OBJECT <NEW> (Blank) CLAIMS TO HAVE NO ID!'


def stale_key(name, application, text, words_after='POINTS TO 27777 - NON-EXISTING OBJECT'):
    def damage(m):
        m.put(application.encode(), text.encode())
        return '%s:%s\n  %s' % (application, text, words_after)
    damage.__name__ = name
    repaired(damage)


stale_key('icon', 'PM_Abstract:Icons', '7777', 'belongs TO 27777 - NON-EXISTING OBJECT')
stale_key('checksum', 'PMWP_ASSOC_CHECKSUM', '161655')
stale_key('folder_place', 'PM_Workplace:FolderPos', '161655@10')
stale_key('job_place', 'PM_PrintObject:JobCnrPos', '30583')
stale_key('palette_place', 'PM_Workplace:PalettePos', '30583')
stale_key('status_place', 'PM_Workplace:StatusPos', '30583')
stale_key('print_object', 'PM_PrintObject', '161655')
stale_key('template', 'PM_Workplace:Templates', 'WPProgram:161655')
stale_key('startup_of_nothing', 'PM_Workplace:Startup', '7777', 'POINTS TO 37777 - NON-EXISTING OBJECT')


@kind
def work_area(m):
    m.system[b'FolderWorkareaRunningObjects'] = {b'C:\\Nothing': b'x', b'C:\\Work': b'x'}
    return 'FolderWorkareaRunningObjects:C:\\Nothing <-UNABLE TO ACCESS'


@repaired
def dead_filter_association(m):
    m.put(b'PMWP_ASSOC_FILTER', b'*.TXT', b'161656\0' + m.user[b'PMWP_ASSOC_FILTER'][b'*.TXT'])
    return 'Object 27778 - DOES NOT EXIST!'


@kind
def dead_type_association(m):
    program = new_node(m, b'gone.exe', m.handle(b'<WORK>'))
    m.put(b'PMWP_ASSOC_TYPE', b'Picture', b'%d\0' % program)
    return 'Object %X - C:\\Work\\gone.exe<-UNABLE TO ACCESS' % program


@repaired
def startup_not_listed(m):
    del m.user[b'PM_Workplace:Startup'][key(m.handle(b'<WP_START>'))]
    return 'Startup NOT FOUND AT PM_Workplace:Startup'


@repaired
def archived_startup(m):
    os.makedirs(m.folder + '/OS2/BOOT')
    os.makedirs(m.folder + '/Work/Archive')
    with open(m.folder + '/OS2/BOOT/ARCHBASE.$$$', 'wb') as file:
        file.write(bytes(6) + b'c:\\work\\archive'.ljust(259, b'\0'))
    m.put(b'PM_Workplace:Startup', key(new_node(m, b'Archive', m.handle(b'<WORK>'))), b'Y\0')
    return 'C:\\Work\\Archive is an ARCHIVED folder'


@kind
def startup_of_plain_folder(m):
    m.put(b'PM_Workplace:Startup', key(m.handle(b'<GAMES>')), b'Y\0')
    return 'IS NOT A STARTUP CLASS, but of class WPFolder'


@kind
def folder_of_unknown_class(m):
    m.change_folder_record('Empty', b'WPFolder\0' + bytes(16), b'XXFolder\0' + bytes(16))
    return 'FOLDER C:\\Desktop\\Empty: CLASS XXFolder IS NOT A REGISTERED CLASS!'


@kind
def desktop_elsewhere(m):
    m.put(LOCATION, b'<WP_DESKTOP>', m.user[LOCATION][b'<TOOLS>'])
    return "CLAIMS TO HAVE ID '<TOOLS>'!"


def apply(folder, names):
    machine = Machine(folder)
    names = REPAIRED_UNASKED if names == ['all'] else names
    findings = [KINDS[name](machine) for name in names]
    machine.store_table()
    machine.save()
    return findings


if __name__ == '__main__':
    print('\0'.join(apply(sys.argv[1], sys.argv[2:])), end='\0')
