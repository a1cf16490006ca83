import type { BridgeChannels } from '../desktop-runtime/contract/channels.ts';
import type { PageTransport } from '../foundation/edge/declaration.ts';
import type { Value } from '../foundation/ports/value.ts';

/** For small windows, which have one edge of their own and reach no other. */
export function edgeOnly(bridge: BridgeChannels, edge: string): PageTransport {
  const own = (channel: string) => {
    if (!channel.startsWith(`tamb:${edge}:`))
      throw new TypeError(`"${channel}" isn't a channel of this window`);
    return channel;
  };
  return {
    invoke: async (channel, payload) => bridge.call(own(channel), payload as Value),
    on: (channel, listener) => bridge.onTold(own(channel), (payload) => listener(payload)),
  };
}
