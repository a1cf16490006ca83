import { VNC_SESSION_CHANNEL, type VncSessionReport } from '../../contracts/bridges/guestChannels.ts';
import { VNC_STATES, type VncState, vncStateClass } from '../../contracts/bridges/vncClient.ts';
import type { GuestContext } from './guestContext.ts';

const stateOf = (className: string | null): VncState =>
  VNC_STATES.findLast((state) => className?.split(/\s+/).includes(vncStateClass(state))) ?? 'disconnected';

export const isConnected = (): boolean =>
  document.documentElement?.classList.contains(vncStateClass('connected'));

/** Hears of every state of the client, also of one that has lasted no longer than a task. */
function onStateChange(fn: (state: VncState, before: VncState) => void): void {
  let last: VncState = 'disconnected';
  new MutationObserver((records) => {
    const root = document.documentElement;
    const passed = records.filter(({ target }) => target === root).map(({ oldValue }) => oldValue);
    for (const state of [...passed.slice(1), root.className].map(stateOf)) {
      const before = last;
      last = state;
      if (state !== before) fn(state, before);
    }
    // The document has no root element yet.
  }).observe(document, {
    subtree: true,
    attributes: true,
    attributeFilter: ['class'],
    attributeOldValue: true,
  });
}

export function reportSessions({ send }: GuestContext): void {
  let connects = 0;
  let isUp = false;
  const report = (session: VncSessionReport) =>
    send('vnc session report failed', VNC_SESSION_CHANNEL, JSON.stringify(session));
  onStateChange((state) => {
    if (state === 'connected') {
      connects += 1;
      isUp = true;
      report({ phase: connects === 1 ? 'rfb_connect' : 'reconnect', clean: true });
    } else if (isUp && state !== 'connecting') {
      isUp = false;
      report({ phase: 'rfb_disconnect', clean: state === 'disconnecting' });
    }
  });
}

/** The client reconnects only once it was connected, and a box that has just woken often misses the first attempt. */
export function retryFirstConnect({ inPage }: GuestContext): void {
  let mayRetry = true;
  onStateChange((state, before) => {
    if (state === 'connected') mayRetry = false;
    if (!mayRetry || before !== 'connecting' || state !== 'disconnected') return;
    mayRetry = false;
    void inPage('vnc first connect retry failed', 'connectAgain');
  });
}
