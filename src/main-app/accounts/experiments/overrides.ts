import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { type JsonValue, parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isKeyOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { LogProblem } from './bootstrapFetch.ts';
import type { CacheFiles } from './cacheFiles.ts';
import type { FeatureFlag } from './featureGates.ts';

export type FlagCommand = ArgsOf<'applyFeatureFlagOverride'>['command'];
export type ExperimentCommand = ArgsOf<'applyExperimentOverride'>['command'];

/** A developer's own choices among the feature gates, which outlive the run. */
export interface FlagOverrides {
  isFlagName(name: string): boolean;
  read(name: string): boolean | null;
  activeOverrides(): Readonly<Record<string, boolean>>;
  apply(command: FlagCommand): void;
  /** Resolves when all is on the disk. */
  written(): Promise<void>;
}

const FILE_NAME = 'gate-overrides.json';

export function createFlagOverrides(
  flags: Readonly<Record<string, FeatureFlag>>,
  { files, isAllowed, log }: { files: CacheFiles; isAllowed: boolean; log: LogProblem },
): FlagOverrides {
  const isFlagName = (name: string) => isKeyOf(flags, name);
  const hydrateFromDisk = () => {
    const stored = parseJsonOrUndefined(files.readCacheFile(FILE_NAME) ?? '');
    return Object.entries(isUnknownRecord(stored) ? stored : {}).filter(
      (entry): entry is [string, boolean] => isFlagName(entry[0]) && typeof entry[1] === 'boolean',
    );
  };
  const overrides = new Map(isAllowed ? hydrateFromDisk() : []);
  const activeOverrides = () => Object.fromEntries(overrides);
  const writes = createTaskQueue();

  const change = (command: FlagCommand) => {
    switch (command.kind) {
      case 'set':
        if (isFlagName(command.name)) overrides.set(command.name, command.value);
        return;
      case 'clear':
        overrides.delete(command.name);
        return;
      case 'clear-all':
        overrides.clear();
        return;
      case 'set-all-bundled':
        for (const [name, flag] of Object.entries(flags)) overrides.set(name, flag.default);
    }
  };
  return {
    isFlagName,
    read: (name) => overrides.get(name) ?? null,
    activeOverrides,
    apply(command) {
      if (!isAllowed) return;
      change(command);
      writes
        .run(() => files.writeCacheFile(FILE_NAME, JSON.stringify(activeOverrides())))
        .catch((error: unknown) => log('override_write_failed', error));
    },
    written: writes.settled,
  };
}

/** The same for the parameters of experiments, for this run only. */
export interface ExperimentOverrides {
  read(experiment: string): Readonly<Record<string, JsonValue>> | null;
  /** Answers whether anything has changed. */
  apply(command: ExperimentCommand): boolean;
}

export function createExperimentOverrides(isExperimentName: (name: string) => boolean): ExperimentOverrides {
  const overrides = new Map<string, Record<string, JsonValue>>();
  return {
    read: (experiment) => overrides.get(experiment) ?? null,
    apply(command) {
      switch (command.kind) {
        case 'set': {
          const { experiment, param, value } = command;
          if (!isExperimentName(experiment)) return false;
          overrides.set(experiment, { ...overrides.get(experiment), [param]: value });
          return true;
        }
        case 'clear': {
          const { [command.param]: cleared, ...others } = overrides.get(command.experiment) ?? {};
          if (cleared === undefined) return false;
          if (Object.keys(others).length > 0) overrides.set(command.experiment, others);
          else overrides.delete(command.experiment);
          return true;
        }
        case 'clear-experiment':
          return overrides.delete(command.experiment);
        case 'clear-all': {
          const hadAny = overrides.size > 0;
          overrides.clear();
          return hadAny;
        }
      }
    },
  };
}
