import type { BridgeChannels } from '../desktop-runtime/contract/channels.ts';
import type { Value } from '../foundation/ports/value.ts';
import { isUnknownRecord } from '../foundation/validate/records.ts';
import type { BootSnapshot } from '../contracts/host/bootSnapshot.ts';
import type { DesktopBridge, TakePort } from '../contracts/bridges/desktopBridge.ts';
import {
  BOOT_SNAPSHOT_CHANNEL,
  CONTENT_FRAME_LOST_CHANNEL,
  CONTENT_FRAME_MENU_CHANNEL,
  COORDINATOR_PORT_CHANNEL,
  COORDINATOR_PORT_REQUEST_CHANNEL,
  FAULT_CHANNEL,
  GUEST_EVENT_CHANNEL,
  GUEST_REQUEST_CHANNEL,
  RENDERER_ALIVE_CHANNEL,
  RENDERER_BOOT_GATE_LANDED_CHANNEL,
  RENDER_TRACE_PORT_CHANNEL,
  RENDER_TRACE_PORT_REQUEST_CHANNEL,
  ZOOM_FACTOR_CHANNEL,
} from '../contracts/bridges/pageChannels.ts';

/** The page reaches the channels of the edges and those used in this file, and no others. */
const EDGE_CHANNEL = /^tamb:(?:main|dev|quick-chat):/;

const edgeChannel = (channel: string): string => {
  if (!EDGE_CHANNEL.test(channel)) throw new TypeError(`"${channel}" isn't a channel of an edge`);
  return channel;
};

/** Makes what a page finds as `tamb`. */
export function createDesktopBridge(bridge: BridgeChannels): DesktopBridge {
  let takePort: TakePort | null = null;
  bridge.onTold(COORDINATOR_PORT_CHANNEL, (value, [port]) => {
    const accountSlot =
      isUnknownRecord(value) && typeof value.accountSlot === 'string' ? value.accountSlot : null;
    if (!port) return;
    if (takePort) takePort(port, accountSlot);
    else port.close();
  });

  const boot = bridge.callNow(BOOT_SNAPSHOT_CHANNEL) as unknown as BootSnapshot;
  // Asked now, while the host waits for the page. Later the page would wait for the host, which is then starting its
  // services.
  const zoomFactor = Number(bridge.callNow(ZOOM_FACTOR_CHANNEL));

  return {
    args: bridge.args,
    boot,
    edge: {
      invoke: async (channel, payload) => bridge.call(edgeChannel(channel), payload as Value),
      on: (channel, listener) => bridge.onTold(edgeChannel(channel), (payload) => listener(payload)),
    },
    ports: {
      claim(onPort) {
        if (takePort) return null;
        takePort = onPort;
        return {
          async request() {
            await bridge.call(COORDINATOR_PORT_REQUEST_CHANNEL, null);
          },
          release() {
            if (takePort === onPort) takePort = null;
          },
        };
      },
    },
    local: {
      getZoomFactor: () => zoomFactor,
      pathOf: (file) => bridge.pathOf(file),
    },
    startup: {
      noteAlive: () => bridge.note(RENDERER_ALIVE_CHANNEL, null),
      noteBootGateLanded: () => bridge.note(RENDERER_BOOT_GATE_LANDED_CHANNEL, null),
    },
    faults: { report: (report) => bridge.note(FAULT_CHANNEL, { ...report }) },
    traces: {
      connect(take) {
        bridge.onTold(RENDER_TRACE_PORT_CHANNEL, (_, [port]) => port && take(port));
        bridge.note(RENDER_TRACE_PORT_REQUEST_CHANNEL, null);
      },
    },
    guests: {
      ask: (request) => bridge.call(GUEST_REQUEST_CHANNEL, request),
      onEvent: (fn) => bridge.onTold(GUEST_EVENT_CHANNEL, (event) => fn(event)),
    },
    frames: {
      onLost: (fn) => bridge.onTold(CONTENT_FRAME_LOST_CHANNEL, (loss) => fn(loss)),
      onMenu: (fn) => bridge.onTold(CONTENT_FRAME_MENU_CHANNEL, (menu) => fn(menu)),
    },
  };
}
