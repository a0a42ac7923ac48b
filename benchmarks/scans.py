"""Makes JPEG pictures as large as scanned pages. What they show is noise."""

import struct

BLOCKS = 250  # of eight pixels, in a row
ROWS = 360
COEFFICIENTS = 18  # of a block


def segment(marker, data):
    return bytes([0xFF, marker]) + struct.pack(">H", len(data) + 2) + data


def row_of_blocks(chance):
    bits = []
    for _ in range(BLOCKS):
        for _ in range(COEFFICIENTS):
            size = chance.randint(1, 3)
            bits.append(f"{size:04b}{chance.getrandbits(size):0{size}b}")
        bits.append("0000")  # the rest of the block is empty
    text = "".join(bits)
    text += "1" * (-len(text) % 8)
    return int(text, 2).to_bytes(len(text) // 8, "big").replace(b"\xff", b"\xff\x00")


class Scanner:
    """Noise is slow to make, so each page is the same rows in another order."""

    width, height = 8 * BLOCKS, 8 * ROWS

    def __init__(self, chance):
        self.chance = chance
        self.rows = [row_of_blocks(chance) for _ in range(32)]
        codes = bytes([0, 0, 0, 4] + [0] * 12 + [0, 1, 2, 3])  # four bits for each size of number
        self.start = (
            b"\xff\xd8"
            + segment(0xDB, b"\0" + bytes([16] * 64))
            + segment(0xC0, struct.pack(">BHHBBBB", 8, self.height, self.width, 1, 1, 0x11, 0))
            + segment(0xC4, b"\x00" + codes + b"\x10" + codes)
            + segment(0xDD, struct.pack(">H", BLOCKS))
            + segment(0xDA, bytes([1, 1, 0, 0, 63, 0]))
        )

    def page(self):
        picture = bytearray(self.start)
        for row in range(ROWS):
            if row:
                picture += bytes([0xFF, 0xD0 + (row - 1) % 8])
            picture += self.chance.choice(self.rows)
        return bytes(picture + b"\xff\xd9")
