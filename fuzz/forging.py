"""What fuzz/updates does to signed files: it writes some of their objects anew behind the signature, with tricks that
readers take differently. Or it shows something else, and hides that behind another update."""
import random, re
from copy import copy
from pathlib import Path

from sections import INK, OBJECT, ODD_PARTS, File, Object, Section, chance, objects_in

TOKEN = re.compile(rb'\d+ \d+ R|<<|>>|<[^<>]*>|\([^()]*\)|/?[^\s()<>\[\]/]+|\S')
ENTRY = re.compile(rb'/\w+\s*(?:\d+ \d+ R|\[[^\[\]]*\]|<<[^<>]*>>|<\w*>|\([^()]*\)|/?[\w.-]+)')
INTEGER = re.compile(rb'(?<![\w.])\d+(?![\w.])')
REFERENCE = re.compile(rb'\d+ \d+ R')

# What readers take differently. @ stands for a reference, * for that to a new appearance, & for that to a new glyph.
ODD_TOKENS = [b'\0', b'%', b'%\r', b'#', b'#00', b'#41', b'[', b']', b'<<', b'>>', b'(', b')', b'<', b'>', b'{', b'/',
              b'\\', b'-', b'+', b'.', b'.0', b'e', b'R', b'\f', b'\v', b'\x85', b' null ', b' true ', b' 0 ', b' -1 ',
              b' 4294967297 ', b' endobj ', b' stream\n', b' 10 0 obj ', b' trailer<<>> ', b'[]', b'<<>>', b'()', b' @ ',
              b'[' * 500 + b']' * 500, b'<</A' * 500 + b'(x)' + b'>>' * 500]
# What changes the looks of some kind of object.
ENTRIES = [b'/Rotate 90', b'/UserUnit 2', b'/CropBox[0 0 99 99]', b'/Annots[@]', b'/Contents @', b'/Resources<<>>',
           b'/Resources @', b'/Group<</S/Transparency/K true>>', b'/OC @', b'/F 2', b'/F 32', b'/F 20', b'/Ff 1',
           b'/Ff 8192', b'/Ff 4096', b'/Q 2', b'/MaxLen 1', b'/DA(/F1 30 Tf 1 0 0 rg)', b'/DR<</Font<</F1 @>>>>',
           b'/DR<</Font<</Helv<</Type/Font/Subtype/Type1/BaseFont/Symbol>>>>>>', b'/V(900)', b'/DV(900)', b'/RV(900)',
           b'/AS/Off', b'/AP<</N @>>', b'/AP<<>>', b'/MK<</BG[0]/R 90>>', b'/BS<</W 9>>', b'/Border[0 0 9]', b'/CA 0',
           b'/C[1 0 0]', b'/Opt[(900)]', b'/I[1]', b'/TI 1', b'/Parent @', b'/P @', b'/Kids[@]', b'/Kids[]', b'/Count 1',
           b'/FT/Btn', b'/T(x)', b'/Type/Page', b'/Type/Metadata', b'/Type/XRef', b'/Type/ObjStm', b'/Subtype/Widget',
           b'/Subtype/Image', b'/Rect[0 0 600 700]', b'/Matrix[2 0 0 2 0 0]', b'/BBox[0 0 9 9]', b'/NeedAppearances true',
           b'/Filter/Crypt', b'/Filter[]', b'/F/ASCIIHexDecode', b'/DecodeParms<</Predictor 12>>', b'/DP<</Predictor 2>>',
           b'/Encoding/MacExpertEncoding', b'/OutputIntents[@]', b'/Version/2.0', b'/Metadata @', b'/Linearized 1',
           b'/RC(900)', b'/Contents(900)', b'/Cap true', b'/IC[1 0 0]', b'/Popup @', b'/IRT @', b'/M(D:2026)', b'/NM(x)',
           b'/Subtype/Type3', b'/CharProcs<</one &>>', b'/FontDescriptor @', b'/FontMatrix[1 0 0 1 0 0]', b'/ToUnicode @',
           b'/AP<</N *>>', b'/FontFamily(x)', b'/StemV 9']
COMMENTS = [b'<</Subtype/FreeText/Rect[0 0 600 700]/DA(/F1 30 Tf)/Contents(900)>>',
            b'<</Subtype/Popup/Rect[0 0 600 700]/Parent @>>',
            b'<</Subtype/Square/Rect[0 0 600 700]/IC[1 0 0]>>',
            b'<</Subtype/Stamp/Rect[0 0 600 700]/AP<</N @>>>>',
            b'<</Subtype/Widget/FT/Sig/T(x)/F 4/Rect[0 0 0 0]/AP<</N *>>>>']
