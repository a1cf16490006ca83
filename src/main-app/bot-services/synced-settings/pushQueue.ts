import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';

export type HostSettingsPushOutcome = { kind: 'accepted' } | { kind: 'refused' | 'unknown'; error: unknown };

export interface HostSettingsPushEdit {
  stillOwned(): boolean;
  sending?(): void;
  /** A send that carried this edit has ended, and nobody knows whether it landed. */
  unconfirmed?(): void;
  decide(outcome: HostSettingsPushOutcome): void | Promise<void>;
}

/**
 * One send at a time, and each carries the current state, so all waiting edits share it. An edit goes out again at once
 * when nobody knows whether its send landed. Tasks run between sends, from the head of the queue, and never before such
 * a repeat.
 */
export interface HostSettingsPushQueue {
  push(edit?: HostSettingsPushEdit): Promise<void>;
  run<Result>(task: () => Promise<Result>): Promise<Result>;
}

class HostSettingsEditReleasedError extends TambDomainError {
  override name = 'HostSettingsEditReleasedError';
}

/** The connection was lost, before or after the send landed. */
export class HostSettingsUnansweredError extends TambDomainError {
  override name = 'HostSettingsUnansweredError';
}

const MAX_UNKNOWN_SENDS = 3;

const isUnknownOutcome = (error: unknown) =>
  error instanceof HostSettingsUnansweredError || error instanceof DeadlineExceededError;
const isDefiniteRefusal = (error: unknown) => error instanceof AccountChangedFailure;

interface PushEntry {
  kind: 'push';
  edit: HostSettingsPushEdit | undefined;
  unknownSends: number;
  resolve(): void;
  reject(error: unknown): void;
}

type Entry = PushEntry | { kind: 'task'; run(): Promise<void> };

export function createHostSettingsPushQueue(send: () => Promise<void>): HostSettingsPushQueue {
  let queue: Entry[] = [];
  let isDraining = false;

  /** Answers with the entries that have to go out again. */
  const sendBatch = async (batch: PushEntry[]): Promise<PushEntry[]> => {
    const owned: PushEntry[] = [];
    for (const entry of batch) {
      if (entry.edit?.stillOwned() ?? true) owned.push(entry);
      else {
        const error = new HostSettingsEditReleasedError('The edit was given up before it was sent');
        await settle(entry, { kind: entry.unknownSends > 0 ? 'unknown' : 'refused', error });
      }
    }
    if (owned.length === 0) return [];
    for (const { edit } of owned) edit?.sending?.();
    try {
      await send();
    } catch (error) {
      return settleFailed(owned, error);
    }
    for (const entry of owned) await settle(entry, { kind: 'accepted' });
    return [];
  };

  const drain = async () => {
    isDraining = true;
    let carried: PushEntry[] = [];
    while (queue.length > 0 || carried.length > 0) {
      const [head] = queue;
      if (carried.length === 0 && head?.kind === 'task') {
        queue.shift();
        await head.run();
        continue;
      }
      const batch = [...carried, ...queue.filter((entry) => entry.kind === 'push')];
      queue = queue.filter((entry) => entry.kind === 'task');
      carried = await sendBatch(batch);
    }
    isDraining = false;
  };

  const enqueue = (entry: Entry) => {
    queue.push(entry);
    if (!isDraining) void drain();
  };

  return {
    push: (edit) =>
      new Promise((resolve, reject) => enqueue({ kind: 'push', edit, unknownSends: 0, resolve, reject })),
    run: (task) =>
      new Promise((resolve, reject) =>
        enqueue({ kind: 'task', run: () => Promise.try(task).then(resolve, reject) }),
      ),
  };
}

async function settleFailed(batch: PushEntry[], error: unknown): Promise<PushEntry[]> {
  if (batch.some(({ edit }) => edit)) reportDesktopEdgeFailure('host-settings', 'push', error);
  const carried: PushEntry[] = [];
  for (const entry of batch) {
    const mayHaveLanded = isUnknownOutcome(error) || (entry.unknownSends > 0 && !isDefiniteRefusal(error));
    if (mayHaveLanded) {
      entry.unknownSends += 1;
      entry.edit?.unconfirmed?.();
    }
    if (mayHaveLanded && entry.unknownSends < MAX_UNKNOWN_SENDS) carried.push(entry);
    else await settle(entry, { kind: mayHaveLanded ? 'unknown' : 'refused', error });
  }
  return carried;
}

async function settle({ edit, resolve, reject }: PushEntry, outcome: HostSettingsPushOutcome): Promise<void> {
  try {
    await edit?.decide(outcome);
  } catch (error) {
    reportDesktopEdgeFailure('host-settings', 'write', error);
  }
  if (outcome.kind === 'accepted') resolve();
  else reject(outcome.error);
}
