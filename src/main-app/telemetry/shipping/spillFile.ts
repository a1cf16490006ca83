import { readFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import { removeLeftovers } from '../../../foundation/durable/leftovers.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { choice, number, text, wholeNumber } from '../../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcBoolean,
  rpcObject,
  rpcRecord,
  rpcUnion,
} from '../../../foundation/validate/rpcValidator.ts';
import { countDropped, type DropReason, pendingDrops } from './dropCounters.ts';
import type { LogEntry } from './logEntry.ts';
import { LONGEST_ENTRY_AGE_MS, MOST_ENTRIES } from './logEntry.ts';
import type { ShipperState } from './structuredLogShipper.ts';

const count = wholeNumber('count', 0);
const counter = rpcObject({ count, acknowledgedThrough: count });
const spill = rpcObject({
  accountSlot: text,
  checkpoint: rpcObject({
    counterId: text,
    counters: rpcObject({
      ship_failed: counter,
      overflow_evicted: counter,
      replay_expired: counter,
      backend_dropped: counter,
      account_rotated: counter,
    } satisfies Record<DropReason, unknown>),
    records: rpcArray(
      rpcObject({
        id: text,
        level: choice('info', 'warn', 'error'),
        event: text,
        fields: rpcRecord(rpcUnion(text, number, rpcBoolean())),
        timestampMs: number,
      }),
    ),
  }),
});

/** An account's entries, as they are kept until the service takes them. */
export interface Spill {
  accountSlot: string;
  state: ShipperState;
}

export interface SpillFile {
  /** Null when there is nothing to resume. */
  load(): Spill | null;
  /** Deletes the file when there are no entries and no losses to report. */
  save(spill: Spill | null): Promise<void>;
}

const MOST_BYTES = 512 * 1024;
const CLOSING = ']}}\n';

export function openSpillFile({
  path,
  now,
  reportFailure,
}: {
  path: string;
  now(): number;
  reportFailure(operation: 'load' | 'save', error: unknown): void;
}): SpillFile {
  const writes = createTaskQueue();
  /** Undefined while nobody knows what the file holds. */
  let written: string | null | undefined;
  return {
    load() {
      removeLeftovers(path, now());
      try {
        return decodeSpill(readFileSync(path, 'utf8'));
      } catch (error) {
        // A damaged file doesn't reliably say whose entries it holds, so the next save replaces it.
        if (!isMissingPathError(error)) reportFailure('load', error);
        return null;
      }
    },
    save: (kept) =>
      writes.run(async () => {
        const text = kept && encodeTelemetrySpill(kept, now());
        if (text === written) return;
        written = undefined;
        try {
          await (text ? writeFileAtomic(path, text, { mode: 0o600 }) : rm(path, { force: true }));
          written = text;
        } catch (error) {
          reportFailure('save', error);
        }
      }),
  };
}

function decodeSpill(written: string): Spill {
  const checked = spill.check(JSON.parse(written), []);
  if (!checked.ok) throw new TypeError(`unreadable telemetry at ${checked.path.join('.')}`);
  const { accountSlot, checkpoint } = checked.value;
  const { counterId, counters, records } = checkpoint;
  return { accountSlot, state: { series: { counterId, counters }, entries: records as Admitted[] } };
}

/** These had been admitted before they were written, and only this user can have changed them since. */
type Admitted = Checked<typeof spill>['checkpoint']['records'][number] & LogEntry;

/** The newest entries that fit. Those left out are counted, and the counts stand before the entries. */
export function encodeTelemetrySpill({ accountSlot, state }: Spill, nowMs: number): string | null {
  const series = structuredClone(state.series);
  const fresh = state.entries.filter(({ timestampMs }) => nowMs - timestampMs <= LONGEST_ENTRY_AGE_MS);
  countDropped(series, 'replay_expired', state.entries.length - fresh.length);
  if (fresh.length === 0 && pendingDrops(series).length === 0) return null;
  const headOf = () =>
    `${JSON.stringify({ accountSlot, checkpoint: { ...series, records: [] } }).slice(0, -CLOSING.length + 1)}`;
  const records = fresh.map((entry) => JSON.stringify(entry));
  // The counts may yet grow by some digits.
  let left = MOST_BYTES - Buffer.byteLength(headOf()) - CLOSING.length - 32;
  let first = records.length;
  while (first > 0 && records.length - first < MOST_ENTRIES) {
    left -= Buffer.byteLength(records[first - 1] ?? '') + 1;
    if (left < 0) break;
    first--;
  }
  countDropped(series, 'overflow_evicted', first);
  return headOf() + records.slice(first).join(',') + CLOSING;
}