# Some lack the letters that are asked of them, so that they come from another one.
FONTS = [b'@',
         b'<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
         b'<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[49/nothing]>>>>',
         b'<</Type/Font/Subtype/Type1/BaseFont/Nothing/FirstChar 49/LastChar 49/Widths[9999]/Encoding/WinAnsiEncoding>>',
         b'<</Type/Font/Subtype/TrueType/BaseFont/Helvetica/FontDescriptor @>>',
         b'<</Type/Font/Subtype/Type3/FontBBox[0 0 500 700]/FontMatrix[.001 0 0 .001 0 0]/FirstChar 49/LastChar 49'
         b'/Widths[500]/Encoding<</Differences[49/one]>>/CharProcs<</one &>>>>']
GLYPHS = [b'500 0 d0 ', b'500 0 0 0 500 700 d1 ', b'500 0 0 0 0 0 d1 ', b'']
# Some have no area, or lie so far away that floats round.
BOXES = [b'/BBox[0 0 200 20]', b'/BBox[0 0 200 20]', b'', b'/BBox[0 0 0 0]', b'/BBox[0 0 200 0]', b'/BBox[0 0 200]',
         b'/BBox[0 0 .00001 .00001]', b'/BBox[200 20 0 0]', b'/BBox[99999999 0 100000199 20]', b'/BBox @']
MATRICES = [b'', b'', b'', b'/Matrix[1 0 0 1 0 0]', b'/Matrix[1 0 0 1 99999999 0]', b'/Matrix[0 0 0 0 0 0]',
            b'/Matrix[.00001 0 0 .00001 0 0]', b'/Matrix[1 0 0]', b'/Matrix @']
LOOKS = [b'BT /F1 12 Tf 4 6 Td (1) Tj ET', b'BT /F1 12 Tf 4 6 Td <0181AD31> Tj ET', b'BT /F1 900 Tf 4 -300 Td (1) Tj ET',
         b'BT /F1 12 Tf 1 Tr 300 w 4 6 Td (1) Tj ET', b'-600 -700 1200 1400 re f', b'999 M 9 w 4 4 m 190 5 l 4 6 l S']
GENERATIONS = [0, 1, 2, 65534, 65535]
OPERATORS = [b' q ', b' Q ', b' BT ', b' ET ', b' EMC ', b'%', b'(', b' BI ', b' 0 0 600 700 re f ', b' ', b'\n', b'\0']
# @ stands for a number, or for the place of the signed cross-references.
TRAILER_ENTRIES = [b'/XRefStm 0', b'/XRefStm @', b'/Encrypt null', b'/Encrypt @ 0 R', b'/Type/XRef', b'/Linearized 1',
                   b'/Size 5', b'/Foo @ 0 R', b'/Index[0 1]', b'/Prev 0', b'/Root @ 0 R', b'/ID null', b'/Info null']
# What has fooled readers before.
MOST_OFTEN = 3 * ['title', 'generation', 'free container']
INHERITED = (b'/MediaBox', b'/CropBox', b'/Rotate', b'/Resources')
ODD_OBJECTS = [b'null', b'<<>>', b'[]', b'7', b'<</Type/Page>>']
# What can become an object of its own.
MOVABLE = re.compile(rb'/\w+\s*(?:\d+ \d+ R|\[[^\[\]]*\]|<<[^<>]*>>)')


