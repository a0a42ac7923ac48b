"""Makes the PDF files that the benchmarks run on. They are written piece by piece, and the same each time."""

import random
import sys
import zlib

from scans import Scanner

WORDS = (
    "the of and to in a is that for it as with be by on not this are or from at which an have has their "
    "agreement party shall section notice payment service term date property rights claim article report "
    "schedule amount period written consent liability insurance delivery inspection warranty termination"
).split()


class Writer:
    """A PDF file that grows object by object."""

    def __init__(self, path):
        self.file = open(path, "wb")
        self.places = {}
        self.next = 1
        self.file.write(b"%PDF-1.6\n%\xe2\xe3\xcf\xd3\n")

    def reserve(self):
        self.next += 1
        return self.next - 1

    def add(self, text, data=None, number=None):
        number = number or self.reserve()
        self.places[number] = self.file.tell()
        if data is not None:
            text = f"<<{text}/Length {len(data)}>>\nstream\n"
        self.file.write(f"{number} 0 obj\n{text}".encode())
        if data is not None:
            self.file.write(data)
            self.file.write(b"\nendstream")
        self.file.write(b"\nendobj\n")
        return number

    def add_scan(self, scanner):
        return self.add(
            f"/Type/XObject/Subtype/Image/Width {scanner.width}/Height {scanner.height}"
            "/ColorSpace/DeviceGray/BitsPerComponent 8/Filter/DCTDecode",
            scanner.page(),
        )

    def finish(self, root):
        start = self.file.tell()
        self.file.write(f"xref\n0 {self.next}\n0000000000 65535 f \n".encode())
        for number in range(1, self.next):
            self.file.write(b"%010d 00000 n \n" % self.places[number])
        self.file.write(
            f"trailer\n<</Size {self.next}/Root {root} 0 R/ID[<{'0123456789abcdef' * 2}><{'0123456789abcdef' * 2}>]>>\n"
            f"startxref\n{start}\n%%EOF\n".encode()
        )
        self.file.close()


def references(numbers):
    return "[" + " ".join(f"{number} 0 R" for number in numbers) + "]"


def page_of_text(chance):
    """As typesetters write it, with a little space taken away or added behind each word."""
    text = "BT /F1 10 Tf 14 TL 60 760 Td\n"
    for _ in range(45):
        words = zip(chance.choices(WORDS, k=14), chance.choices(range(-399, -250), k=14))
        text += "[" + "".join(f"({word}){space}" for word, space in words) + "]TJ T*\n"
    return zlib.compress((text + "ET").encode())


def form(writer, page, font, count):
    """Text fields in columns on the page. Answers them and the form."""
    fields = []
    for i in range(count):
        left, top = 50 + i % 10 * 50, 50 + i // 10 % 70 * 10
        look = writer.add(
            f"/Type/XObject/Subtype/Form/BBox[0 0 45 9]/Resources<</Font<</F1 {font} 0 R>>>>",
            f"/Tx BMC q BT /F1 7 Tf 1 2 Td (value {i}) Tj ET Q EMC".encode(),
        )
        fields.append(
            writer.add(
                f"<</Type/Annot/Subtype/Widget/FT/Tx/T(field{i})/V(value {i})/F 4/P {page} 0 R/DA(/F1 7 Tf 0 g)"
                f"/Rect[{left} {top} {left + 45} {top + 9}]/AP<</N {look} 0 R>>>>"
            )
        )
    fields.append(
        writer.add(
            f"<</Type/Annot/Subtype/Widget/FT/Sig/T(signature)/F 4/P {page} 0 R/Rect[300 790 550 830]>>"
        )
    )
    return fields, f"<</Fields{references(fields)}/DA(/F1 7 Tf 0 g)/DR<</Font<</F1 {font} 0 R>>>>>>"


def make(path, page_count, field_count, links=0, is_scanned=False, shares_resources=False):
    """Pages of text with links, or with a scanned picture. The first one has the form."""
    chance = random.Random(1)
    scanner = Scanner(chance) if is_scanned else None
    writer = Writer(path)
    tree = writer.reserve()
    font = writer.add("<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>")
    pages = [writer.reserve() for _ in range(page_count)]
    fields, acro_form = form(writer, pages[0], font, field_count)
    shared = writer.add(f"<</Font<</F1 {font} 0 R>>>>") if shares_resources else None
    for index, page in enumerate(pages):
        annotations = list(fields) if index == 0 else []
        for i in range(links):
            target = writer.add(f"[{chance.choice(pages)} 0 R/XYZ 60 {780 - i * 14} 0]")
            annotations.append(
                writer.add(
                    f"<</Type/Annot/Subtype/Link/Border[0 0 0]/Dest {target} 0 R"
                    f"/Rect[60 {760 - i * 14} 300 {772 - i * 14}]>>"
                )
            )
        content = page_of_text(chance)
        images = ""
        if scanner:
            images = f"/XObject<</Im1 {writer.add_scan(scanner)} 0 R>>"
            content = zlib.compress(b"q 595 0 0 842 0 0 cm /Im1 Do Q")
        contents = writer.add("/Filter/FlateDecode", content)
        resources = shared or writer.add(f"<</Font<</F1 {font} 0 R>>{images}>>")
        writer.add(
            f"<</Type/Page/Parent {tree} 0 R/MediaBox[0 0 595 842]/Resources {resources} 0 R"
            f"/Contents {contents} 0 R/Annots {writer.add(references(annotations))} 0 R>>",
            number=page,
        )
    writer.add(f"<</Type/Pages/Count {page_count}/Kids{references(pages)}>>", number=tree)
    writer.finish(writer.add(f"<</Type/Catalog/Pages {tree} 0 R/AcroForm {writer.add(acro_form)} 0 R>>"))


if __name__ == "__main__":
    folder = sys.argv[1]
    make(f"{folder}/small.pdf", page_count=3, field_count=20, links=8)
    make(f"{folder}/objects.pdf", page_count=5000, field_count=500, links=8)
    make(f"{folder}/shared.pdf", page_count=5000, field_count=1000, shares_resources=True)
    make(f"{folder}/images.pdf", page_count=160, field_count=500, is_scanned=True)
