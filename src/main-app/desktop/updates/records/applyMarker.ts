import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import { type Clock, realClock } from '../../../../foundation/clock.ts';
import { writeFileAtomicSync } from '../../../../foundation/durable/atomicWrite.ts';
import { findSystemErrno, isMissingPathError } from '../../../../foundation/errors/errorCause.ts';
import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { REPORTED_ERRNO_NAMES, reportedErrnoName } from '../../../../foundation/errors/errnoNames.ts';
import {
  choice,
  flag,
  nonEmptyText,
  number,
  wholeNumber,
} from '../../../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcLiteral,
  rpcObject,
  rpcOptional,
} from '../../../../foundation/validate/rpcValidator.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';

export const UPDATE_APPLY_MARKER_FILENAME = 'update-apply.json';

const markerRule = rpcObject({
  version: rpcLiteral(1),
  phase: choice('staged', 'requested', 'spawned', 'spawn_failed'),
  mechanism: choice('squirrel', 'nsis', 'appimage'),
  targetVersion: nonEmptyText,
  fromVersion: nonEmptyText,
  trigger: rpcOptional(choice('explicit', 'idle', 'quit')),
  attempt: rpcOptional(wholeNumber('positive integer', 1)),
  shipitJobPresent: rpcOptional(flag),
  shipitLogStartOffset: rpcOptional(wholeNumber('size', 0)),
  stagedAtMs: number,
  requestedAtMs: rpcOptional(number),
  quitForUpdate: rpcOptional(rpcLiteral(true)),
  spawnErrno: rpcOptional(choice(...REPORTED_ERRNO_NAMES, 'E_OTHER')),
});

/** How far an update got before the app went away. */
export type UpdateApplyRecord = Checked<typeof markerRule>;
export type UpdateMechanism = UpdateApplyRecord['mechanism'];
export type ApplyTrigger = NonNullable<UpdateApplyRecord['trigger']>;

type Target = Pick<UpdateApplyRecord, 'mechanism' | 'targetVersion' | 'fromVersion'> & {
  /** By default, the one already recorded for this version. */
  attempt?: number | undefined;
};
export interface ApplyRequest extends Target {
  trigger: ApplyTrigger;
  shipitJobPresent?: boolean | undefined;
  shipitLogStartOffset?: number | undefined;
}

/**
 * Whether an update worked shows at the next start only, which learns from this file what was tried. All of it is
 * synchronous, since the last words are written while the app ends. No failure stops the caller.
 */
export interface UpdateApplyMarker {
  peek(): UpdateApplyRecord | null;
  recordStaged(target: Target): void;
  recordRequested(request: ApplyRequest): void;
  recordSpawned(): void;
  recordSpawnFailed(error: unknown): void;
  recordQuitForUpdate(): void;
  clear(): void;
}

export function createUpdateApplyMarker(
  path: string,
  clock: Pick<Clock, 'now'> = realClock,
): UpdateApplyMarker {
  let known: UpdateApplyRecord | null | undefined;

  const attempting = (leg: string, run: () => void) => {
    try {
      run();
    } catch (error) {
      if (!isMissingPathError(error) || leg === 'marker-write')
        reportDesktopEdgeFailure('update', leg, error);
    }
  };

  const read = (): UpdateApplyRecord | null => {
    let text: string | null = null;
    let record: UpdateApplyRecord | null = null;
    attempting('marker-read', () => {
      text = readFileSync(path, 'utf8');
      const checked = markerRule.check(JSON.parse(text), []);
      if (!checked.ok) throw new TypeError(`${checked.path.join('.')} must be ${checked.expected}`);
      record = checked.value;
    });
    if (text !== null && !record) attempting('marker-clear', () => rmSync(path, { force: true }));
    return record;
  };

  const peek = () => (known === undefined ? (known = read()) : known);

  const write = (record: UpdateApplyRecord) => {
    known = record;
    attempting('marker-write', () => {
      mkdirSync(dirname(path), { recursive: true });
      writeFileAtomicSync(path, JSON.stringify(record));
    });
  };

  const change = (fields: Partial<UpdateApplyRecord>) => {
    const record = peek();
    if (record) write({ ...record, ...fields });
  };

  const beginningOf = ({ mechanism, targetVersion, fromVersion, attempt }: Target) => {
    const before = peek();
    const same = before?.targetVersion === targetVersion ? before : null;
    return {
      same,
      record: {
        version: 1 as const,
        mechanism,
        targetVersion,
        fromVersion,
        ...withoutAbsent({ attempt: attempt ?? same?.attempt }),
      },
    };
  };

  return {
    peek,
    recordStaged: (target) =>
      write({ ...beginningOf(target).record, phase: 'staged', stagedAtMs: clock.now() }),
    recordRequested(request) {
      const { trigger, shipitJobPresent, shipitLogStartOffset } = request;
      const { same, record } = beginningOf(request);
      write({
        ...record,
        phase: 'requested',
        trigger,
        ...withoutAbsent({ shipitJobPresent, shipitLogStartOffset }),
        stagedAtMs: same?.stagedAtMs ?? clock.now(),
        requestedAtMs: clock.now(),
      });
    },
    recordSpawned: () => change({ phase: 'spawned' }),
    recordSpawnFailed: (error) =>
      change({ phase: 'spawn_failed', spawnErrno: reportedErrnoName(findSystemErrno(error)) }),
    recordQuitForUpdate: () => change({ quitForUpdate: true }),
    clear() {
      known = null;
      attempting('marker-clear', () => rmSync(path, { force: true }));
    },
  };
}
