"""scripts/install, against a build folder of a few files."""
import subprocess
import tempfile
import unittest
import zlib
from pathlib import Path

INSTALL = Path(__file__).parents[2] / "scripts" / "install"
CAPTION = "Caption=韦萨（模拟行情）"
SIMULATOR_TRUST = "[Gateway]\nServerName=vexa-sim\nCAFile=simulator.crt\n"


def write(path, text):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(text, encoding="gbk")


class InstallTest(unittest.TestCase):
    def setUp(self):
        folder = Path(self.enterContext(tempfile.TemporaryDirectory()))
        self.build, self.home = folder / "build", folder / "home"
        for name in ("bin/vexa", "bin/vexa-sim", "bin/libvexa-web.so", "stage/bin/Server.ini",
                     "stage/cfg/holiday.ini", "stage/cfg/publiccrtds.xml"):
            write(self.build / name, "first")
        write(self.build / "stage/cfg/usersetting.ini", CAPTION)
        write(self.build / "stage/cfg/Setting.ini", "F10Host=127.0.0.1:13790")
        write(self.build / "stage/cfg/consign_ctp.ini", "first")
        write(self.build / "stage/bin/Gateway.ini", SIMULATOR_TRUST.replace("\n", "\r\n"))
        self.install()

    def install(self, *host):
        subprocess.run([INSTALL, self.build, self.home, *host], check=True)

    def installed(self, name):
        return (self.home / "Vexa" / name).read_text(encoding="gbk")

    def test_only_what_we_have_changed_is_replaced(self):
        kept = ("bin/Server.ini", "cfg/holiday.ini", "data/SHFE/real.shf", "../VexaUser/blocks.ini")
        for name in kept:
            write(self.home / "Vexa" / name, "theirs")
        for name in ("bin/vexa", "stage/bin/Server.ini"):
            write(self.build / name, "second")

        self.install()

        self.assertEqual(self.installed("bin/vexa"), "second")
        for name in kept:
            self.assertEqual(self.installed(name), "theirs", name)

    def test_a_damaged_record_counts_as_none(self):
        for damaged in ("", "{", "[]", '{"host": ""}', '{"host": "", "files": 1}'):
            with self.subTest(damaged):
                write(self.home / "Vexa/installed.json", damaged)
                write(self.build / "bin/vexa", damaged + "newer")
                self.install()
                self.assertEqual(self.installed("bin/vexa"), damaged + "newer")

    def test_only_the_simulator_is_called_simulated(self):
        self.install("quotes.example.com")
        servers = (self.home / "Vexa/cfg/publiccrtds.xml").read_bytes()
        self.assertEqual(zlib.decompress(b"\x78\x9c" + servers[4:]), b"quotes.example.com")
        self.assertEqual(self.installed("cfg/usersetting.ini"), "Caption=韦萨")
        self.assertEqual(self.installed("cfg/Setting.ini"), "F10Host=quotes.example.com")

        self.install()
        self.assertEqual(self.installed("cfg/publiccrtds.xml"), "first")
        self.assertEqual(self.installed("cfg/usersetting.ini"), CAPTION)

    def test_a_real_broker_is_not_verified_by_the_simulators_certificate(self):
        self.install("broker.example.com")
        servers = (self.home / "Vexa/cfg/consign_ctp.ini").read_bytes()
        self.assertEqual(zlib.decompress(b"\x78\x9c" + servers[4:]),
                         b"[broker.example.com]\r\nAddress=broker.example.com\r\n")
        self.assertEqual(self.installed("bin/Gateway.ini"),
                         "[Gateway]\nServerName=broker.example.com\nCAFile=\n")

        self.install()
        self.assertEqual(self.installed("bin/Gateway.ini"), SIMULATOR_TRUST)


if __name__ == "__main__":
    unittest.main()
