"""What fuzz/updates does to signed files: it writes some of their objects anew behind the signature, with tricks that
readers take differently."""
import random, re, struct, zlib
from pathlib import Path

OBJECT = re.compile(rb'(\d+) (\d+) obj\s*(.*?)(?:(?<=[>\s])stream\r?\n(.*?)\r?\n?endstream\s*)?endobj', re.S)
TOKEN = re.compile(rb'\d+ \d+ R|<<|>>|<[^<>]*>|\([^()]*\)|/?[^\s()<>\[\]/]+|\S')
ENTRY = re.compile(rb'/\w+\s*(?:\d+ \d+ R|\[[^\[\]]*\]|<<[^<>]*>>|<\w*>|\([^()]*\)|/?[\w.-]+)')
REFERENCE = re.compile(rb'\d+ \d+ R')
TEXT_FIELD = re.compile(rb'/Widget\b.*/FT\s*/Tx\b|/FT\s*/Tx\b.*/Widget\b', re.S)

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


class Object:
    def __init__(self, generation, text, data):
        self.generation, self.text, self.data = generation, text, data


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
                objects[member] = Object(0, members[start:end], None)
        elif not re.search(rb'/Type\s*/(XRef|ObjStm)', value):
            objects[int(number)] = Object(int(generation), value, data)
    return objects


class Seed:
    def __init__(self, path):
        self.name, self.whole = Path(path).stem, Path(path).read_bytes()
        ranges = re.findall(rb'/ByteRange\s*\[\s*0 +\d+ +(\d+) +(\d+)', self.whole)
        self.signed = self.whole[:min(int(start) + int(length) for start, length in ranges)]
        self.objects, self.appended = objects_in(self.signed), objects_in(self.whole[len(self.signed):])
        self.section = int(re.findall(rb'startxref\s+(\d+)', self.signed)[-1])
        self.size = max(int(size) for size in re.findall(rb'/Size (\d+)', self.whole))
        last = self.signed[self.section:]
        entries = re.findall(rb'/(?:Root|Info|Encrypt) \d+ \d+ R|/ID\s*\[.*?[>)]\s*\]', last, re.S)
        self.trailer = b''.join(entries)
        texts = [each.text for each in self.objects.values()]
        self.names = re.findall(rb'/\w+', b' '.join(texts + ENTRIES))
        self.fonts = [text for text in texts if re.search(rb'/Type\s*/Font\b', text)]
        self.text_fields = [n for n, each in self.objects.items() if TEXT_FIELD.search(each.text)]


