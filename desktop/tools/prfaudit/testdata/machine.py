"""Reads and writes the profiles, object records and handles in a data folder, without any code of the suite."""
import os
import sqlite3
import struct
from contextlib import closing
from dataclasses import dataclass

OBJECTS, CONTENTS, LOCATION = b'PM_Abstract:Objects', b'PM_Abstract:FldrContent', b'PM_Workplace:Location'
ABSTRACT, FILE = 0x20000, 0x30000


def word(number):
    return struct.pack('<I', number)


def words(data):
    return list(struct.unpack_from('<%dI' % (len(data) // 4), data))


def key(handle):
    return b'%X' % (handle & 0xFFFF)


def read_profile(path):
    with open(path, 'rb') as file:
        data = file.read()
    signature, next_application, size = struct.unpack_from('<III', data)
    if signature != 0xFFFFFFFF or size != len(data):
        raise ValueError(path + ' is no whole profile')
    profile = {}
    while next_application:
        next_application, next_key, length, name = struct.unpack_from('<II6xHI', data, next_application)
        keys = profile.setdefault(data[name:name + length - 1], {})
        while next_key:
            next_key, length, name, size, value = struct.unpack_from('<I6xHI2xHI', data, next_key)
            keys.setdefault(data[name:name + length - 1], data[value:value + size])
    return profile


def write_profile(path, profile):
    data = bytearray(20)

    def counted(text):
        data.extend(text)
        return struct.pack('<HHI', len(text), len(text), len(data) - len(text))

    def record(head):
        data.extend(head)
        return len(data) - len(head)

    application = 0
    for name, keys in reversed(profile.items()):
        first = 0
        for each, value in reversed(keys.items()):
            first = record(word(first) + word(0) + counted(each + b'\0') + counted(value))
        application = record(word(application) + word(first) + word(0) + counted(name + b'\0'))
    data[:12] = word(0xFFFFFFFF) + word(application) + word(len(data))
    with open(path, 'wb') as file:
        file.write(data)


def tags(record):
    """Returns the class of a record, and a dictionary with the slice of each value, by block and tag.

    Raises an exception if the record is damaged.
    """
    length = words(record[:4])[0]
    record = record[:length if length < len(record) else len(record) - 6]
    at = record.index(0, 4)
    name, found, at = record[4:at], {}, at + 17
    while at < len(record):
        size, start = struct.unpack_from('<H', record, at + 2)[0], record.index(0, at + 4) + 1
        block, at = record[at + 4:start - 1], start
        while at < start + size:
            tag, count = struct.unpack_from('<HH', record, at + 2)
            found.setdefault((block, tag), slice(at + 6, at + 6 + count))
            at += 6 + count
        if at != start + size or at > len(record):
            raise ValueError('a block is cut')
    return name, found


@dataclass
class Entry:
    """A record of the handle table. The record of a drive has no number."""
    name: bytes
    number: int = None
    parent: int = 0

    def __bytes__(self):
        if self.number is None:
            return b'DRIV' + bytes(16) + self.name + b'\0'
        return b'NODE' + struct.pack('<HHH20xH', 1, self.number, self.parent, len(self.name)) + self.name + b'\0'


class Machine:
    def __init__(self, folder):
        self.folder = folder
        self.files = [folder + '/OS2/OS2.INI', folder + '/OS2/OS2SYS.INI']
        self.user, self.system = map(read_profile, self.files)
        self.active = self.system[b'PM_Workplace:ActiveHandles'][b'HandlesAppName'][:-1]
        blocks = self.system[self.active]
        data = b''.join(blocks[b'BLOCK%d' % (i + 1)] for i in range(len(blocks)))
        self.header, self.table, at = data[:4], [], 4
        while at < len(data):
            if data[at:at + 4] == b'DRIV':
                self.table.append(Entry(data[at + 20:data.index(0, at + 20)]))
            elif data[at:at + 4] == b'NODE':
                number, parent, length = struct.unpack_from('<HH20xH', data, at + 6)
                self.table.append(Entry(data[at + 32:at + 32 + length], number, parent))
            else:
                raise ValueError('an unknown record')
            at += len(bytes(self.table[-1]))

    def store_table(self):
        data = self.header + b''.join(map(bytes, self.table))
        self.system[self.active] = {b'BLOCK%d' % (at // 60000 + 1): data[at:at + 60000]
                                    for at in range(0, len(data), 60000)}

    def save(self):
        write_profile(self.files[0], self.user)
        write_profile(self.files[1], self.system)

    def put(self, application, name, value=b'x'):
        self.user.setdefault(application, {})[name] = value

    def handle(self, identifier):
        return words(self.user[LOCATION][identifier])[0]

    def node(self, handle):
        return next((each for each in self.table if each.number == handle & 0xFFFF), None)

    def path(self, handle):
        """Returns the path of a file on the host, or None if the handle is not valid."""
        names, node = [], self.node(handle)
        while node and node.parent and len(names) < 100:
            names.insert(0, node.name.decode('cp850'))
            node = self.node(node.parent)
        top = {b'C:': self.folder, b'Z:': ''}.get(node.name) if node and not node.parent else None
        return None if top is None else os.path.normpath('/'.join([top] + names) or '/')

    def change_folder_record(self, name, old, new):
        with closing(sqlite3.connect(self.folder + '/OS2/EA.DB')) as database, database:
            where = " WHERE file = ? AND name = '.CLASSINFO'"
            value = database.execute('SELECT value FROM attribute' + where, [name]).fetchone()[0]
            database.execute('UPDATE attribute SET value = ?' + where, [value.replace(old, new), name])

    def sound_objects(self, classes):
        """Returns the folder, the title and the target of each abstract object without errors."""
        folders = {}
        for name, numbers in self.user.get(CONTENTS, {}).items():
            path = next((self.path(each.number) for each in self.table if each.number and key(each.number) == name), None)
            for number in words(numbers) if path and os.path.isdir(path) else []:
                folders.setdefault(key(number), path)
        described = {name: self.describe(name, classes) for name in self.user.get(OBJECTS, {}) if name in folders}
        return {name: (folders[name], *what) for name, what in described.items() if what}

    def describe(self, name, classes, may_be_shadow=True):
        record = self.user[OBJECTS].get(name, b'')
        try:
            kind, places = tags(record)
            title = record[places[b'WPAbstract', 1]]
            if kind != b'WPShadow':
                program = words(record[places.get((b'WPProgramRef', 11), slice(0))])[:1] or [0]
                path = self.path(program[0]) if program[0] else '/'
                return (title, path) if kind in classes and path and os.path.exists(path) else None
            link = words(record[places[b'WPShadow', 104]])[0]
        except (ValueError, IndexError, KeyError, struct.error):
            return None
        if link & ~0xFFFF == ABSTRACT:
            target = may_be_shadow and self.describe(key(link), classes, False)
        else:
            target = self.path(link) if link & ~0xFFFF == FILE else None
            target = target and os.path.exists(target) and target
        return (title, target) if target and may_be_shadow else None
