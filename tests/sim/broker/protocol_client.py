"""A trading client that follows docs/gateway-protocol.md, and shares no code with the terminal."""
import re
import socket
import ssl
import struct
import zlib

PORT = 13794
PATIENCE_SECONDS = 120
HEAD = struct.Struct("<IB")


class Refused(Exception):
    pass


def escape(field):
    return re.sub(rb"[|%\x00-\x1f]", lambda m: b"%%%02X" % m[0][0], str(field).encode("gbk"))


def unescape(field):
    return re.sub(rb"%(..)", lambda m: bytes([int(m[1], 16)]), field).decode("gbk")


class Client:
    def __init__(self, address, server_name, ca_file):
        plain = socket.create_connection((address, PORT), PATIENCE_SECONDS)
        context = ssl.create_default_context(cafile=ca_file)
        self.link = context.wrap_socket(plain, server_hostname=server_name)
        self.last_id = 0
        self.pushes = []
        self.link.sendall(b"VXTT1")
        assert self.read(4) == b"VXTS"

    def close(self):
        self.link.close()

    def read(self, size):
        data = b""
        while len(data) < size:
            more = self.link.recv(size - len(data))
            if not more:
                raise ConnectionError("the broker has dropped the link")
            data += more
        return data

    def send(self, *fields):
        body = b"|".join(map(escape, fields))
        self.link.sendall(HEAD.pack(len(body), 0) + body)

    def receive(self):
        length, packed = HEAD.unpack(self.read(HEAD.size))
        body = self.read(length)
        return [unescape(field) for field in (zlib.decompress(body) if packed else body).split(b"|")]

    def ask(self, operation, *fields):
        """The items of its answers, each a list that begins with the item's name."""
        self.last_id += 1
        self.send("R", self.last_id, operation, *fields)
        items = []
        while True:
            letter, *rest = self.receive()
            if letter == "P":
                self.pushes.append(rest)
            if letter != "A" or int(rest[0]) != self.last_id:
                continue
            status, item = int(rest[1]), rest[2:]
            if status < 0:
                raise Refused(item[1])
            items += [item] if item else []
            if status == 0:
                return items
