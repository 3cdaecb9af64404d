#!/usr/bin/python3
"""seeds.py OUT FOLDER...: takes the PDF files in the folders apart into inputs of each kind (kinds.h).

They go to OUT/KIND; OUT/whole gets each file as it is and with its streams decoded, for variants.
Whatever is compressed or encrypted is undone, because there one changed byte spoils all the rest.
"""
import base64
import hashlib
import json
import random
import re
import struct
import subprocess
import sys
import zlib
from pathlib import Path

LARGEST = {"file": 30_000, "font": 40_000, "image": 12_000, "cmap": 4_000, "fdf": 4_000, "desktop": 4_000, "link": 1_000,
           "textora": 4_000, "glyphs": 40_000, "codec": 12_000, "whole": 1_000_000}
IMAGE_KEYS = "Width Height BitsPerComponent ColorSpace Decode ImageMask Interpolate Filter DecodeParms".split()
SPACES = [
    "/DeviceGray",
    "/DeviceRGB",
    "/DeviceCMYK",
    "[/CalGray <</WhitePoint [.95 1 1.09] /Gamma 2.2>>]",
    "[/CalRGB <</WhitePoint [.95 1 1.09] /Gamma [2 2 2] /Matrix [.4 .2 0 .3 .7 .1 .2 .1 .9]>>]",
    "[/Lab <</WhitePoint [.96 1 .82] /Range [-128 127 -128 127]>>]",
    "[/Indexed /DeviceCMYK 1 <FF00000000FF0080>]",
    "[/Separation /Ink /DeviceRGB /Identity]",
]
TOP = Path(__file__).resolve().parents[2]

out = Path(sys.argv[1])


def keep(kind, data):
    if 0 < len(data) <= LARGEST[kind]:
        (out / kind / hashlib.sha1(data).hexdigest()).write_bytes(data)


def keep_font(program):
    keep("font", program)
    keep("glyphs", program)


def keep_image(width, height, bits, space, filters, data):
    entries = f"/Width {width} /Height {height} /BitsPerComponent {bits} /ColorSpace {space} /Filter {filters}"
    keep("image", entries.encode() + b"\nstream\n" + data)


def qpdf(*words):
    return subprocess.run(["qpdf", *words, "-"], capture_output=True).stdout


def decrypt(data, key):
    plain = bytearray()
    for byte in data:
        plain.append(byte ^ key >> 8)
        key = ((byte + key) * 52845 + 22719) & 0xFFFF
    return bytes(plain[4:])


def plain_type1(program):
    text, _, secret = program.partition(b"eexec")
    secret = decrypt(secret.lstrip(), 55665)
    text += b"\n/lenIV -1 def\n"
    while found := re.search(rb"(\d+) (RD|-\|) ", secret):
        end = found.end() + int(found[1])
        glyph = decrypt(secret[found.end() : end], 4330)
        text += secret[: found.start()].replace(b"/lenIV", b"") + b"%d RD " % len(glyph) + glyph
        secret = secret[end:]
    return text + b" ND end"


class Objects:
    def __init__(self, path):
        text = qpdf("--json-output", "--decode-level=generalized", path)
        try:
            self.all = json.loads(text.decode("latin-1"))["qpdf"][1] if text else {}
        except json.JSONDecodeError:  # qpdf does not escape every damaged name
            self.all = {}

    def stream(self, reference):
        return self.all.get(f"obj:{reference}", {}).get("stream")

    def text(self, value, depth=0):
        """In PDF syntax and without references."""
        if depth > 6:
            return "null"
        if isinstance(value, dict):
            return "<<" + " ".join(f"{key} {self.text(value[key], depth + 1)}" for key in value) + ">>"
        if isinstance(value, list):
            return "[" + " ".join(self.text(each, depth + 1) for each in value) + "]"
        if not isinstance(value, str):
            return json.dumps(value)
        if stream := self.stream(value):  # a profile, or a table of colors
            return self.text(stream["dict"], depth + 1) if "/N" in stream["dict"] else f"<{data_of(stream).hex()}>"
        if value.endswith(" R"):
            return self.text(self.all.get(f"obj:{value}", {}).get("value"), depth + 1)
        return f"<{value[2:]}>" if value.startswith("b:") else value


def data_of(stream):
    return base64.b64decode(stream.get("data", ""))


def take_apart(path):
    for data in path.read_bytes(), qpdf("--stream-data=uncompress", "--object-streams=disable", path):
        keep("file", data)
        keep("whole", data)
    objects = Objects(path)
    images = 0
    for each in objects.all.values():
        value, stream = each.get("value"), each.get("stream")
        for key in "/FontFile", "/FontFile2", "/FontFile3":
            if isinstance(value, dict) and (program := objects.stream(value.get(key))):
                keep_font(plain_type1(data_of(program)) if key == "/FontFile" else data_of(program))
        if stream and b"begincmap" in data_of(stream):
            keep("cmap", data_of(stream))
        if stream and stream["dict"].get("/Subtype") == "/Image" and (images := images + 1) <= 4:
            entries = {key: value for key, value in stream["dict"].items() if key[1:] in IMAGE_KEYS}
            keep("image", objects.text(entries)[2:-2].encode() + b"\nstream\n" + data_of(stream))


