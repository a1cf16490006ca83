import { CONTENT_FRAME_LOST_CHANNEL } from '../../src/contracts/bridges/pageChannels.ts';
import type { BridgeChannels } from '../../src/desktop-runtime/contract/channels.ts';
import type { Value } from '../../src/foundation/ports/value.ts';

declare const bridge: BridgeChannels;

const losses: Value[] = [];
bridge.onTold(CONTENT_FRAME_LOST_CHANNEL, (loss) => losses.push(loss));
bridge.expose('host', {
  call: (channel: string, value: Value) => bridge.call(channel, value),
  end: (url: string) => bridge.note('end', url),
  losses: () => losses,
});
