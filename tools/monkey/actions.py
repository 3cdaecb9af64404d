"""What the monkey does: random lines of a script (platform/windows/host/script.h).

Monkey knows no particular program. Menus are reached by keys and by the pointer, controls by
aiming at whatever windows there are. DesktopMonkey also knows where icons and the tray bar lie.
"""
import random
import string

# Lines that are not events: they only keep the script in step with the program.
PACING = ("await", "handled", "idle", "say", "wait")

MOVING_KEYS = "Up Down Left Right PageUp PageDown Home End Enter Space Tab".split()
OTHER_KEYS = "Backspace Delete Insert PadEnter F2 F4 F5 F6 F7 F8 F9 F10 F11 F12".split()
CLOSING_KEYS = "Ctrl+q Ctrl+w Ctrl+Shift+w F3 Alt+F4".split()
WORDS = ["0", "1", "2", "7", "25", "400", "1600", "-1", "99999999999", "1.5", "the", "e", "a b", "zzz", "é€Ł", "%s%n",
         "&", "..", "*", "C:\\", "x" * 300]


class Monkey:
    def __init__(self, seed, files):
        self.random = random.Random(seed)
        self.files = files

    def kinds(self):
        return [(self.move_key, 20), (self.shortcut, 14), (self.other_key, 3), (self.escape, 10), (self.type, 5),
                (self.menu_by_keys, 7), (self.menu_by_pointer, 2), (self.click, 16), (self.drag, 7), (self.wheel, 4),
                (self.usual_task, 2), (self.fill_in, 3), (self.resize, 1), (self.drop, 1), (self.close, 0.15), (self.pause, 0.3)]

    def script(self, events):
        """Lines with at least so many events. Each run has its own liking for each kind of action."""
        kinds = self.kinds()
        weights = [weight * self.random.choice((0.3, 1, 1, 3)) for _, weight in kinds]
        lines = []
        while events > 0:
            action = self.random.choices(kinds, weights)[0][0]()
            hasty = self.chance(0.15)  # the next event comes while the program is still busy
            for line in action:
                lines += [line] if hasty else [line, "handled"]
                events -= not line.startswith(PACING)
            lines += ["handled"] * (hasty and self.chance(0.7))
        return lines

    def chance(self, probability):
        return self.random.random() < probability

    def modifiers(self, probability):
        return "".join(name + "+" for name in ("Ctrl", "Shift", "Alt") if self.chance(probability))

    def aim(self):
        # Small numbers are the windows on top: an open menu, the controls of a dialog.
        window = self.random.randrange(self.random.choice((1, 12, 1000, 1000)))
        return f"aim {window} {self.random.randrange(100)} {self.random.randrange(100)}"

    def anywhere(self):
        return f"move {self.random.randrange(-40, 900)} {self.random.randrange(-40, 700)}"

    def point(self):
        return self.aim() if self.chance(0.6) else self.anywhere()

    def with_held_key(self, lines):
        if self.chance(0.8):
            return lines
        key = self.random.choice(("Shift", "Ctrl", "Alt", "Space"))
        return [f"hold {key}", *lines, f"release {key}"]

    def move_key(self):
        return [f"key {self.modifiers(0.08)}{self.random.choice(MOVING_KEYS)}"] * self.random.choice((1, 1, 1, 4))

    def other_key(self):
        key = self.modifiers(0.1) + self.random.choice(OTHER_KEYS)
        return [] if key in CLOSING_KEYS else [f"key {key}"]

    def shortcut(self):
        if self.chance(0.25):  # with Shift, programs know a digit by its symbol
            key = "Ctrl+Shift+" + self.random.choice(string.ascii_lowercase + "!@#$%" * 5)
        else:
            key = "Ctrl+" + self.random.choice(string.ascii_lowercase + string.digits * 2 + "[]+-")
        return [] if key in CLOSING_KEYS else [f"key {key}"]

    def usual_task(self):
        """Goes through with what most programs offer; by chance alone it would seldom be finished."""
        keys = self.random.choice(("Ctrl+p", "Ctrl+f", "Ctrl+f", "Ctrl+a Ctrl+c", "Ctrl+s", "Ctrl+o"))
        lines = ["key Esc"] + [f"key {key}" for key in keys.split()]
        for _ in range(self.random.randrange(3)):
            lines += self.random.choice((self.click, self.type))()
        return lines + ["key Enter"]

    def fill_in(self):
        """Types into one field after another, as in a dialog or a form."""
        lines = self.click()
        for _ in range(self.random.randint(1, 6)):
            lines += self.random.choice((self.type, self.move_key, self.click))()
            lines += [f"key {self.random.choice(('Tab', 'Tab', 'Shift+Tab'))}"]
        return lines

    def escape(self):
        return ["key Esc"]

    def type(self):
        return [f"text {self.random.choice(WORDS)}"] + ["key Enter"] * self.chance(0.6)

    def menu_by_keys(self):
        steps = ["F10"] + ["Right"] * self.random.choice((0, 1, 2, 2, 2, 3, 4, 4, 5)) + ["Down"]
        steps += [self.random.choice(("Up", "Down"))] * self.random.randrange(10) + ["Enter"]
        if self.chance(0.3):
            steps += ["Down"] * self.random.randrange(3) + ["Enter"]
        return [f"key {key}" for key in steps]

    def menu_by_pointer(self):
        return [f"click 1 {self.random.randrange(330)} 12", f"aim 0 50 {self.random.randrange(100)}", "down 1", "up 1"]

    def click(self):
        button = self.random.choice((1, 1, 1, 1, 1, 1, 2, 3))
        return [self.point()] + self.with_held_key([f"down {button}", f"up {button}"] * self.random.choice((1, 1, 1, 2)))

    def drag(self):
        button = self.random.choice((1, 1, 1, 1, 2))
        way = [self.point() for _ in range(self.random.randint(1, 4))]
        if self.chance(0.1):
            way += self.random.choice((self.escape, self.shortcut, self.wheel, self.resize, self.drop))()
        return [self.point()] + self.with_held_key([f"down {button}", *way, f"up {button}"])

    def wheel(self):
        return [self.point()] + self.with_held_key([f"wheel {self.random.choice((-9, -3, -3, -1, 1, 3, 9))}"])

    def resize(self):
        least = 16 if self.chance(0.2) else 400
        lines = [f"screen {self.random.randint(least, 1100)} {self.random.randint(least, 800)}"]
        return lines + self.click() + ["screen 800 600"] if least < 400 else lines

    def drop(self):
        return [self.anywhere(), f"drop {self.random.choice(self.files)}", "wait 10"] if self.files else []

    def close(self):
        return [self.random.choice(["close", "leave"] + [f"key {key}" for key in CLOSING_KEYS])]

    def pause(self):
        return ["wait 120"]  # lets timers run