def take_test_data():
    for path in [*TOP.glob("*/testdata/*"), *TOP.glob("tools/fuzz/testdata/*")]:
        if path.suffix == ".pdf":
            take_apart(path)
            for padding in range(3):  # the length decides how it is read
                keep("file", qpdf("--linearize", "--stream-data=uncompress", path) + b"\n" * padding)
        elif path.suffix in (".cff", ".cmap"):
            keep_font(path.read_bytes()) if path.suffix == ".cff" else keep("cmap", path.read_bytes())
        elif path.suffix == ".fdf":
            keep("fdf", path.read_bytes())
        elif path.stem == "letter":
            keep("textora", path.read_bytes())
        elif path.suffix == ".jpg":
            space = {"gray": "DeviceGray", "cmyk": "DeviceCMYK"}.get(path.stem, "DeviceRGB")
            keep_image(37, 21, 8, "/" + space, "/DCTDecode", path.read_bytes())
            keep("codec", b"dct -1\n" + path.read_bytes())
        elif path.suffix == ".g3":
            keep_image(5120, 104, 1, "/DeviceGray", "/CCF /DecodeParms <</Columns 5120>>", path.read_bytes())
            keep("codec", b"fax 0 5120 0 1 1 4\n" + path.read_bytes())


def make_images():
    """Every color space at every depth, and every filter."""
    noise = random.Random(1).randbytes(400)
    for bits in 1, 2, 4, 8:
        for space in SPACES:
            keep_image(11, 9, bits, space, "null /Decode null /Interpolate false", noise)
    for filters, data in {
        "/Fl /DecodeParms <</Predictor 15 /Columns 20 /Colors 1 /BitsPerComponent 8>>": zlib.compress(b"\4\3\2" * 99),
        "/LZW /DecodeParms <</Predictor 2 /Columns 20 /Colors 1 /EarlyChange 1>>": bytes.fromhex("800B6050220C0C8501"),
        "/CCF /DecodeParms <</K -1 /Columns 20 /Rows 9 /EncodedByteAlign false /Uncompressed true>>": b"\x36\xff\xaf",
        "/CCF /DecodeParms <</K 2 /Columns 20 /EndOfLine true /EndOfBlock false>>": b"\0\x1b\x88\0\2\xff",
        "[/A85 /RL]": base64.a85encode(b"\x81a\3bcde\xc0f\x80") + b"~>",
        "/AHx /ImageMask true /Decode [1 0]": noise[:30].hex().encode(),
    }.items():
        keep_image(20, 9, 1 if "/CCF" in filters or "Mask" in filters else 8, "/DeviceGray", filters, data)


def make_blended_font():
    """Two masters, and a glyph for each of the procedures that blend and calculate: few documents have them."""

    def numbers(*values):
        return bytes(value + 139 for value in values)

    font = b"""%!PS /lenIV -1 def /BlendDesignPositions [[0][1]] def /BlendDesignMap [[[200 0][800 1]]] def
        /BlendAxisTypes [/Weight] def /WeightVector [.3 .7] def /lenBuildCharArray 9 def /LanguageGroup 1 def
        /BlueValues [[-9 -8][0 0][90 95][99 104]] def /CharStrings 26 dict dup begin """
    counts = {12: 5, 13: 5, 14: 2, 15: 4, 16: 6, 17: 8, 18: 12, 19: 1, 25: 1, 27: 4, 28: 0, 29: 1}
    for letter, procedure in enumerate(range(12, 38), ord("A")):
        count = counts.get(procedure, 2)
        call = numbers(*range(1, count + 1), count, procedure) + b"\x0c\x10\x0c\x11"
        glyph = numbers(0, 99) + b"\x0d" + call + b"\x16" + numbers(90) + b"\x06" + numbers(90) + b"\x07\x09\x0e"
        font += b"/%c %d RD %s ND\n" % (letter, len(glyph), glyph)
    keep_font(font + b"end")


def make_coded_data():
    """Each codec, with the parameters that choose a way through it."""
    rows = zlib.compress(bytes([0, *range(9), 1, *range(9), 2, *range(9), 3, *range(9), 4, *range(9)]))
    for line, data in {
        "hex": b"48 65 6C6c 6F 7>",
        "a85": base64.a85encode(b"some words\0\0\0\0\0\xff") + b"~>",
        "run": b"\x81a\3bcde\xc0f\x80",
        "lzw 1 1 1": bytes.fromhex("800B6050220C0C8501"),
        "lzw 2 20 0 3 4": bytes.fromhex("800B6050220C0C8501"),
        "flate 15 9": rows,
        "flate 15 3 0 3": rows,
        "flate 2 3 0 3 2": rows,
        "fax -1 20 9 1 1 4": b"\x36\xff\xaf",
        "fax -1 20 9 1 1 30": b"\x36\xff\xaf",
        "fax 2 20 0 1 1 1": b"\0\x1b\x88\0\2\xff",
    }.items():
        keep("codec", line.encode() + b"\n" + data)


