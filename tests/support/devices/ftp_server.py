"""An FTP server for tests: ftp_server.py FOLDER PORT [tls=PEM] [oldlist] [dies] [stalls]. Prints its port."""
import logging
import os
import sys
import time

from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import DTPHandler, FTPHandler, TLS_DTPHandler, TLS_FTPHandler
from pyftpdlib.servers import FTPServer

folder, port = sys.argv[1:3]
options = dict(option.partition("=")[::2] for option in sys.argv[3:])


class Data(TLS_DTPHandler if "tls" in options else DTPHandler):
    def readable(self):  # pyftpdlib 1.5.7 drops a data connection whose handshake comes early
        return getattr(self, "_ssl_accepting", False) or super().readable()

    greeted = None

    def _do_ssl_handshake(self):  # slow to end it, as a busy server: a short upload has long come by then
        if not self.greeted or time.monotonic() > self.greeted + 0.05:
            super()._do_ssl_handshake()
            self.greeted = self.greeted or time.monotonic()

    def recv(self, size):
        if "dies" in options and self.receive:
            os._exit(0)
        if "stalls" in options and self.receive:
            time.sleep(600)
        return super().recv(size)


class Control(TLS_FTPHandler if "tls" in options else FTPHandler):
    authorizer = DummyAuthorizer()
    auth_failed_timeout = 0
    dtp_handler = Data
    certfile = options.get("tls")
    tls_control_required = tls_data_required = True  # nothing works in the clear


if "oldlist" in options:
    Control.proto_cmds = {name: command for name, command in Control.proto_cmds.items() if name != "MLSD"}
Control.authorizer.add_user("club", "s3:cr@t", folder, perm="elw")
logging.basicConfig(level=logging.CRITICAL)
server = FTPServer(("127.0.0.1", int(port)), Control)
print(server.address[1], flush=True)
server.serve_forever()
