#include "support/sim/trade_home.h"

#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "sim/broker/link/certificate.h"
#include "support/platform/temp_home.h"
#include "support/sim/pack_list.h"
#include "tradegw/trade_servers.h"

namespace vexa {

void PointHomeAtBroker(GbkView addresses) {
  const Gbk list = FormatGbk("[模拟柜台]\r\nAddress=%s\r\n", addresses);
  WriteBytes(kTradeServerListFile, PackList(ByteView(list).ToBytes()));
  // A home with the shipped files keeps the shipped one, which is so put to the test.
  if (PathExists("Gateway.ini")) return;
  WriteText("Gateway.ini",
            FormatGbk("[Gateway]\r\nServerName=%s\r\nCAFile=simulator.crt\r\n", kSimBrokerName));
}

}  // namespace vexa
