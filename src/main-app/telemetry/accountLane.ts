import { DeadlineExceededError, type DeadlinePolicy } from '../../foundation/timing/deadline.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { AdmittedFields, Level } from './telemetry.ts';
import type {
  ShipperState,
  StructuredLogShipper,
  StructuredLogShipperOptions,
} from './shipping/structuredLogShipper.ts';
import type { Spill, SpillFile } from './shipping/spillFile.ts';
import { MOST_ENTRIES } from './shipping/logEntry.ts';

/** Entries that go out in an account's name, and never in another's. */
export interface AccountLane {
  add(level: Level, event: string, fields: AdmittedFields, timestampMs?: number): void;
  /** Null: nobody is signed in. */
  setAccountSlot(scope: AccountScope | null): void;
  /** Sends what can still go in the time that there is, and keeps the rest for the next start. */
  finish(): Promise<void>;
}

type LaneState =
  | { kind: 'unsettled'; held: Parameters<StructuredLogShipper['enqueue']>[]; overflow: number }
  /** `left`: what the last account still has to tell. */
  | { kind: 'signed-out'; left: Spill | null }
  | { kind: 'open'; scope: AccountScope; shipper: StructuredLogShipper };

/** Owner of the entries kept by a start that ended before it knew who was signed in. The next start finds out. */
const WHOEVER_IT_WAS = '';

/**
 * Until the start has found out who is signed in, entries are held; then they and what an earlier start has left
 * go out in that account's name. What waits at a sign-out goes on waiting for the same account. When another one comes,
 * it is dropped, and only counted: the token would be the new one's. What happens while nobody is signed in is nobody's, and isn't kept.
 */
export function createAccountLane({
  file,
  createShipper,
  lastFlush,
  now,
}: {
  file: SpillFile;
  createShipper(
    as: Pick<StructuredLogShipperOptions, 'resumed' | 'onFlushed' | 'ticks'> & { scope: AccountScope },
  ): StructuredLogShipper;
  lastFlush: DeadlinePolicy;
  now(): number;
}): AccountLane {
  let state: LaneState = { kind: 'unsettled', held: [], overflow: 0 };

  const spillOf = (accountSlot: string, shipper: StructuredLogShipper): Spill => ({
    accountSlot,
    state: shipper.state(),
  });
  const keep = async () => {
    if (state.kind === 'open') await file.save(spillOf(state.scope, state.shipper));
  };
  const open = (scope: AccountScope, resumed: ShipperState | undefined) => {
    const shipper = createShipper({
      scope,
      resumed,
      onFlushed: () => void keep(),
      // While the service is in trouble, a quarter of an hour may pass between two attempts.
      ticks: { onSettled: () => void keep() },
    });
    state = { kind: 'open', scope, shipper };
    return shipper;
  };

  const leftBy = (before: LaneState): Spill | null => {
    if (before.kind === 'open') return spillOf(before.scope, before.shipper);
    return before.kind === 'signed-out' ? before.left : file.load();
  };
  const replay = (
    { held, overflow }: Extract<LaneState, { kind: 'unsettled' }>,
    shipper: StructuredLogShipper,
  ) => {
    if (overflow > 0) shipper.recordDropped('overflow_evicted', overflow);
    for (const entry of held) shipper.enqueue(...entry);
  };

  return {
    add(level, event, fields, timestampMs = now()) {
      if (state.kind === 'open') return state.shipper.enqueue(level, event, fields, timestampMs);
      if (state.kind === 'signed-out') return;
      state.held.push([level, event, fields, timestampMs]);
      if (state.held.length <= MOST_ENTRIES) return;
      state.held.shift();
      state.overflow++;
    },
    setAccountSlot(scope) {
      const before = state;
      if (before.kind === 'open' && before.scope === scope) return;
      const left = leftBy(before);
      if (before.kind === 'open') before.shipper.abandon();
      if (scope === null) {
        state = { kind: 'signed-out', left: left?.accountSlot === WHOEVER_IT_WAS ? null : left };
        return void file.save(state.left);
      }
      const isOurs = left !== null && [scope, WHOEVER_IT_WAS].includes(left.accountSlot);
      if (!isOurs) void file.save(null);
      const shipper = open(scope, isOurs ? left.state : undefined);
      if (left && !isOurs) shipper.recordDropped('account_rotated', left.state.entries.length);
      if (before.kind === 'unsettled') replay(before, shipper);
    },
    async finish() {
      if (state.kind === 'unsettled' && state.held.length > 0) {
        const left = file.load();
        const scope = (left?.accountSlot ?? WHOEVER_IT_WAS) as AccountScope;
        const shipper = createShipper({ scope, resumed: left?.state });
        replay(state, shipper);
        const spill = spillOf(scope, shipper);
        // Nothing may leave before it is known whose it is.
        shipper.abandon();
        return file.save(spill);
      }
      if (state.kind !== 'open') return;
      const { shipper } = state;
      // Whatever becomes of the last attempt, it is on disk first.
      await keep();
      await lastFlush.run(shipper.flushNow).catch((error: unknown) => {
        if (!(error instanceof DeadlineExceededError)) throw error;
      });
      await keep();
      shipper.abandon();
    },
  };
}
