"""What the terminal's own log tells of its stops, its condition orders and what they have sent."""
import re


class Kept:
    """The stops, or the condition orders: each event is logged, then all that was saved with it."""
    MADE, FIRED = "0", ("7", "8")

    def __init__(self):
        self.saved, self.listed, self.events, self.cut_short = set(), set(), [], 0

    def note(self, event):
        if event.startswith((self.MADE, *self.FIRED)):
            self.events.append(event)

    def firings(self):
        return sum(event.startswith(self.FIRED) for event in self.events)

    def kill(self):
        """What was going on may have been saved, or not."""
        self.cut_short += len(self.events)
        self.listed, self.events = set(), []

    def list(self, row):
        """How many have fired, now that they are saved as spent."""
        if row:
            self.listed.add(row)
            return 0
        lost, new, fired = self.saved - self.listed, self.listed - self.saved, self.firings()
        changes = len(self.events) + self.cut_short
        assert fired <= len(lost) <= changes and len(new) <= changes, (
            f"{self.saved} became {self.listed} by {self.events}")
        self.saved, self.listed, self.events, self.cut_short = self.listed, set(), [], 0
        return fired


class TradeLog:
    RECORD = re.compile(r"\S+ \S+ (\d+) (.*)\r\n")
    REFUSAL = re.compile(r"A\|\d+\|-1\|")
    BARE_LOTS = re.compile(r"持仓(\d+)手")

    def __init__(self, path):
        self.path, self.length = path, 0
        self.stops, self.conditions = Kept(), Kept()
        self.logins = self.orders_due = self.orders_sent = self.lots_named = 0
        path.parent.mkdir()
        path.touch()

    def read(self):
        with self.path.open("rb") as file:
            file.seek(self.length)
            new = file.read()
        new = new[:new.rfind(b"\n") + 1]
        self.length += len(new)
        for code, text in self.RECORD.findall(new.decode("gbk")):
            self.take(code, text)
        return self

    def at_rest(self):
        return not self.stops.saved and self.orders_due == 0

    def take_named_lots(self):
        """How many lots without a stop it has named since the last call."""
        named, self.lots_named = self.read().lots_named, 0
        return named

    def kill(self):
        """How many have just fired, and will never send an order or are to fire anew."""
        fired = self.read().orders_due + self.stops.firings() + self.conditions.firings()
        self.orders_due = 0
        self.stops.kill()
        self.conditions.kill()
        return fired

    def take(self, code, text):
        match code:
            case "0":
                self.lots_named += sum(map(int, self.BARE_LOTS.findall(text)))
            case "3009":
                self.logins += text == "4|"
                self.stops.note(text)
            case "3010":
                self.conditions.note(text)
            case "3006":
                self.orders_due += self.stops.list(text)
            case "3007":
                self.orders_due += self.conditions.list(text)
            case "3011":
                self.orders_due -= 1
                assert self.orders_due >= 0, f"without a cause, or before its save: {text}"
            case "3042":
                self.orders_sent += "|insert|" in text
            case "3043":
                assert not self.REFUSAL.match(text), f"refused: {text}"
