import { randomUUID } from 'node:crypto';
import type { AsyncTask } from '../../contracts/coordinator/backgroundWork.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import type { CloudAccount } from '../world/accounts.ts';

interface KeptSubagent {
  subagentId: string;
  title: string;
  /** The thread that it works for. */
  taskId?: string | undefined;
  startedAtMs: number;
  endsAtMs: number;
}

const REMEMBERED_MS = 60 * MINUTE_MS;

/** A Bot's subagents. They do nothing but take their time. */
export function subagentsOf(account: CloudAccount, agentId: string, nowMs: number) {
  const kept = account.keep<KeptSubagent[]>(`subagents of ${agentId}`, () => []);
  const running = kept.filter(({ endsAtMs }) => endsAtMs > nowMs);
  return {
    start(title: string, taskId: string | undefined, takesMs: number): void {
      const startedAtMs = Math.round(nowMs);
      kept.push({
        subagentId: `subagent-${randomUUID()}`,
        title,
        taskId,
        startedAtMs,
        endsAtMs: startedAtMs + takesMs,
      });
    },
    running: () =>
      running.map(({ subagentId, title, startedAtMs, endsAtMs }) => ({
        subagentId,
        subagentType: 'research',
        title,
        startedAtMs,
        freshUntilMs: endsAtMs,
      })),
    idsIn: (taskId: string) => kept.filter((one) => one.taskId === taskId).map((one) => one.subagentId),
    /** Newest first, with those that ended lately. */
    asyncTasks: (): AsyncTask[] =>
      kept
        .filter(({ endsAtMs }) => nowMs - endsAtMs < REMEMBERED_MS)
        .map(({ subagentId, title, startedAtMs, endsAtMs }) => ({
          kind: 'subagent',
          id: subagentId,
          label: title,
          status: endsAtMs > nowMs ? 'running' : 'succeeded',
          startedAtMs,
        }))
        .reverse(),
  };
}
