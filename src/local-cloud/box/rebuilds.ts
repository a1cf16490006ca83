import { randomUUID } from 'node:crypto';
import { createListeners } from '../../foundation/ports/listeners.ts';
import { TambBoxMigrationPhase as Phase } from '../../proto/duzaziru/v1/box_pb.js';
import { createFrameQueue } from '../serving/frameQueue.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { renewTokens } from './boxTokens.ts';
import { imageOf } from './computers.ts';

/**
 * `hangs`: it stays at its second step, until another outcome is set. `untrackable`: the backend gives no id, and no
 * events.
 */
export type RebuildOutcome = 'done' | 'fails' | 'hangs' | 'untrackable';

interface MigrationEvent {
  phase: Phase;
  operationId: string;
  offsetKey: string;
  atMs: bigint;
}

const STEP_MS = 1_500;
const PLANS = {
  update: [Phase.BACKING_UP, Phase.CREATING, Phase.MOVING, Phase.CLEANING_UP],
  /** Doesn't wait for a backup of the old box, but moves the last one in, which is always up to date here. */
  forced: [Phase.WIPING, Phase.CREATING, Phase.MOVING, Phase.CLEANING_UP],
};

export interface Rebuilds {
  /** Null while another one runs. The Bots, their conversations and their files outlive every rebuild. */
  start(
    account: CloudAccount,
    kind: keyof typeof PLANS,
  ): { operationId: string; hasWorked: Promise<boolean> } | null;
  /** Tells of the account's last rebuild, after the finished ones if those are wanted, and ends with it. */
  watch(
    account: CloudAccount,
    request: { fromOffsetKey: string; includeFinished: boolean },
    signal: AbortSignal,
  ): AsyncIterable<MigrationEvent>;
}

export function createRebuilds({ clock, boxes, habits }: CloudParts): Rebuilds {
  const newRebuild = (finished: MigrationEvent[]) => ({
    isRunning: true,
    finished,
    events: [] as MigrationEvent[],
    news: createListeners(),
  });
  const last = new WeakMap<CloudAccount, ReturnType<typeof newRebuild>>();
  const step = () => new Promise<void>((resolve) => clock.schedule(habits.rebuildStepMs ?? STEP_MS, resolve));

  return {
    start(account, kind) {
      const former = last.get(account);
      if (former?.isRunning) return null;
      const outcome = () => habits.rebuildOutcome ?? 'done';
      const operationId = outcome() === 'untrackable' ? '' : `rebuild-${randomUUID()}`;
      const rebuild = newRebuild(former ? [...former.finished, ...former.events] : []);
      last.set(account, rebuild);
      const reach = (phase: Phase) => {
        const offsetKey = `${operationId}/${rebuild.events.length}`;
        if (operationId) rebuild.events.push({ phase, operationId, offsetKey, atMs: BigInt(clock.now()) });
        rebuild.news.tell();
      };
      const run = async () => {
        let hasFailed = false;
        for (const [index, phase] of PLANS[kind].entries()) {
          boxes.setAway(account, index > 0 && phase !== Phase.CLEANING_UP);
          reach(phase);
          do await step();
          while (index === 1 && outcome() === 'hangs');
          hasFailed = index === 1 && outcome() === 'fails';
          if (hasFailed) break;
          if (phase !== Phase.CREATING) continue;
          imageOf(account).isOutdated = false;
          renewTokens(account);
        }
        boxes.setAway(account, false);
        rebuild.isRunning = false;
        reach(hasFailed ? Phase.FAILED : Phase.DONE);
        return !hasFailed;
      };
      boxes.wake(account);
      return { operationId, hasWorked: run() };
    },
    async *watch(account, { fromOffsetKey, includeFinished }, signal) {
      const rebuild = last.get(account);
      if (!rebuild || (!rebuild.isRunning && !includeFinished)) return;
      const queue = createFrameQueue<MigrationEvent>(signal);
      const events = () => [...(includeFinished ? rebuild.finished : []), ...rebuild.events];
      let sent = events().findIndex(({ offsetKey }) => offsetKey === fromOffsetKey) + 1;
      const sendNews = () => {
        queue.push(...events().slice(sent));
        sent = events().length;
        if (!rebuild.isRunning) queue.end();
      };
      const stopListening = rebuild.news.add(sendNews);
      sendNews();
      try {
        yield* queue.all();
      } finally {
        stopListening();
      }
    },
  };
}
