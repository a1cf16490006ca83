import type { DesktopBridge, PortClaim } from '../../../contracts/bridges/desktopBridge.ts';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import { createPortLink, type PortLink } from './portLink.ts';
import { createPrePortQueue } from './prePortQueue.ts';
import type { CoordinatorSource } from './source.ts';
import { createSwappableSource } from './swappableSource.ts';

/** Keeps one source over the ports that the host sends, whoever is signed in. */
export interface PortCoordinator {
  readonly source: CoordinatorSource;
  readonly activeRoute: 'pending' | 'coordinator';
  /** From now until the change completes, no port is used. */
  beginIdentityChange(): void;
  failIdentityChange(): void;
  completeIdentityChange(options: { acceptPort: boolean }): void;
  dispose(): void;
}

export interface PortCoordinatorDeps {
  ports: DesktopBridge['ports'];
  /** Whose port may be used. One for somebody else comes early or late. */
  accountSlot(): string | null;
  clock?: Clock;
}

interface ArrivedPort {
  port: MessagePort;
  accountSlot: string | null;
}

type Identity = { kind: 'idle' } | { kind: 'restoring'; held: ArrivedPort | null } | { kind: 'failed' };

/** After a crash the host sends a new port by itself. After a breach of the protocol it doesn't. */
const ASK_AGAIN_MS = 2_000;
/** A port that was promised is lost if the line to this page breaks just then. A busy host may merely be slow. */
const ARRIVES_WITHIN_MS = 10_000;

export function createPortCoordinator({
  ports,
  accountSlot,
  clock = realClock,
}: PortCoordinatorDeps): PortCoordinator {
  const askAgain = createDelayPolicy({ name: 'coordinator-port-request', delayMs: ASK_AGAIN_MS, clock });
  const arrival = createDelayPolicy({ name: 'coordinator-port-arrival', delayMs: ARRIVES_WITHIN_MS, clock });
  const askingAgain = createTimerSlot();
  let queue = createPrePortQueue();
  let link: PortLink | null = null;
  let identity: Identity = { kind: 'idle' };
  let claim: PortClaim | null = null;
  let isDisposed = false;
  const swappable = createSwappableSource(queue.line);

  const request = () => {
    askingAgain.clear();
    claim?.request().then(
      () => {
        if (!link) requestLater(arrival);
      },
      () => requestLater(),
    );
  };
  function requestLater(delay = askAgain) {
    askingAgain.arm(
      delay.arm(() => {
        askingAgain.fired();
        if (!link && identity.kind === 'idle' && accountSlot() !== null) request();
      }),
    );
  }

  const beginQueue = () => {
    queue = createPrePortQueue();
    swappable.suspend(queue.line);
  };

  const take = ({ port, accountSlot: slot }: ArrivedPort) => {
    const previous = link;
    previous?.dispose();
    const noteGone = () => {
      if (link !== taken) return;
      link = null;
      beginQueue();
      requestLater();
    };
    const taken: PortLink = createPortLink({
      accountSlot: slot,
      post: (frame) => port.postMessage(frame),
      close() {
        port.close();
        // The platform tells only the other side that a port has closed.
        noteGone();
      },
    });
    port.addEventListener('message', ({ data }) => taken.handleMessage(data));
    port.addEventListener('close', () => {
      noteGone();
      taken.handlePortClosed();
    });
    link = taken;
    askingAgain.clear();
    swappable.swap(taken.line, { replacesPort: previous !== null });
    queue.settle();
    port.start();
  };

  const receive = (arrived: ArrivedPort) => {
    switch (identity.kind) {
      case 'failed':
        return arrived.port.close();
      case 'restoring':
        identity.held?.port.close();
        identity.held = arrived;
        return;
      case 'idle':
        if (arrived.accountSlot === accountSlot()) take(arrived);
        else arrived.port.close();
    }
  };

  const leaveLink = () => {
    const left = link;
    link = null;
    left?.dispose();
  };
  const dropHeld = () => {
    if (identity.kind === 'restoring') identity.held?.port.close();
  };

  claim = ports.claim((port, slot) => receive({ port, accountSlot: slot }));
  request();

  return {
    source: swappable.source,
    get activeRoute() {
      return link ? 'coordinator' : 'pending';
    },
    beginIdentityChange() {
      if (isDisposed) return;
      dropHeld();
      identity = { kind: 'restoring', held: null };
      queue.settle();
      beginQueue();
      leaveLink();
    },
    failIdentityChange() {
      if (identity.kind !== 'restoring') return;
      dropHeld();
      identity = { kind: 'failed' };
      queue.settle();
    },
    completeIdentityChange({ acceptPort }) {
      if (identity.kind !== 'restoring') return;
      const { held } = identity;
      identity = { kind: 'idle' };
      if (!acceptPort) return held?.port.close();
      if (held) receive(held);
      if (!link) request();
    },
    dispose() {
      isDisposed = true;
      claim?.release();
      askingAgain.dispose();
      dropHeld();
      identity = { kind: 'failed' };
      leaveLink();
      queue.settle();
    },
  };
}