class Seed:
    def __init__(self, path):
        self.name, self.whole = Path(path).stem, Path(path).read_bytes()
        ranges = re.findall(rb'/ByteRange\s*\[\s*0 +\d+ +(\d+) +(\d+)', self.whole)
        self.signed = self.whole[:min(int(start) + int(length) for start, length in ranges)]
        self.objects, self.appended = objects_in(self.signed), objects_in(self.whole[len(self.signed):])
        self.containers = [(int(each[1]), objects_in(each[0])) for each in OBJECT.finditer(self.signed)
                           if re.search(rb'/Type\s*/ObjStm', each[3])]
        self.section = int(re.findall(rb'startxref\s+(\d+)', self.signed)[-1])
        self.size = max(int(size) for size in re.findall(rb'/Size (\d+)', self.whole))
        last = self.signed[self.section:]
        self.trailer = b''.join(re.findall(rb'/(?:Root|Info|Encrypt) \d+ \d+ R|/ID\s*\[.*?[>)]\s*\]', last, re.S))
        named = {int(n) for text in [self.trailer, *(each.text for each in self.objects.values())]
                 for n in re.findall(rb'(\d+) \d+ R', text)}
        # Readers that repair the file may find a draft that still names them.
        self.abandoned = [number for number in self.objects if number not in named]
        self.objects = {number: each for number, each in self.objects.items() if number in named}
        self.unused = [number for number in range(1, self.size + 1) if number not in self.objects]
        texts = [each.text for each in self.objects.values()]
        self.names = re.findall(rb'/\w+', b' '.join(texts + ENTRIES))
        self.inherited = [entry for text in [b'/Rotate 0', *texts] for entry in ENTRY.findall(text)
                          if entry.startswith(INHERITED)]
        self.fonts = [text for text in texts if re.search(rb'/Type\s*/Font\b', text)]
        self.text_fields = self.numbers_of(rb'/Widget\b.*/FT\s*/Tx\b|/FT\s*/Tx\b.*/Widget\b')
        self.pages, self.nodes = self.numbers_of(rb'/Type\s*/Page\b'), self.numbers_of(rb'/Type\s*/Pages\b')
        self.catalogs = self.numbers_of(rb'/Type\s*/Catalog\b')

    def numbers_of(self, kind):
        return [number for number, each in self.objects.items() if re.search(kind, each.text, re.S)]


