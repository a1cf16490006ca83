import { GUEST_EVENT_CHANNEL, GUEST_REQUEST_CHANNEL } from '../../src/contracts/bridges/pageChannels.ts';
import type { BridgeChannels } from '../../src/desktop-runtime/contract/channels.ts';
import type { Value } from '../../src/foundation/ports/value.ts';

declare const bridge: BridgeChannels;

const events: Value[] = [];
bridge.onTold(GUEST_EVENT_CHANNEL, (event) => events.push(event));
bridge.expose('host', {
  ask: (request: Value) => bridge.call(GUEST_REQUEST_CHANNEL, request),
  events: () => events,
  changeAccount: () => bridge.call('change-account', null),
});