def make_desktop_data():
    """A record for each block that DESKKIT knows, with the tags that it may read; and one input for each other reader."""

    def short(*values):
        return b"".join(value.to_bytes(2, "little") for value in values)

    texts = b"".join(short(key) + b"a ;^\0" for key in range(10)) + short(0xFFFF)
    numbers = [*range(16), 25, 26, 104, 501, 508, 1000, 1001, 1050, 1051, 2900, 2901, 2929, 2935, 2939]
    older = b"".join(short(2, tag, 4, 2, 0) for tag in numbers)
    newer = b"".join(short(4, tag, len(texts)) + texts for tag in (10, 12, 2932))
    newer += b"".join(short(4, tag, size) + bytes(range(size)) for tag, size in ((11, 20), (2931, 84)))
    source = (TOP / "desktop/tools/deskkit/settings.cpp").read_text()
    for block, owner in re.findall(r'{"(\w+)", Get\w+(?:, "(\w+)")?}', source):
        for tags in older, newer + older:
            body = owner.encode() + bytes(17) + short(0, len(tags)) + block.encode() + b"\0" + tags
            keep("desktop", short(4 + len(body), 0) + body + bytes(6))
    nodes = b"".join(b"NODE" + short(1, n + 1, n) + bytes(20) + short(2) + b"C:\0" for n in range(4))
    keep("desktop", bytes(4) + b"DRIV" + bytes(16) + b"C:\0" + nodes)
    keep("desktop", short(0xFFDF, 0, 2, 0xFFFD, 1) + b"a" + short(0xFFFC) + b"b\0")
    keep("desktop", b"\1" * 5 + b"Tray".ljust(33, b"\0") + short(1, 0, 7, 2))
    keep("desktop", b'* x\nOBJECT "A" "b^"" "<C>"\n "TITLE=^;;\n B=c;"\n\nOBJECT "" "" ""\n"\n')


def make_link_blocks():
    """An event of each type, with and without room for a reply."""

    def words(*numbers):
        return struct.pack(f"<{len(numbers)}i", *numbers)

    one, text, request = words(1), b"text\0", (words(600) + b"UIEmbeddedView").ljust(600, b"\0")
    events = [
        {"OWIN": bytes(84)},
        {"SWIN": bytes(16), "SWCP": bytes(16)},
        {"SOPN": one, "OWNR": text, "UREQ": text, "LEN ": one, "MODE": b"\2"},
        {"PUSH": one, "PDAT": text, "POFS": one, "LEN ": one},
        {"SCLO": one, "RESN": one},
        {key: text for key in ("FOPN", "OWNR", "UREQ", "FSYS", "FSTP", "UACT")},
        {"CMD ": b"print\0", "CMDL": words(600), "CMDD": request},
        {"READ": one, "RANG": words(0, 9, 0, 20, 9, 0, 0, 0, 0)},
        {"PRC ": text, "PRCD": text, "RLTD": bytes(8)},
        {"SDVD": bytes(76)},
    ] + [{key: one} for key in ("NEW ", "CLSG", "GDVD", "CRNG", "CCLS")]
    for event in events:
        params = b"".join(key[::-1].encode() + words(len(data)) + data + bytes(-len(data) % 4) for key, data in event.items())
        body = words(0, 0, len(event), 20 + len(params), 0) + params
        for capacity in 0, 24:
            keep("link", words(capacity, len(body)) + body + bytes(capacity + 4))
    keys = sorted({key[::-1] for event in events for key in event})
    (out / "link.words").write_text("".join(f'"{key}"\n' for key in keys))


def write_words(kind, sources):
    """The texts that these source files know, for libFuzzer to put in."""
    text = "".join((TOP / source).read_text() for source in sources)
    words = sorted(set(re.findall(r'"([A-Za-z][\w*-]*)"', text)))
    (out / f"{kind}.words").write_text("".join(f'"{word} "\n"/{word} "\n' for word in words))


for kind in LARGEST:
    (out / kind).mkdir(parents=True, exist_ok=True)
write_words("file", ["support/atom_list.h", "content/operator_list.h"])
write_words("font", ["fonts/programs/type1_parser.cpp"])
write_words("glyphs", ["fonts/programs/type1_parser.cpp"])
write_words("codec", ["tools/fuzz/use_codec.cpp"])
write_words("image", ["support/atom_list.h"])
write_words("cmap", ["fonts/cmap/cmap_text.cpp"])
write_words("fdf", ["plugins/forms/base/name_list.h"])
write_words("textora", ["desktop/classes/wrdclass/docinfo/docinfo.cpp"])
write_words("desktop", ["desktop/tools/deskkit/settings.cpp"])
take_test_data()
make_desktop_data()
make_link_blocks()
make_images()
make_blended_font()
make_coded_data()
for folder in sys.argv[2:]:
    for path in sorted(Path(folder).glob("*.pdf")):
        take_apart(path)
