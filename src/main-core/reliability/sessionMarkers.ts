import { renameSync, writeFileSync } from 'node:fs';
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isTambUpdateTrack } from '../../contracts/host/updateStatus.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { choice, flag, text, wholeNumber } from '../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../foundation/validate/payload.ts';
import {
  type Checked,
  rpcNullable,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../../foundation/validate/rpcValidator.ts';
import type { DiskFailure } from './outbox.ts';
import { BOOT_OUTCOMES } from './signals.ts';

const epochMs = wholeNumber('time', 0);
const marker = rpcObject({
  pid: wholeNumber('process id', 0),
  identity: rpcObject({
    app: text,
    appVersion: text,
    appBuiltAt: rpcOptional(epochMs),
    track: payloadMatching('track', isTambUpdateTrack),
    platform: text,
    arch: text,
    installId: text,
  }),
  startedAtMs: epochMs,
  heartbeatAtMs: epochMs,
  quitRequestedAtMs: rpcNullable(epochMs),
  bootOutcome: choice(...BOOT_OUTCOMES),
  windowCrashSeen: flag,
  mainFaultSeen: flag,
  childDeaths: rpcRecord(wholeNumber('count', 0)),
  /** Failures that weren't reported, since their kind had come too often. */
  droppedRows: rpcOptional(wholeNumber('count', 0)),
});
/** What a run leaves behind for the next one, which alone can tell how it ended. */
export type SessionMarker = Checked<typeof marker>;

export type MarkerState = 'running' | 'clean' | 'settling';

export interface MarkerName {
  sessionId: string;
  state: MarkerState;
}

const fileNameOf = ({ sessionId, state }: MarkerName) => `${sessionId}.${state}.json`;

function readName(file: string): MarkerName | undefined {
  const [, sessionId, state] = /^([0-9a-f-]{36})\.(running|clean|settling)\.json$/.exec(file) ?? [];
  return sessionId && state ? { sessionId, state: state as MarkerState } : undefined;
}

/** The markers' folder. No operation throws: failures are passed to `onFailure`. */
export interface MarkerDisk {
  list(): Promise<MarkerName[]>;
  /** Null for one that can't be read, "invalid" for one that holds something else. */
  read(name: MarkerName): Promise<SessionMarker | 'invalid' | null>;
  write(name: MarkerName, content: SessionMarker): Promise<boolean>;
  rename(from: MarkerName, to: MarkerState): Promise<boolean>;
  /** Writes and renames in one call, for a process that is about to end. */
  writeLast(name: MarkerName, content: SessionMarker, to: MarkerState): void;
  remove(name: MarkerName): Promise<void>;
  /** Half-written markers of processes that were killed, unless the session has a marker still. */
  removeUnfinished(ownSessionId: string): Promise<void>;
}

const UNFINISHED = '.new';

export function createMarkerDisk(folder: string, onFailure: DiskFailure): MarkerDisk {
  const pathOf = (name: MarkerName) => join(folder, fileNameOf(name));
  const attempt = async <T>(
    operation: string,
    work: () => Promise<T>,
    { mayBeMissing = false } = {},
  ): Promise<T | undefined> => {
    try {
      return await work();
    } catch (error) {
      if (!mayBeMissing || !isMissingPathError(error)) onFailure(operation, error);
      return undefined;
    }
  };
  const listFiles = async () =>
    (await attempt('marker list', () => readdir(folder), { mayBeMissing: true })) ?? [];
  return {
    list: async () => (await listFiles()).flatMap((file) => readName(file) ?? []),
    async read(name) {
      const written = await attempt('read', () => readFile(pathOf(name), 'utf8'), { mayBeMissing: true });
      if (written === undefined) return null;
      const checked = attemptSync(() => marker.check(JSON.parse(written), []));
      return checked.ok && checked.value.ok ? checked.value.value : 'invalid';
    },
    write: async (name, content) =>
      (await attempt('marker write', async () => {
        await mkdir(folder, { recursive: true, mode: 0o700 });
        // A killed app must not leave half a marker. One that the system's own crash swallows is no loss.
        const fresh = pathOf(name) + UNFINISHED;
        await writeFile(fresh, JSON.stringify(content), { mode: 0o600 });
        await rename(fresh, pathOf(name));
        return true;
      })) ?? false,
    rename: async (from, state) =>
      (await attempt(
        'marker rename',
        async () => {
          await rename(pathOf(from), pathOf({ ...from, state }));
          return true;
        },
        { mayBeMissing: true },
      )) ?? false,
    writeLast(name, content, state) {
      try {
        writeFileSync(pathOf(name), JSON.stringify(content), { mode: 0o600 });
        renameSync(pathOf(name), pathOf({ ...name, state }));
      } catch (error) {
        onFailure('marker write', error);
      }
    },
    async remove(name) {
      await attempt('marker delete', () => rm(pathOf(name), { force: true }));
    },
    async removeUnfinished(ownSessionId) {
      const files = await listFiles();
      const living = new Set([ownSessionId, ...files.flatMap((file) => readName(file)?.sessionId ?? [])]);
      for (const file of files.filter((one) => one.endsWith(UNFINISHED))) {
        const name = readName(file.slice(0, -UNFINISHED.length));
        if (name && !living.has(name.sessionId))
          await attempt('marker delete', () => rm(join(folder, file), { force: true }));
      }
    },
  };
}

export interface RunningMarker {
  update(change: (now: SessionMarker) => Partial<SessionMarker>): Promise<void>;
  markClean(endedAtMs: number): void;
}

export function beginMarker(disk: MarkerDisk, sessionId: string, initial: SessionMarker): RunningMarker {
  const turns = createTaskQueue();
  const name = { sessionId, state: 'running' } as const;
  let content = initial;
  let isRunning = true;
  const write = () =>
    turns.run(async () => {
      await disk.write(name, content);
    });
  void write();
  return {
    async update(change) {
      if (!isRunning) return;
      content = { ...content, ...change(content) };
      await write();
    },
    markClean(endedAtMs) {
      if (!isRunning) return;
      isRunning = false;
      disk.writeLast(name, { ...content, heartbeatAtMs: endedAtMs }, 'clean');
    },
  };
}
