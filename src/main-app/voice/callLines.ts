import type { Gate } from '../../desktop-runtime/contract/gate.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { Clock, Handle } from '../../foundation/clock.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { isDialableLine } from '../../foundation/voice-call/realtimeWire.ts';
import type { TrustedPages } from '../../main-core/windows/trustedPages.ts';
import { whenPageLeaves } from '../main-edge/whenPageLeaves.ts';

/** Which pages may reach the speech service, and which calls are live. */
export interface CallLines {
  /** Lets the page dial this address. */
  open(page: Page, address: string): void;
  note(page: Page, call: { callId: string; isLive: boolean }): void;
  isCallLive(): boolean;
  /** For an account that leaves. */
  endAll(): void;
}

interface PageLines {
  live: { callId: string; close: Stop } | null;
  /** Set while a call connects, or while the live call dials its next line. */
  dialing: { close: Stop; expiry: Handle } | null;
  stopWatching(): void;
}

/** Connecting may wait for the user to allow the microphone. */
const LONGEST_DIALING_MS = 5 * MINUTE_MS;

/**
 * A page may reach the speech service only while it has a call there: from getting the credential until the call, the
 * page or the account is gone.
 */
export function createCallLines(deps: {
  gate: Gate;
  pages: Pick<TrustedPages, 'appWindowOf'>;
  clock: Clock;
  /** A backend on this computer may have its speech service here too. */
  isBackendLocal(): boolean;
}): CallLines {
  const lines = new Map<Page, PageLines>();

  const endDialing = (held: PageLines) => {
    held.dialing?.expiry.dispose();
    held.dialing?.close();
    held.dialing = null;
  };
  const endOf = (page: Page) => {
    const held = lines.get(page);
    if (!held) return;
    lines.delete(page);
    held.stopWatching();
    endDialing(held);
    held.live?.close();
  };
  const linesOf = (page: Page): PageLines => {
    const known = lines.get(page);
    if (known) return known;
    const held: PageLines = {
      live: null,
      dialing: null,
      stopWatching: whenPageLeaves(deps.pages, page, () => endOf(page)),
    };
    lines.set(page, held);
    return held;
  };
  /** Closes the old line only once the new one is open, or a connection to the same address would break. */
  const settle = (held: PageLines, callId: string) => {
    const { dialing, live } = held;
    dialing?.expiry.dispose();
    held.dialing = null;
    held.live = { callId, close: dialing?.close ?? live?.close ?? (() => {}) };
    if (dialing) live?.close();
  };

  return {
    open(page, address) {
      const isLocal = address.startsWith('ws:');
      if (page.isGone || !isDialableLine(address) || (isLocal && !deps.isBackendLocal())) return;
      const held = linesOf(page);
      const close = deps.gate.lease(address);
      endDialing(held);
      const expiry = createDelayPolicy({
        name: 'call-dialing',
        delayMs: LONGEST_DIALING_MS,
        clock: deps.clock,
      }).arm(() => {
        if (held.live) settle(held, held.live.callId);
        else endOf(page);
      });
      held.dialing = { close, expiry };
    },
    note(page, { callId, isLive }) {
      if (page.isGone) return;
      const held = linesOf(page);
      if (isLive) return settle(held, callId);
      // A call may end while the page already dials for the next.
      if (held.live?.callId === callId) {
        held.live.close();
        held.live = null;
      } else endDialing(held);
      if (!held.live && !held.dialing) endOf(page);
    },
    isCallLive: () => Array.from(lines.values()).some(({ live }) => live !== null),
    endAll() {
      for (const page of [...lines.keys()]) endOf(page);
    },
  };
}
