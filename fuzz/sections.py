"""Reads the objects of PDF files, and writes updates behind them in all the ways that make readers repair a file."""
import random, re, struct, zlib

OBJECT = re.compile(rb'(\d+) (\d+) obj\s*(.*?)(?:(?<=[>\s])stream\r?\n(.*?)\r?\n?endstream\s*)?endobj', re.S)


def chance(share):
    return random.random() < share


class Object:
    def __init__(self, text, data=None, generation=0):
        self.text, self.data, self.generation = text, data, generation


def objects_in(text):
    """By number, the last of each. Object streams are unpacked, plain Flate is undone."""
    objects = {}
    for number, generation, value, data in (found.groups() for found in OBJECT.finditer(text)):
        if data is not None:
            value = re.sub(rb'/Length\s+\d+( \d+ R)?', b'', value)
            plain, count = re.subn(rb'/Filter\s*/FlateDecode', b'', value)
            try:
                if count and b'/DecodeParms' not in value:
                    value, data = plain, zlib.decompressobj().decompress(data)
            except zlib.error:
                pass  # encrypted
        first = re.search(rb'/First (\d+)', value) if data and b'/Filter' not in value else None
        if first:
            index, members = [int(word) for word in data[:int(first[1])].split()], data[int(first[1]):]
            for member, start, end in zip(index[::2], index[1::2], index[3::2] + [None]):
                objects[member] = Object(members[start:end])
        elif not re.search(rb'/Type\s*/(XRef|ObjStm)', value):
            objects[int(number)] = Object(value, data, int(generation))
    return objects


class File:
    """A signed revision, and what has been appended to it."""

    def __init__(self, seed):
        self.seed, self.bytes, self.next = seed, seed.signed, seed.size
        self.sections, self.changed, self.tricks = [seed.section], set(), []

    def new_number(self):
        if self.seed.abandoned and chance(0.1):
            return random.choice(self.seed.abandoned)
        self.next += 1
        return self.next - 1


# What the parts of a Section may be instead.
ODD_PARTS = {'lead': [b' ', b'%x\n', b'%x', b'\0'], 'end': [b' ', b'\r', b'\0', b'\n%x\n', b'\n%x'],
             'between': [b' ', b'%x\n', b'\n\n'], 'close': [b'\nendobj', b'\n', b' endobj\r'],
             'wrong_length': [-1, 1, 2], 'wrong_start': [-9, -1, 1], 'wrong_size': [-9, -2, -1, 1, 300, 4000000],
             'has_low_size': [True], 'skips': [True], 'repeats': [True], 'is_unlisted': [True]}


class Section:
    """What one update appends. Each part can be made odd before it is written."""
    between, close, wrong_length, wrong_start, wrong_size = b'', b'\nendobj\n', 0, 0, 0
    has_low_size = skips = repeats = is_unlisted = False
    container = extended = own_number = 0  # an object stream, the one that it names, and the cross-references

    def __init__(self, file):
        self.file, self.seed, self.trailer = file, file.seed, file.seed.trailer
        self.objects, self.rows = {}, {}
        kinds = ['table'] * 3 + ['stream', 'hybrid'] if self.seed.is_table else ['stream'] * 4 + ['table']
        self.kind = random.choice(kinds)
        self.is_packed = self.kind != 'table' and chance(0.4)
        self.lead, self.end = b'\n' * chance(0.5), b'\n' * chance(0.8)

    def write(self):
        file, rows, is_plain = self.file, {}, b'/Encrypt' not in self.trailer
        file.changed |= self.objects.keys() | self.rows.keys()
        text = file.bytes + self.lead
        if self.is_packed and is_plain:
            self.pack(rows)
        for number, each in list(self.objects.items()) * (2 if self.repeats else 1):
            value, data, rows[number] = each.text, each.data, (1, len(text), each.generation)
            if data is not None:
                if is_plain and b'/Filter' not in value and chance(0.3):
                    value, data = value.replace(b'<<', b'<</Filter/FlateDecode ', 1), zlib.compress(data)
                value = stream(value, data, self.wrong_length)
            text += b'%d %d obj\n%s%s%s' % (number, each.generation, value, self.close, self.between)

        rows |= self.rows
        own = self.own_number or file.new_number() if self.kind != 'table' else 0
        file.next = max(file.next, 1 + max(rows, default=0))
        size = b'/Size %d' % (self.wrong_size + (1 + max(rows, default=0) if self.has_low_size else file.next))
        trailer = b'%s/Prev %d%s' % (self.trailer, file.sections[-2:][0 if self.skips else -1], size)
        if self.kind == 'hybrid':
            beside = {n: rows.pop(n) for n in list(rows) if rows[n][0] == 2 or chance(0.2)}
            trailer += b'/XRefStm %d' % len(text)
            text += cross_references(own, beside | {own: (1, len(text), 0)}, size)
        file.sections.append(len(text))
        if self.kind == 'stream':
            text += cross_references(own, rows if self.is_unlisted else rows | {own: (1, len(text), 0)}, trailer)
        else:
            rows = {0: (0, 0, 65535)} | rows if chance(0.5) else rows
            lines = [b'%d 1\n%010d %05d %c \n' % (n, place, generation, b'fn'[kind])
                     for n, (kind, place, generation) in sorted(rows.items()) if kind < 2]
            text += b'xref\n%strailer\n<<%s>>\n' % (b''.join(lines) or b'0 0\n', trailer)
        file.bytes = text + b'startxref\n%d\n%%%%EOF%s' % (file.sections[-1] + self.wrong_start, self.end)

    def pack(self, rows):
        """Moves most of the objects into an object stream."""
        number, index, members, share = self.container or self.file.new_number(), b'', b'', random.choice([0.5, 1])
        for n, each in list(self.objects.items()):
            if each.data is None and not each.generation and chance(share):
                rows[n] = (2, number, len(index.split()) // 2)
                index += b'%d %d ' % (n, len(members))
                members += self.objects.pop(n).text + b'\n'
        extended = b'/Extends %d 0 R' % self.extended if self.extended else b''
        head = b'<</Type/ObjStm/N %d/First %d%s>>' % (len(index.split()) // 2, len(index), extended)
        self.objects[number] = Object(head, index + members)


def stream(dictionary, data, wrong_length=0):
    length = b'<</Length %d ' % (len(data) + wrong_length)
    return dictionary.replace(b'<<', length, 1) + b'\nstream\n' + data + b'\nendstream'


def cross_references(number, rows, trailer):
    index = b' '.join(b'%d 1' % n for n in sorted(rows))
    data = b''.join(struct.pack('>BIH', *rows[n]) for n in sorted(rows))
    return b'%d 0 obj\n%s\nendobj\n' % (number, stream(b'<</Type/XRef/W[1 4 2]/Index[%s]%s>>' % (index, trailer), data))
