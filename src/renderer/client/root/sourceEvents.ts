import type { Handle } from '../../../foundation/clock.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { PageEventFamily, PageEvents } from '../../../contracts/coordinator/pageEvents.ts';
import type { ClientModule, ClientSession } from '../clientModule.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { portsNamed } from './callPorts.ts';
import { handleServerRosterChanged, parseRosterChange } from './rosterChanges.ts';

/** Brings the coordinator's events to the modules, and tells them when some were missed. */
export function followSource(
  source: Pick<CoordinatorSource, 'subscribe' | 'subscribeTransportState'>,
  modules: readonly ClientModule<object>[],
  session: Pick<ClientSession, 'accountScope'>,
): Handle {
  const listeners = portsNamed(modules, 'sourceEvents');
  let wasStreamLost = false;
  /** The last account that had a port. When an account gets its first one, its modules are reading already. */
  let served: AbortSignal | null = null;
  const noteReconnect = () => {
    for (const { lifecycle } of modules) lifecycle.noteReconnect?.();
  };
  const noteServerGap = () => {
    noteReconnect();
    for (const note of portsNamed(modules, 'noteServerGap')) note();
  };

  const events = source.subscribe((family, payload) => {
    if (family === 'gateway-stream') {
      const isLive = isUnknownRecord(payload) && payload.isLive === true;
      if (isLive && wasStreamLost) noteReconnect();
      wasStreamLost = !isLive;
    }
    if (family === 'server-feed' && isUnknownRecord(payload) && payload.isAfterGap === true) noteServerGap();
    if (family === 'server-roster-changed') {
      const change = parseRosterChange(payload);
      if (change) handleServerRosterChanged(modules, change);
    }
    for (const listener of listeners) {
      const take = listener[family as PageEventFamily] as
        | ((payload: PageEvents[PageEventFamily]) => void)
        | undefined;
      take?.(payload as PageEvents[PageEventFamily]);
    }
  });
  const transport = source.subscribeTransportState((state) => {
    if (state === 'down') return;
    const scope = session.accountScope();
    if (scope === served) noteServerGap();
    served = scope;
  });
  return {
    dispose() {
      events.dispose();
      transport.dispose();
    },
  };
}