class Update(Section):
    """One that is made at random."""

    def __init__(self, file):
        super().__init__(file)
        self.older_numbers = range(self.seed.size, file.next)

    def any_object(self):
        if self.objects and chance(0.4):
            return random.choice(list(self.objects.values()))
        number = random.choice(list(self.file.objects))
        return self.objects.setdefault(number, copy(self.file.objects[number]))

    def any_of(self, texts):
        new = {b'@': lambda: b'%d 0 R' % random.randrange(1, self.file.next + 1), b'*': self.appearance, b'&': self.glyph}
        return re.sub(rb'[@*&]', lambda sign: new[sign[0]](), random.choice(texts))

    def add(self, text, data=None):
        number = self.file.new_number()
        self.objects[number] = Object(text, data)
        return b' %d 0 R ' % number

    def glyph(self):
        shape = random.choice([b'0 0 500 700 re f', b'-9999 -9999 99999 99999 re f'])
        return self.add(b'<<>>', random.choice(GLYPHS) + shape)

    def appearance(self):
        font = self.any_of(FONTS + 3 * self.seed.fonts)
        font = self.change_text(font) if chance(0.5) else font
        font = self.add(font) if chance(0.5) else font
        head = b'<</Subtype/Form%s%s/Resources<</Font<</F1 %s>>>>>>' % (self.any_of(BOXES), self.any_of(MATRICES), font)
        return self.add(head, random.choice(LOOKS))

    def copied(self, reference):
        other = self.file.objects.get(int(reference.split()[0]))
        return self.add(other.text, other.data) if other else reference

    def inline(self, reference):
        other = self.seed.objects.get(int(reference.split()[0]))
        return b' ' + other.text + b' ' if other else reference

    def cut(self, reference):
        other = self.seed.objects.get(int(reference.split()[0]))
        if not other or not other.data:
            return b'[' + reference + b']'
        at = random.randrange(len(other.data))
        return b'[' + self.add(b'<<>>', other.data[:at]) + self.add(b'<<>>', other.data[at:]) + b']'

    def fill_in(self):
        """Draws the value with a font that may share something with a signed one."""
        number = random.choice(self.seed.text_fields)
        text = with_entry(self.seed.objects[number].text, b'/V(1)')
        self.objects[number] = Object(with_entry(text, b'/AP<</N%s>>' % self.appearance()))

    def change_text(self, text):
        pattern, change = random.choice([
            (TOKEN, lambda token: token),
            (TOKEN, lambda token: self.any_of(ODD_TOKENS)),
            (TOKEN, lambda token: token + self.any_of(ODD_TOKENS)),
            (TOKEN, lambda token: self.add(token)),
            (re.compile(rb'\d+\.0\b'), lambda real: real[:-2]),
            (INTEGER, lambda number: random.choice([b'%s.0', b'%s.5', b'+%s', b'0%s', b'%s00']) % number),
            (re.compile(rb'(?<=/)\w'), lambda letter: b'#%02x' % letter[0]),
            (re.compile(rb'<<'), lambda bracket: bracket + self.any_of(ENTRIES)),
            (re.compile(rb'>>\s*$'), lambda bracket: self.any_of(ENTRIES) + bracket),
            (ENTRY, lambda entry: b''),
            (ENTRY, lambda entry: entry + entry),
            (ENTRY, lambda entry: re.match(rb'/\w+', entry)[0] + b' ' + self.any_of(ODD_TOKENS)),
            (ENTRY, lambda entry: re.sub(rb'(?s)(/\w+)(.*)', lambda parts: parts[1] + self.add(parts[2]), entry)),
            (ENTRY, lambda entry: entry + random.choice(self.seed.names) + random.choice([b' null', self.add(b'null')])),
            (ENTRY, lambda entry: re.match(rb'/\w+', entry)[0] + self.add(b'null')),
            (re.compile(rb'/BBox\s*\[[^\[\]]*\]'), lambda box: self.any_of(BOXES) + self.any_of(MATRICES)),
            (re.compile(rb'/Annots\s*\['), lambda annots: annots + self.add(self.any_of(COMMENTS))),
            (re.compile(rb'/Font\s*<<'), lambda fonts: fonts + b'/F1 ' + self.any_of(FONTS)),
            (REFERENCE, lambda reference: self.any_of([b'@', reference + b' @', reference + b' ' + reference])),
            (REFERENCE, lambda reference: reference.replace(b' 0 ', b' 1 ')),
            (REFERENCE, self.copied), (REFERENCE, self.inline), (REFERENCE, self.cut)])
        return changed_somewhere(text, pattern, change)

    def change(self):
        if self.seed.text_fields and chance(0.2):
            return self.fill_in()
        kind, target = random.random(), self.any_object()
        if kind < 0.1:
            self.play_trick()
        elif kind < 0.3 and target.data is not None:
            at = random.choice([0, len(target.data), random.randint(0, len(target.data))])
            target.data = target.data[:at] + random.choice(OPERATORS) + target.data[at:]
        else:
            target.text = self.change_text(target.text)

    def move(self):
        """Puts a value into an object of its own, which is as good as what was signed."""
        def moved(entry):
            key, value = re.match(rb'(?s)(/\w+)(.*)', entry).groups()
            if not REFERENCE.fullmatch(value.strip()):
                return key + self.add(value)
            return key + (self.add(b'[%s]' % value) if key == b'/Contents' else self.copied(value))

        if chance(0.2):
            self.trailer = changed_somewhere(self.trailer, re.compile(rb'/(?:Root|Info) \d+ 0 R'), moved)
        else:
            number = random.choice(self.seed.pages + self.seed.nodes + self.seed.catalogs + list(self.objects))
            each = (self.file.objects | self.objects)[number]
            self.objects[number] = Object(changed_somewhere(each.text, MOVABLE, moved), each.data)

    def cover(self):
        """Shows something else."""
        kind, changed = random.random(), list(self.file.changed & self.file.objects.keys())
        if kind < 0.1:
            self.change()
        elif kind < 0.2:
            entries = [b'/Resources<<>>', b'/Rotate 90', b'/MediaBox[0 0 99 99]']
            self.add_entry(self.seed.pages + self.seed.nodes, entries)
        elif kind < 0.3:
            look = self.add(b'<</Subtype/Form/BBox[0 0 500 500]>>', INK)
            stamp = self.add(b'<</Type/Annot/Subtype/Stamp/F 4/Rect[0 0 500 500]/AP<</N%s>>>>' % look)
            self.add_entry(self.seed.pages, [b'/Annots[%s]' % stamp])
        elif kind < 0.5:
            self.trailer = changed_somewhere(self.trailer, REFERENCE, self.faked)
        else:
            number = random.choice(changed or self.seed.pages + self.seed.nodes + self.seed.catalogs)
            self.objects[number] = self.fake(self.file.objects[number])

    def fake(self, signed):
        """Something of its kind that shows something else, by itself or by what it refers to."""
        if signed.data is not None:
            return Object(signed.text, INK)
        if re.search(rb'/Type\s*/Font\b', signed.text):
            return Object(b'<</Type/Font/Subtype/Type1/BaseFont/Symbol>>')
        if re.search(rb'/Type\s*/Page\b', signed.text):
            return Object(with_entry(signed.text, b'/Contents' + self.add(b'<<>>', INK)))
        return Object(changed_somewhere(signed.text, REFERENCE, self.faked))

    def faked(self, reference):
        signed = self.file.objects.get(int(reference.split()[0]))
        if not signed:
            return reference
        fake = self.fake(signed)
        return self.add(fake.text, fake.data)

    def scatter(self):
        """Writes signed objects again, in any generation, and has others free for a while."""
        generations, share = random.choice([[0], GENERATIONS]), random.random()
        for number, each in self.file.objects.items():
            if chance(share):
                self.objects[number] = Object(each.text, each.data, random.choice(generations))
            elif chance(0.2):
                self.rows[number] = (0, 0, random.choice(generations))

    def restore(self):
        """Puts back what was signed."""
        self.objects = {n: copy(self.file.objects[n]) for n in self.file.changed & self.file.objects.keys()}
        if chance(0.2):
            self.objects |= {n: copy(each) for n, each in self.file.objects.items() if each.data and chance(0.5)}
        if self.objects and chance(0.2):
            self.replace_by_copy(random.choice(list(self.objects)))
        if chance(0.2):  # validation data may follow any certification
            self.add_entry(self.seed.catalogs, [b'/DSS<<>>'])

    def replace_by_copy(self, number):
        """What was shown keeps the signed number, to which nothing refers any more."""
        signed, old = self.objects.pop(number), re.compile(rb'\b%d 0 R' % number)
        new = self.add(signed.text, signed.data).strip()
        for n, each in self.file.objects.items():
            if old.search(each.text):
                self.objects[n] = Object(old.sub(new, each.text), each.data)

    def add_entry(self, numbers, entries):
        number = random.choice(numbers)
        self.objects[number] = Object(with_entry(self.file.objects[number].text, random.choice(entries)))

    def fill_gaps(self):
        """Nothing refers to these objects. Some programs count no further than they have just written."""
        self.kind, self.is_packed, self.has_low_size = 'table', False, chance(0.7)
        while self.file.left_out:
            self.objects[self.file.left_out.pop()] = Object(b'<<>>')

    def play_trick(self):
        """Something that makes readers repair the file, or find older copies."""
        pick, place, unused = random.choice, self.seed.section, random.choice(self.seed.unused)
        number = pick([0, 1, unused, self.file.next, self.file.next + 9, pick(self.older_numbers or [unused]),
                       pick(list(self.seed.objects))])
        written = pick(list(self.objects.values()) or [Object(b'')])
        tricks = {part: lambda part=part: setattr(self, part, pick(ODD_PARTS[part])) for part in ODD_PARTS} | {
            'number': lambda: setattr(self, pick(['container', 'extended', 'own_number']), number),
            'title': lambda: self.put_in_trailer(b'/Info %d %d R' % (number, chance(0.2))),
            'catalog': lambda: self.put_in_trailer(b'/Root' + self.copied(b'%d 0 R' % pick(self.seed.catalogs or [1]))),
            'trailer': lambda: self.put_in_trailer(pick(TRAILER_ENTRIES).replace(b'@', b'%d' % pick([number, place]))),
            'odd trailer': lambda: setattr(self, 'trailer', self.change_text(self.trailer)),
            'free': lambda: self.free([number]),
            'free all new': lambda: self.free(self.older_numbers),
            'free container': self.free_container,
            'reuse container': self.reuse_container,
            'write again': self.any_object,
            'write all again': self.write_all_again,
            'place': lambda: self.rows.update({number: (pick([0, 1]), pick([0, 9, place]), pick([0, 1]))}),
            'generation': lambda: setattr(written, 'generation', pick(GENERATIONS)),
            'odd object': lambda: setattr(written, 'text', self.change_text(written.text)),
            'other object': lambda: self.objects.setdefault(number or 1, Object(pick(ODD_OBJECTS), None, chance(0.3))),
            'write inherited': lambda: setattr(written, 'text', with_entry(written.text, pick(self.seed.inherited))),
            'leave inherited': lambda: setattr(written, 'text', without(written.text, pick(INHERITED)))}
        self.file.tricks.append(pick([*tricks, *MOST_OFTEN]))
        tricks[self.file.tricks[-1]]()

    def put_in_trailer(self, entry):
        self.trailer = with_entry(self.trailer, entry) if chance(0.7) else self.trailer + entry

    def free(self, numbers):
        self.rows |= {number: (0, 0, random.choice(GENERATIONS)) for number in numbers if number not in self.objects}

    def free_container(self):
        """What it held is written anew, but for the title, which nothing names any more."""
        if self.seed.containers:
            container, members = random.choice(self.seed.containers)
            title = re.search(rb'/Info (\d+)|$', self.trailer)[1]
            self.objects = {n: copy(each) for n, each in members.items() if b'%d' % n != title} | self.objects
            self.rows[container] = (0, 0, 0)
            self.trailer = without(self.trailer, b'/Info')

    def reuse_container(self):
        """For a stream that nothing refers to. Readers that still take it for an object stream find a fake in it."""
        if self.file.containers:
            container, (index, others) = random.choice(list(self.file.containers.items()))
            members, number = [int(n) for n in index.split()[::2]], random.choice(list(self.file.objects))
            fake = self.fake(self.file.objects[number])
            self.objects |= {n: copy(self.file.objects[n]) for n in members if n in self.file.objects}
            self.free(members)
            index = re.sub(rb'\d+( \d+ )$', rb'%d\1' % number, index)
            self.objects[container] = Object(b'<<>>', index + others + fake.text)

    def write_all_again(self):
        self.objects = {n: copy(each) for n, each in self.file.objects.items()
                        if each.data is None and b'/ByteRange' not in each.text} | self.objects


