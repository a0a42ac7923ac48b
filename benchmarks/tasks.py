"""Runs command lines, and notes what they take."""

import os
import shutil
import subprocess
import sys
import time
from pathlib import Path

TOP = Path(__file__).resolve().parent.parent
WORK = TOP / "build/benchmarks"
VERANE = TOP / "build/release/verane"


class Task:
    """A command line that makes its output anew each time, or changes a fresh copy of a file."""

    def __init__(self, name, *command, output=None, copy_of=None, status=0):
        self.name, self.command, self.output, self.copy_of = name, command, output, copy_of
        self.status = status
        self.seconds, self.computed, self.megabytes = [], [], []
        self.size = self.growth = 0

    def run(self):
        if self.output:
            (WORK / self.output).unlink(missing_ok=True)
        if self.copy_of:
            shutil.copyfile(WORK / self.copy_of, WORK / self.output)
        begin = time.perf_counter()
        process = subprocess.Popen(self.command, cwd=WORK, stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        _, status, usage = os.wait4(process.pid, 0)
        self.seconds.append(time.perf_counter() - begin)
        self.computed.append(usage.ru_utime + usage.ru_stime)
        self.megabytes.append(usage.ru_maxrss / 1024)
        if os.waitstatus_to_exitcode(status) != self.status:
            sys.exit(f"This failed: {self.command}")
        if self.output:
            self.size = (WORK / self.output).stat().st_size
        if self.copy_of:
            self.growth = self.size - (WORK / self.copy_of).stat().st_size


def ratio(ours, theirs, unit):
    return f"{ours / theirs:.2f} ({ours:.{unit[0]}f} / {theirs:.{unit[0]}f} {unit[1]})"
