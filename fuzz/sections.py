"""Reads the objects of PDF files, and writes updates behind them in all the ways that make readers repair a file."""
import random, re, struct, zlib

INK = b'1 0 0 rg 0 0 500 500 re f'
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

    def __init__(self, seed, gaps=0):
        self.seed, self.bytes, self.next = seed, seed.signed, seed.size
        self.sections, self.changed = [seed.section], set()
        # What it must hold in the end, to show what was signed.
        self.objects, self.trailer = dict(seed.objects), seed.trailer
        self.gaps, self.left_out = gaps, []  # between new numbers
        self.containers = {}  # of each object stream the index, and all that it holds but the last
        self.kinds = random.choice([['table'], ['stream'], ['hybrid'], ['table', 'stream', 'hybrid']])
        self.packing = random.choice([0, 0.4, 1])
        share = random.choice([0, 0.2, 0.5])
        self.habits = [habit for habit in HABITS if chance(share)]
        self.tricks = list(self.habits)

    def new_number(self):
        """Sometimes a higher one, so that those left out come later."""
        if self.seed.abandoned and chance(0.1):
            return random.choice(self.seed.abandoned)
        if self.left_out and chance(0.3):
            return self.left_out.pop(random.randrange(len(self.left_out)))
        while chance(self.gaps):
            self.left_out.append(self.next)
            self.next += 1
        self.next += 1
        return self.next - 1


# What the parts of a Section may be instead.
ODD_PARTS = {'lead': [b' ', b'%x\n', b'%x', b'\0'], 'end': [b' ', b'\r', b'\0', b'\n%x\n', b'\n%x'],
             'between': [b' ', b'%x\n', b'\n\n'], 'close': [b'\nendobj', b'\n', b' endobj\r'],
             'wrong_length': [-1, 1, 2], 'wrong_start': [-9, -1, 1], 'wrong_size': [-9, -2, -1, 1, 300, 4000000],
             'skips': [True], 'repeats': [True], 'is_unlisted': [True]}
# What verane may take for the habits of a harmless program, so that a file can have many. @ stands for a reference.
HABITS = {'behind_stream': [b'\r\n', b' \n', b'  \n'], 'behind_mark': [b'\f', b' ', b'\r', b'\n\n'],
          'in_references': [b'/Q(xref)', b'/Q(trailer)'], 'stray': [b'[1(<</A<)]', b'[1<</Root @>>]', b'[@]'],
          'size_beside': [b'/Size @'], 'has_far_lengths': [True], 'has_open_data': [True],
          'has_long_comments': [True], 'has_low_size': [True], 'lacks_end': [True]}