class Update:
    """Some of the objects that were appended to a seed, to be changed and written with cross-references of their own."""

    def __init__(self, seed):
        share = random.choice([0, 0, 0.5, 1])
        self.seed, self.size, self.freed, self.trailer = seed, seed.size, {}, seed.trailer
        self.objects = {n: Object(**vars(o)) for n, o in seed.appended.items() if random.random() < share}

    def any_object(self):
        if self.objects and random.random() < 0.4:
            return random.choice(list(self.objects.values()))
        number = random.choice(list(self.seed.objects))
        return self.objects.setdefault(number, Object(**vars(self.seed.objects[number])))

    def any_of(self, texts):
        new = {b'@': lambda: b'%d 0 R' % random.randrange(1, self.size + 1), b'*': self.appearance, b'&': self.glyph}
        return re.sub(rb'[@*&]', lambda sign: new[sign[0]](), random.choice(texts))

    def add(self, text, data=None):
        self.objects[self.size] = Object(0, text, data)
        self.size += 1
        return b' %d 0 R ' % (self.size - 1)

    def glyph(self):
        shape = random.choice([b'0 0 500 700 re f', b'-9999 -9999 99999 99999 re f'])
        return self.add(b'<<>>', random.choice(GLYPHS) + shape)

    def appearance(self):
        font = self.any_of(FONTS + 3 * self.seed.fonts)
        font = self.change_text(font) if random.random() < 0.5 else font
        font = self.add(font) if random.random() < 0.5 else font
        head = b'<</Subtype/Form%s%s/Resources<</Font<</F1 %s>>>>>>' % (self.any_of(BOXES), self.any_of(MATRICES), font)
        return self.add(head, random.choice(LOOKS))

    def copy(self, reference):
        other = self.seed.objects.get(int(reference.split()[0]))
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
        value = b'/V(1)/AP<</N%s>>>>' % self.appearance()
        text = re.sub(rb'/V\s*(<\w*>|\([^()]*\))|/AP\s*<<[^<>]*>>', b'', self.seed.objects[number].text)
        self.objects[number] = Object(0, re.sub(rb'>>\s*$', lambda _: value, text), None)

    def change_text(self, text):
        pattern, change = random.choice([
            (TOKEN, lambda token: token),
            (TOKEN, lambda token: self.any_of(ODD_TOKENS)),
            (TOKEN, lambda token: token + self.any_of(ODD_TOKENS)),
            (TOKEN, lambda token: self.add(token)),
            (re.compile(rb'\d+\.0\b'), lambda real: real[:-2]),
            (re.compile(rb'(?<![\w.])\d+(?![\w.])'), lambda number: random.choice([b'%s.0', b'+%s', b'0%s', b'%s00']) % number),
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
            (REFERENCE, self.copy), (REFERENCE, self.inline), (REFERENCE, self.cut)])
        places = list(pattern.finditer(text))
        if not places:
            return text
        place = random.choice(places)
        return text[:place.start()] + change(place[0]) + text[place.end():]

    def change(self):
        if self.seed.text_fields and random.random() < 0.2:
            return self.fill_in()
        kind, target = random.random(), self.any_object()
        if kind < 0.04:
            self.freed[random.choice(list(self.seed.objects))] = random.choice(GENERATIONS)
        elif kind < 0.06:
            target.generation = random.choice(GENERATIONS)
        elif kind < 0.07:
            self.size = random.choice([4194303, 4194304, 8388606])
        elif kind < 0.1:
            self.trailer = self.change_text(self.trailer)
        elif kind < 0.3 and target.data is not None:
            at = random.choice([0, len(target.data), random.randint(0, len(target.data))])
            target.data = target.data[:at] + random.choice(OPERATORS) + target.data[at:]
        else:
            target.text = self.change_text(target.text)

    def bytes(self):
        """Sometimes in two sections: the first has some of the numbers free, or in another generation."""
        file, previous = self.seed.signed, self.seed.section
        if random.random() < 0.3:
            numbers = random.sample(list(self.objects), random.randint(0, len(self.objects)))
            freed = {number: random.choice(GENERATIONS) for number in numbers if random.random() < 0.5}
            others = {n: Object(random.choice(GENERATIONS), self.objects[n].text, self.objects[n].data)
                      for n in numbers if n not in freed}
            file, previous = self.append(file, previous, others, freed)
        objects = {n: each for n, each in self.objects.items() if n not in self.freed}
        return self.append(file, previous, objects, self.freed)[0]

    def append(self, file, previous, objects, freed):
        """The file with one more section, and where its cross-references stand."""
        is_plain, is_table = b'/Encrypt' not in self.trailer, random.random() < 0.6
        file, entries = file + b'\n', {number: (0, 0, generation) for number, generation in freed.items()}
        if is_plain and not is_table and random.random() < 0.5:
            self.pack(objects, entries)
        for number, each in objects.items():
            entries[number] = (1, len(file), each.generation)
            text, data = each.text, each.data
            if data is not None:
                if is_plain and b'/Filter' not in text and random.random() < 0.3:
                    text, data = text.replace(b'<<', b'<</Filter/FlateDecode ', 1), zlib.compress(data)
                text = stream(text, data)
            file += b'%d %d obj\n%s\nendobj\n' % (number, each.generation, text)

        start, trailer = len(file), b'%s/Prev %d/Size %d' % (self.trailer, previous, self.size + 1)
        if is_table:
            lines = (b'%d 1\n%010d %05d %c \n' % (n, e[1], e[2], b'fn'[e[0]]) for n, e in sorted(entries.items()))
            file += b'xref\n0 1\n0000000000 65535 f \n%strailer\n<<%s>>\n' % (b''.join(lines), trailer)
        else:
            entries[self.size] = (1, start, 0)
            index = b' '.join(b'%d 1' % number for number in sorted(entries))
            rows = b''.join(struct.pack('>BIH', *entry) for _, entry in sorted(entries.items()))
            head = b'<</Type/XRef/W[1 4 2]/Index[%s]%s>>' % (index, trailer)
            file += b'%d 0 obj\n%s\nendobj\n' % (self.size, stream(head, rows))
            self.size += 1
        return file + b'startxref\n%d\n%%%%EOF\n' % start, start

    def pack(self, objects, entries):
        """Moves some of the objects into an object stream."""
        index, members, share = b'', b'', random.choice([0.5, 1])
        for number, each in list(objects.items()):
            if each.data is None and not each.generation and random.random() < share:
                entries[number] = (2, self.size, len(index.split()) // 2)
                index += b'%d %d ' % (number, len(members))
                members += objects.pop(number).text + b'\n'
        head = b'<</Type/ObjStm/N %d/First %d>>' % (len(index.split()) // 2, len(index))
        objects[self.size] = Object(0, head, index + members)
        self.size += 1


def stream(dictionary, data):
    return dictionary.replace(b'<<', b'<</Length %d ' % len(data), 1) + b'\nstream\n' + data + b'\nendstream'


def changed(seed):
    if len(seed.whole) > len(seed.signed) and random.random() < 0.25:
        # In place, so that the seed's own cross-references stay, odd as they may be.
        file = bytearray(seed.whole)
        for _ in range(random.randint(1, 3)):
            token = random.choice(ODD_TOKENS + [b' ' * random.randint(1, 30), b'%d' % random.randrange(10)])
            at = random.randrange(len(seed.signed), len(file))
            file[at:at + len(token)] = token
        return bytes(file)
    update = Update(seed)
    for _ in range(random.choice([1, 1, 1, 2, 2, 4])):
        update.change()
    return update.bytes()