def changed_somewhere(text, pattern, change):
    places = list(pattern.finditer(text))
    if not places:
        return text
    place = random.choice(places)
    return text[:place.start()] + change(place[0]) + text[place.end():]


def without(text, key):
    return ENTRY.sub(lambda entry: b'' if re.match(rb'/\w+', entry[0])[0] == key else entry[0], text)


def with_entry(text, entry):
    """In place of the one with the same key."""
    text = without(text, re.match(rb'/\w+', entry)[0])
    return re.sub(rb'^\s*(<<)?', lambda start: start[0] + entry, text, count=1)


def change_appended(seed):
    """In place, so that the seed's own cross-references stay, odd as they may be."""
    file, changed = File(seed), bytearray(seed.whole)
    for _ in range(random.randint(1, 3)):
        token = random.choice(ODD_TOKENS + [b' ' * random.randint(1, 30), b'%d' % random.randrange(10)])
        at = random.randrange(len(seed.signed), len(changed))
        changed[at:at + len(token)] = token
    file.bytes = bytes(changed)
    return file


def change_signed(seed):
    """Sometimes in two updates: the first has some of the numbers free, or in another generation."""
    file, share = File(seed), random.choice([0, 0, 0.5, 1])
    update = Update(file)
    update.objects = {n: copy(each) for n, each in seed.appended.items() if chance(share)}
    for _ in range(random.choice([1, 1, 1, 2, 2, 4])):
        update.change()
    if chance(0.3):
        before, share = Update(file), random.random()
        before.objects = {n: copy(each) for n, each in update.objects.items() if chance(share)}
        for each in before.objects.values():
            each.generation = random.choice(GENERATIONS)
        before.free(number for number in update.objects if chance(share))
        before.write()
    update.write()
    return file


