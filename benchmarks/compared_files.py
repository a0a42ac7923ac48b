"""Makes the pairs of PDF files that are compared. All pages of a file share one resource dictionary."""

import random
import sys
import zlib
from itertools import accumulate
from pathlib import Path

from files import Writer, references
from scans import Scanner

WORDS_ON_A_PAGE = 500
PAGES_OF_THE_CHAPTER = 50
PROFILE = Path("/usr/share/color/icc/ghostscript/srgb.icc")


def pages_of_words(count, seed):
    """A few words are frequent and most are rare, as in a language."""
    letters = random.Random(0)
    words = ["".join(letters.choices("abcdefghijklmnop", k=letters.randint(2, 8))) for _ in range(20000)]
    weights = list(accumulate(1 / rank for rank in range(1, len(words) + 1)))
    chance = random.Random(seed)
    return [chance.choices(words, cum_weights=weights, k=WORDS_ON_A_PAGE) for _ in range(count)]


def changed(pages, step):
    """With another word in the middle of every so many pages."""
    return [page[:250] + ["CHANGED"] + page[251:] if i % step == 0 else page for i, page in enumerate(pages)]


def typeset(words):
    lines = "".join(f"({' '.join(words[i : i + 10])})'\n" for i in range(0, len(words), 10))
    return f"BT /F1 10 Tf 14 TL 50 760 Td\n{lines}ET"


def output_intent(writer):
    """Documents for the archive say which device their colours are for."""
    profile = writer.add("/N 3", PROFILE.read_bytes())
    intent = f"<</S/GTS_PDFA1/OutputConditionIdentifier(sRGB)/DestOutputProfile {profile} 0 R>>"
    return f"/OutputIntents[{intent}]"


def write(path, contents, scanner=None, is_archived=False):
    writer = Writer(path)
    tree = writer.reserve()
    font = writer.add("<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>")
    resources = writer.add(f"<</Font<</F1 {font} 0 R>>>>")
    pages = []
    for content in contents:
        if scanner:
            resources = writer.add(f"<</XObject<</Im1 {writer.add_scan(scanner)} 0 R>>>>")
        stream = writer.add("/Filter/FlateDecode", zlib.compress(content.encode()))
        pages.append(writer.add(f"<</Type/Page/Parent {tree} 0 R/Resources {resources} 0 R/Contents {stream} 0 R>>"))
    writer.add(f"<</Type/Pages/MediaBox[0 0 612 792]/Count {len(pages)}/Kids{references(pages)}>>", number=tree)
    intent = output_intent(writer) if is_archived else ""
    writer.finish(writer.add(f"<</Type/Catalog/Pages {tree} 0 R{intent}>>"))


def rewritten(contents):
    """They look as before, which only drawing them shows."""
    return [f"q {content} Q" for content in contents]


def make_texts(folder, count):
    pages = pages_of_words(count, seed=1)
    versions = {
        "original": pages,
        "ten": changed(pages, count // 10),
        "tenth": changed(pages, 10),
        "each": changed(pages, 1),
        "unrelated": pages_of_words(count, seed=2),
        "chapter": pages[: count // 2] + pages_of_words(PAGES_OF_THE_CHAPTER, seed=3) + pages[count // 2 :],
    }
    for name, version in versions.items():
        write(f"{folder}/{name}{count}.pdf", map(typeset, version))
    write(f"{folder}/rewritten{count}.pdf", rewritten(map(typeset, versions["tenth"])))
    write(f"{folder}/archived{count}.pdf", map(typeset, pages), is_archived=True)
    write(f"{folder}/rewritten-archived{count}.pdf", rewritten(map(typeset, versions["tenth"])), is_archived=True)


def make_scans(folder, count):
    scans = ["q 612 0 0 792 0 0 cm /Im1 Do Q"] * count
    stamped = [scan + " 1 g 99 99 99 30 re f" if i % 10 == 0 else scan for i, scan in enumerate(scans)]
    write(f"{folder}/scans.pdf", scans, Scanner(random.Random(1)))
    write(f"{folder}/stamped.pdf", rewritten(stamped), Scanner(random.Random(1)))


if __name__ == "__main__":
    make_texts(sys.argv[1], 100)
    make_texts(sys.argv[1], 1000)
    make_scans(sys.argv[1], 100)