class DesktopMonkey(Monkey):
    def script(self, events):
        return ["await Desktop"] + super().script(events)

    def kinds(self):
        return [(self.move_key, 8), (self.shortcut, 1), (self.other_key, 3), (self.escape, 6), (self.type, 3),
                (self.click, 16), (self.drag, 8), (self.wheel, 1), (self.resize, 0.3), (self.drop, 1), (self.pause, 0.3),
                (self.bar_menu, 10), (self.context_menu, 6), (self.carry, 6), (self.answer, 4), (self.close_window, 3)]

    def on_bar(self):
        # Its buttons and the first objects of a tray are small, and lie to the left.
        x = self.random.choice((self.random.randrange(125), self.random.randrange(300, 460), self.random.randrange(800)))
        return f"move {x} {self.random.choice((589, 589, 589, 10))}"

    def on_icon(self):
        return f"move 60 {self.random.randrange(20, 540)}"

    def point(self):
        return self.random.choice((self.aim, self.aim, self.anywhere, self.on_bar, self.on_icon))()

    def through_menu(self):
        if self.chance(0.4):
            return [f"aim 0 50 {self.random.randrange(100)}", "down 1", "up 1"]
        steps = self.random.choices(("Up", "Down", "Right", "Left"), (4, 4, 2, 1), k=self.random.randrange(8))
        return [f"key {key}" for key in steps + ["Enter"]]

    def bar_menu(self):
        click = ["down 1", "up 1"]
        return [self.on_bar(), *(["hold Ctrl", *click, "release Ctrl"] if self.chance(0.15) else click), *self.through_menu()]

    def context_menu(self):
        return [self.random.choice((self.on_bar, self.on_bar, self.on_icon))(), "down 2", "up 2", *self.through_menu()]

    def carry(self):
        start, end = (self.random.choice((self.on_bar, self.on_bar, self.on_icon))() for _ in range(2))
        button = self.random.choice((1, 2))
        return [start] + self.with_held_key([f"down {button}", self.anywhere(), self.anywhere(), end, f"up {button}"])

    def answer(self):
        return [f"key Alt+{self.random.choice('yyynadlrmtu')}"]

    def close_window(self):
        return ["key Alt+F4"]
