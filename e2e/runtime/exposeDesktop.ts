import type { BridgeChannels } from '../../src/desktop-runtime/contract/channels.ts';
import type { Value } from '../../src/foundation/ports/value.ts';

export function exposeDesktop(bridge: BridgeChannels): void {
  bridge.expose('desktop', {
    args: bridge.args,
    state: bridge.callNow('state'),
    call: bridge.call,
    tell: (value: Value) => bridge.note('tell', value),
    onPort: (fn: (port: MessagePort) => void) => bridge.onTold('port', (_, [port]) => fn(port!)),
    pathOf: bridge.pathOf,
  });
}