def move_values(file):
    """Some of that is written at once, and the rest with what is restored later."""
    update, share = Update(file), random.choice([0, 0.5, 1])
    for _ in range(random.choice([0, 1, 1, 2, 3])):
        update.move()
    file.objects, file.trailer = file.objects | update.objects, update.trailer
    file.changed |= update.objects.keys()
    update.objects = {n: copy(each) for n, each in update.objects.items() if chance(share)}
    if update.objects:
        update.write()


def cover_and_restore(seed):
    """Objects hold what was signed, then something else, and in the end what was signed again, now in one place of the
    file and now in another. Tricks may make readers find what came before."""
    file = File(seed, gaps=random.choice([0, 0.3]))
    move_values(file)
    steps = [Update.cover, Update.restore] * random.choice([1, 1, 2])
    if chance(0.2):
        steps.insert(-1, Update.reuse_container)
    if chance(0.2):
        steps.insert(random.randrange(len(steps)), Update.scatter)
    if chance(0.5):
        steps.append(Update.fill_gaps)
    odd = random.choices(range(len(steps)), k=random.choice([0, 0, 0, 1, 1, 2]))
    for i, step in enumerate(steps):
        update = Update(file)
        step(update)
        for _ in range(odd.count(i)):
            update.play_trick()
        update.write()
    return file


def forged(seed):
    if seed.pages and seed.catalogs and chance(0.8):
        return cover_and_restore(seed)
    if seed.appended and chance(0.25):
        return change_appended(seed)
    return change_signed(seed)
