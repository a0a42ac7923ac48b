"""Measures `verane compare`, by the time that it computes: beside other tools, and beside itself."""

import subprocess
import sys
from statistics import median

from compared_files import PAGES_OF_THE_CHAPTER, WORDS_ON_A_PAGE
from tasks import TOP, VERANE, WORK, Task, ratio

ROUNDS = 3
MODES = ["", "--consolidated", "--text", "--text --fonts", "--text --consolidated"]


class Tasks(dict):
    """Each command line is run once a round, in however many rows it stands."""

    def compare(self, older, newer, mode=""):
        command = (VERANE, "compare", f"{older}.pdf", f"{newer}.pdf", "report.pdf", *mode.split())
        return self.setdefault(command, Task(mode, *command, output="report.pdf", status=1))

    def drawing(self, older, newer):
        line = f"pdftoppm -r 72 {older}.pdf && pdftoppm -r 72 {newer}.pdf"
        return self.setdefault(line, Task("`pdftoppm`", "sh", "-c", line))

    def diffing(self, older, newer):
        words = "pdftotext {}.pdf - | tr -s ' \\f' '\\n' > {}.txt"
        line = f"{words.format(older, 'older')} && {words.format(newer, 'newer')} && diff older.txt newer.txt"
        return self.setdefault(line, Task("`pdftotext`, `diff`", "sh", "-c", line, status=1))


def rows_beside_others(tasks):
    """What differs, ours, theirs, and the most of their time that ours may take."""
    for name, *files, most in [
        ("all pages drawn, a tenth changed", "original1000", "rewritten1000", 1.25),
        ("the same with 100 scans", "scans", "stamped", 1.25),
        ("ten pages changed", "original1000", "ten1000", 0.1),
    ]:
        yield name, tasks.compare(*files), tasks.drawing(*files), most
    for name, newer, most in [("a tenth changed", "tenth1000", 2), ("unrelated", "unrelated1000", 1)]:
        for mode in ["--text", "--text --consolidated"]:
            ours = tasks.compare("original1000", newer, mode)
            yield f"`{mode}`, {name}", ours, tasks.diffing("original1000", newer), most


def rows_of_growth(tasks):
    for mode in MODES:
        for name, newer in [("a tenth", "tenth"), ("each page", "each")]:
            large, small = (tasks.compare(f"original{count}", f"{newer}{count}", mode) for count in (1000, 100))
            small.name = "100 pages"
            yield f"`{mode or 'compare'}`, {name} changed", large, small, 12


def rows_of_archives(tasks):
    for mode in ["", "--text"]:
        archived = tasks.compare("archived100", "rewritten-archived100", mode)
        plain = tasks.compare("original100", "rewritten100", mode)
        plain.name = "without their output intent"
        yield f"`{mode or 'compare'}`, 100 pages for the archive", archived, plain, 1.2


def check_chapter():
    command = [VERANE, "compare", "original1000.pdf", "chapter1000.pdf", "report.pdf", "--text", "--replace"]
    summary = subprocess.run(command, cwd=WORK, capture_output=True, text=True).stdout
    if f"{PAGES_OF_THE_CHAPTER * WORDS_ON_A_PAGE} word(s) added" not in summary or "deleted" in summary:
        sys.exit(f"Not just the inserted chapter is marked:\n{summary}")
    print("\nOf an inserted chapter all words are marked, and no others.")


def measure():
    subprocess.run([sys.executable, "-B", TOP / "benchmarks/compared_files.py", WORK], check=True)
    tasks = Tasks()
    rows = [*rows_beside_others(tasks), *rows_of_growth(tasks), *rows_of_archives(tasks)]
    pair = "original1000", "each1000"
    detailed, coarse = tasks.compare(*pair), tasks.compare(*pair, "--sensitivity coarse")
    for _ in range(ROUNDS):
        for task in tasks.values():
            task.run()

    print("\nComparing 1,000 pages of 500 words\n\n| | beside | | at most |\n|---|---|---|---|")
    for name, ours, theirs, most in rows:
        print(f"| {name} | {theirs.name} | {ratio(median(ours.computed), median(theirs.computed), (2, 's'))} | {most} |")
    memory = ratio(median(detailed.megabytes), median(coarse.megabytes), (0, "MB"))
    print(f"| memory at 72 dpi | at 18 dpi | {memory} | 1.2 |")
    both = sum((WORK / f"{name}.pdf").stat().st_size for name in pair)
    for mode in ["", "--text"]:
        size = ratio(tasks.compare(*pair, mode).size / 1e6, both / 1e6, (1, "MB"))
        print(f"| `{mode or 'compare'}`, a report of all pages | both files | {size} | 1.5 |")
    check_chapter()