class Section:
    """What one update appends. Each part can be made odd before it is written."""
    between, close, behind_stream, behind_mark, in_references = b'', b'\nendobj\n', b'\n', b'\n', b''
    stray = size_beside = b''
    wrong_length = wrong_start = wrong_size = 0
    has_far_lengths = has_open_data = has_long_comments = has_low_size = lacks_end = False
    skips = repeats = is_unlisted = False
    container = extended = own_number = 0  # an object stream, the one that it names, and the cross-references

    def __init__(self, file):
        self.file, self.seed, self.trailer = file, file.seed, file.trailer
        self.objects, self.rows = {}, {}
        self.kind = random.choice(file.kinds)
        self.is_packed = self.kind != 'table' and chance(file.packing)
        self.lead, self.end = b'\n' * chance(0.5), b'\n' * chance(0.8)
        for habit in file.habits:
            if chance(0.5):
                setattr(self, habit, random.choice(HABITS[habit]))

    def write(self):
        file, rows, is_plain = self.file, {}, b'/Encrypt' not in self.trailer
        file.changed |= self.objects.keys() | self.rows.keys()
        text = file.bytes + self.lead
        if self.stray:
            self.objects = {file.new_number(): Object(self.with_reference(self.stray))} | self.objects
        if self.has_open_data:
            self.objects[file.new_number()] = Object(b'<<>>', INK)
        if self.is_packed and is_plain:
            self.pack(rows)
        if self.has_far_lengths:
            self.move_lengths()
        for number, each in list(self.objects.items()) * (2 if self.repeats else 1):
            if self.has_long_comments and chance(0.3):
                text += long_comment(random.choice(list(file.objects)))
            value, data, rows[number] = each.text, each.data, (1, len(text), each.generation)
            if data is not None:
                is_open = self.has_open_data and data is not INK
                if is_plain and not re.search(rb'/(Filter|Length)\b', value) and (is_open or chance(0.3)):
                    value, data = value.replace(b'<<', b'<</Filter/FlateDecode ', 1), deflated(data, is_open)
                value = stream(value, data, self.wrong_length, self.behind_stream, b'\n' * (not is_open))
            text += b'%d %d obj\n%s%s%s' % (number, each.generation, value, self.close, self.between)

        rows |= self.rows
        own = self.own_number or file.new_number() if self.kind != 'table' else 0
        file.next = max(file.next, 1 + max(rows, default=0))
        size = b'/Size %d' % (self.wrong_size + (1 + max([own, *rows]) if self.has_low_size else file.next))
        trailer = b'%s/Prev %d%s' % (self.trailer, file.sections[-2:][0 if self.skips else -1], size)
        if self.kind == 'hybrid':
            beside = {n: rows.pop(n) for n in list(rows) if rows[n][0] == 2 or chance(0.2)}
            trailer += b'/XRefStm %d' % len(text)
            text += cross_references(own, beside | {own: (1, len(text), 0)},
                                     self.with_reference(self.size_beside or size), self.in_references)
        file.sections.append(len(text))
        if self.kind == 'stream':
            text += cross_references(own, rows if self.is_unlisted else rows | {own: (1, len(text), 0)},
                                     trailer, self.in_references)
            text = text.removesuffix(b'endobj\n' if self.lacks_end else b'')
        else:
            rows = {0: (0, 0, 65535)} | rows if chance(0.5) else rows
            lines = [b'%d 1\n%010d %05d %c \n' % (n, place, generation, b'fn'[kind])
                     for n, (kind, place, generation) in sorted(rows.items()) if kind < 2]
            text += b'xref\n%strailer\n<<%s>>\n' % (b''.join(lines) or b'0 0\n', trailer)
        start = file.sections[-1] + self.wrong_start
        file.bytes = text + b'startxref%s%d\n%%%%EOF%s' % (self.behind_mark, start, self.end)

    def pack(self, rows):
        """Moves most of the objects into an object stream."""
        number, index, members, share = self.container or self.file.new_number(), b'', b'', random.choice([0.5, 1])
        for n, each in list(self.objects.items()):
            if each.data is None and not each.generation and chance(share):
                rows[n] = (2, number, len(index.split()) // 2)
                index, others = index + b'%d %d ' % (n, len(members)), members
                members += self.objects.pop(n).text + b'\n'
                self.file.containers[number] = index, others
        extended = b'/Extends %d 0 R' % self.extended if self.extended else b''
        head = b'<</Type/ObjStm/N %d/First %d%s>>' % (len(index.split()) // 2, len(index), extended)
        self.objects[number] = Object(head, index + members)

    def with_reference(self, text):
        return text.replace(b'@', b'%d 0 R' % random.choice(list(self.file.changed or [1])))

    def move_lengths(self):
        for each in [each for each in self.objects.values() if each.data is not None]:
            number = self.file.new_number()
            each.text = each.text.replace(b'<<', b'<</Length %d 0 R' % number, 1)
            self.objects[number] = Object(b'%d' % len(each.data))


def long_comment(number):
    """poppler reads lines of 255 bytes: where it cuts this one, something else may begin."""
    text = random.choice([b'%d\n', b'%d0 obj\n']) % number
    return b'%'.ljust(255 * random.choice([1, 2]) - random.choice([0, 1, 2]), b'x') + text


def deflated(data, is_open):
    """Without an end poppler goes on with what follows, if "endstream" begins no line."""
    if not is_open or len(data) > 65535:
        return zlib.compress(data)
    return b'x\1' + b''.join(struct.pack('<BHH', 0, length, 65535 - length) + text
                            for length, text in [(len(data), data), (random.randrange(80, 200), b'')])


def stream(dictionary, data, wrong_length=0, behind_word=b'\n', end=b'\n'):
    if not re.search(rb'/Length\b', dictionary):
        dictionary = dictionary.replace(b'<<', b'<</Length %d ' % (len(data) + wrong_length), 1)
    return dictionary + b'\nstream' + behind_word + data + end + b'endstream'


def cross_references(number, rows, trailer, more=b''):
    index = b' '.join(b'%d 1' % n for n in sorted(rows))
    data = b''.join(struct.pack('>BIH', *rows[n]) for n in sorted(rows))
    head = b'<<%s/Type/XRef/W[1 4 2]/Index[%s]%s>>' % (more, index, trailer)
    return b'%d 0 obj\n%s\nendobj\n' % (number, stream(head, data))
