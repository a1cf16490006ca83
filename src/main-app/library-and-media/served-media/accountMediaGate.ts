import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import { raceWithAbort } from '../../../foundation/timing/abort.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createMediaTokens } from './mediaToken.ts';
import type { AccountMediaGate } from './servedAccount.ts';
import type { MediaAdmission } from './mediaScheme.ts';

/** Knows for whom media are served. A page may still show one account while another one signs in. */
export interface BoundMediaGate extends AccountMediaGate, MediaAdmission {
  /** Serves no account until it is known who comes next. */
  depart(): void;
  /** Null: nobody is signed in. */
  adopt(slot: string | null): void;
  /** Called when an account is there again after a departure, whichever it is. */
  onReturn(listener: () => void): Stop;
  admits(slot: string | null): boolean;
  /** Waits out a change of account, but not for long. */
  whenSettled(): Promise<void>;
  /** Null while nobody is known to be signed in. */
  slot(): string | null;
  /** What an address needs to be served to this account; null for one that isn't served now. */
  mediaTokenFor(slot: string | null): string | null;
}

type State =
  | { kind: 'unbound' }
  | { kind: 'departed'; from: string | null; settled: PromiseWithResolvers<void> }
  | { kind: 'adopted'; slot: string | null };

const HOLD_MS = 10_000;

export function createAccountMediaGate(clock: Clock = realClock): BoundMediaGate {
  const hold = createDeadlinePolicy({ name: 'tamb-account-media-hold', timeoutMs: HOLD_MS, clock });
  const returned = createListeners();
  const tokenOf = createMediaTokens();
  let state: State = { kind: 'unbound' };
  let departures = 0;
  /** An account that comes back after another one gets new addresses. */
  let generation = 0;

  const admits = (slot: string | null) =>
    state.kind === 'unbound' || (state.kind === 'adopted' && state.slot === slot);
  const mediaTokenFor = (slot: string | null) =>
    slot !== null && admits(slot) ? tokenOf(slot, generation) : null;
  const slot = () => (state.kind === 'adopted' ? state.slot : null);

  return {
    get departures() {
      return departures;
    },
    depart() {
      departures += 1;
      if (state.kind === 'departed') return;
      state = { kind: 'departed', from: slot(), settled: Promise.withResolvers() };
    },
    adopt(next) {
      const before = state;
      const last = before.kind === 'departed' ? before.from : slot();
      if (before.kind !== 'unbound' && last !== next) generation += 1;
      state = { kind: 'adopted', slot: next };
      if (before.kind !== 'departed') return;
      returned.tell();
      before.settled.resolve();
    },
    onReturn: returned.add,
    admits,
    async whenSettled() {
      if (state.kind !== 'departed') return;
      const { settled } = state;
      await hold.run(() => settled.promise).catch(() => {});
    },
    slot,
    mediaTokenFor,
    async admitMedia(token, signal) {
      try {
        while (state.kind === 'departed') {
          const { settled } = state;
          await raceWithAbort('tamb-account-media', signal, () => settled.promise);
        }
      } catch {
        return 'refused';
      }
      if (state.kind === 'unbound') return 'served';
      const isServed = token === null ? departures === 0 : token === mediaTokenFor(state.slot);
      return isServed ? 'served' : 'refused';
    },
  };
}
