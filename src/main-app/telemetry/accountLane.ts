import { DeadlineExceededError, type DeadlinePolicy } from '../../foundation/timing/deadline.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { AdmittedFields, Level } from './telemetry.ts';
import type { StructuredLogShipper, ShipperState } from './shipping/structuredLogShipper.ts';
import type { SpillFile } from './shipping/spillFile.ts';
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
  | { kind: 'signed-out' }
  | { kind: 'open'; scope: AccountScope; shipper: StructuredLogShipper };

/**
 * Until the start has found out who is signed in, entries are held; then they and what an earlier start has left
 * go out in that account's name. When another account comes, what still waits is dropped: it was the last one's, and
 * the token would be the new one's. What happens while nobody is signed in is nobody's, and isn't kept.
 */
export function createAccountLane({
  file,
  createShipper,
  lastFlush,
  now,
}: {
  file: SpillFile;
  createShipper(as: {
    scope: AccountScope;
    resumed: ShipperState | undefined;
    onFlushed(): void;
  }): StructuredLogShipper;
  lastFlush: DeadlinePolicy;
  now(): number;
}): AccountLane {
  let state: LaneState = { kind: 'unsettled', held: [], overflow: 0 };

  const keep = async () => {
    if (state.kind === 'open') await file.save({ accountSlot: state.scope, state: state.shipper.state() });
  };
  const open = (scope: AccountScope, resumed: ShipperState | undefined) => {
    const shipper = createShipper({ scope, resumed, onFlushed: () => void keep() });
    state = { kind: 'open', scope, shipper };
    return shipper;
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
      if (before.kind === 'open') before.shipper.abandon();
      const left = before.kind === 'unsettled' ? file.load() : null;
      const isOurs = left !== null && left.accountSlot === scope;
      if (!isOurs) void file.save(null);
      if (scope === null) {
        state = { kind: 'signed-out' };
        return;
      }
      const shipper = open(scope, isOurs ? left.state : undefined);
      if (before.kind !== 'unsettled') return;
      if (before.overflow > 0) shipper.recordDropped('overflow_evicted', before.overflow);
      for (const entry of before.held) shipper.enqueue(...entry);
    },
    async finish() {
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
