"""Usage: protocol_test.py VEXA_SIM

Trades at the program vexa-sim through a client that knows only the protocol's document.
"""
import contextlib
import random
import ssl
import subprocess
import sys
import tempfile
import unittest
from pathlib import Path

sys.dont_write_bytecode = True
from protocol_client import Client, Refused

PROGRAM = Path(sys.argv.pop(1)).resolve()
# The second byte of its first character is "|".
PASSWORD = "皘a|b%"
BUY, SELL = "01"
OPEN, CLOSE = "01"
SPECULATION = "1"
ANY_PRICE = "1"


class ProtocolTest(unittest.TestCase):
    def setUp(self):
        self.bin = Path(self.enterContext(tempfile.TemporaryDirectory()), "bin")
        self.bin.mkdir()
        self.certificate = self.bin / "simulator.crt"
        self.address = "127." + ".".join(str(random.randint(1, 250)) for _ in range(3))
        self.command = [PROGRAM, "--address", self.address]

    @contextlib.contextmanager
    def simulator(self):
        with subprocess.Popen(self.command, cwd=self.bin, stdout=subprocess.PIPE) as process:
            try:
                self.assertTrue(process.stdout.readline(), "the simulator did not start")
                yield
            finally:
                process.kill()

    def connect(self, ca_file=None):
        client = Client(self.address, "vexa-sim", ca_file or self.certificate)
        return self.enterContext(contextlib.closing(client))

    def log_in_and_buy(self, client):
        """The session, the contract's exchange and code, and the order's number."""
        [session] = client.ask("login", 8801, PASSWORD, "")
        rebar = next(row[1:3] for row in client.ask("instruments") if row[4] == "rb")
        [[_, number]] = client.ask("insert", 1, *rebar, BUY, OPEN, SPECULATION, ANY_PRICE, 0, 1)
        return session, rebar, int(number)

    def test_it_logs_in_trades_and_resumes(self):
        self.enterContext(self.simulator())
        client = self.connect()
        session, rebar, number = self.log_in_and_buy(client)
        _, _, _, day, front, session_id, stream, last_push, *_ = session
        [fill] = client.ask("fills")
        self.assertEqual((int(fill[1]), fill[3]), (number, rebar[1]))
        self.assertIn(fill, [push[1:] for push in client.pushes])
        [position] = client.ask("positions")
        self.assertEqual(position[1:5], [rebar[1], "2", SPECULATION, "1"])
        self.assertEqual(float(position[5]), float(fill[8]) * 10)
        with self.assertRaisesRegex(Refused, "委托已全部成交，不可撤单"):
            client.ask("cancel", *rebar, 1, front, session_id, fill[4])
        client.ask("insert", 2, *rebar, SELL, CLOSE, SPECULATION, ANY_PRICE, 0, 1)
        self.assertEqual(client.ask("positions"), [])

        again = self.connect()
        [resumed] = again.ask("resume", 8801, PASSWORD, day, stream, last_push, front, session_id)
        self.assertEqual(resumed[9], "1")
        self.assertEqual(again.pushes, client.pushes)

    def test_each_start_has_its_own_key_and_order_numbers(self):
        old_certificate = self.bin / "old.crt"
        with self.simulator():
            old_certificate.write_bytes(self.certificate.read_bytes())
            second = subprocess.run(self.command, cwd=self.bin, capture_output=True)
            self.assertNotEqual(second.returncode, 0)
            _, _, first_number = self.log_in_and_buy(self.connect())
        with self.simulator():
            self.assertRaises(ssl.SSLCertVerificationError, self.connect, old_certificate)
            self.assertNotEqual(self.log_in_and_buy(self.connect())[2], first_number)
        self.assertEqual(sorted(self.bin.iterdir()), [old_certificate, self.certificate])
        self.assertNotIn("PRIVATE", self.certificate.read_text())


if __name__ == "__main__":
    unittest.main()
