import { randomUUID } from 'node:crypto';
import { outsideAddresses } from '../../foundation/model/addresses/outsideAddresses.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import {
  CloudAgentWorkflowStatus as Workflow,
  KestrunePr_Status as PrStatus,
  KestruneStatus as Status,
} from '../../proto/duzaziru/v1/cloud_agents_pb.js';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';

export type RunPlan = 'works' | 'finishes' | 'fails' | 'merged' | 'expired';

/** A run does nothing but pass through its plan, so its state follows from the time alone. */
export interface KeptRun {
  bcId: string;
  name: string;
  prompt: string;
  plan: RunPlan;
  startedAtMs: number;
  stoppedAtMs?: number;
  prNumber: number;
  /** Their paths in the run. */
  artifacts: string[];
  /** What was said between the run and its Bot. */
  talk: { from: 'bot' | 'run'; text: string }[];
}

export interface RunStep {
  atMs: number;
  status: Status;
  workflow: Workflow;
  filesChanged: number;
  linesAdded: number;
  linesRemoved: number;
}

export const RUN_FAILURE = 'Its tests need a key that it doesn’t have';

const BEGINS_MS = 1_500;
const WORKS_MS = 4_000;
const LONG_WORK_MS = 5 * MINUTE_MS;

const changes = (files: number, added: number, removed: number) => ({
  filesChanged: files,
  linesAdded: added,
  linesRemoved: removed,
});

/** All that happens to a run, in its order. */
export function stepsOf({ plan, startedAtMs, stoppedAtMs = Infinity }: KeptRun): RunStep[] {
  const at = (offsetMs: number) => Math.round(startedAtMs + offsetMs);
  const running = { status: Status.RUNNING, workflow: Workflow.RUNNING };
  const finished = { status: Status.FINISHED, workflow: Workflow.IDLE };
  const steps: RunStep[] = [
    { atMs: at(0), status: Status.CREATING, workflow: Workflow.NOT_YET_STARTED, ...changes(0, 0, 0) },
    { atMs: at(BEGINS_MS), ...running, ...changes(0, 0, 0) },
    { atMs: at(BEGINS_MS + 2000), ...running, ...changes(2, 37, 6) },
  ];
  const endAt = at(BEGINS_MS + WORKS_MS);
  switch (plan) {
    case 'works':
      for (let passedMs = 2 * WORKS_MS; passedMs < LONG_WORK_MS; passedMs += WORKS_MS)
        steps.push({ atMs: at(passedMs), ...running, ...changes(6, 120 + passedMs / 1000, 14) });
      steps.push({ atMs: at(LONG_WORK_MS), ...finished, ...changes(6, 420, 14) });
      break;
    case 'fails':
      steps.push({ atMs: endAt, status: Status.ERROR, workflow: Workflow.ERROR, ...changes(0, 0, 0) });
      break;
    case 'expired':
      steps.push({ atMs: endAt, status: Status.EXPIRED, workflow: Workflow.EXPIRED, ...changes(0, 0, 0) });
      break;
    case 'merged':
      steps.push({ atMs: endAt, ...finished, ...changes(1, 3, 3) });
      break;
    case 'finishes':
      steps.push({ atMs: endAt, ...finished, ...changes(3, 42, 96) });
      break;
  }
  const before = steps.filter(({ atMs }) => atMs < stoppedAtMs);
  const last = before.at(-1);
  return before.length < steps.length && last
    ? [...before, { ...last, ...finished, atMs: Math.round(stoppedAtMs) }]
    : before;
}

export const stepAt = (run: KeptRun, nowMs: number): RunStep => {
  const steps = stepsOf(run);
  const step = steps.findLast(({ atMs }) => atMs <= nowMs) ?? steps[0];
  if (!step) throw new Refused('not-found', 'This run never began.');
  return step;
};

export const hasPullRequest = (run: KeptRun, nowMs: number): boolean =>
  run.stoppedAtMs === undefined &&
  (run.plan === 'finishes' || run.plan === 'merged') &&
  stepAt(run, nowMs).status === Status.FINISHED;

export const prStatusOf = (run: KeptRun): PrStatus =>
  run.plan === 'merged' ? PrStatus.MERGED : PrStatus.OPEN;

export const prUrlOf = ({ prNumber }: KeptRun): string =>
  `${outsideAddresses.stellun}/codebase/kessler/prints/pull/${prNumber}`;

/** A run that no Bot started, for texts that link to one. */
const LINKED_RUN_ID = 'ks-3f2b8c1e-5a47-4d09-9b6e-7c1d2e8f4a50';
const linkedRun: KeptRun = {
  bcId: LINKED_RUN_ID,
  name: 'Tidy the planting calendar',
  prompt: 'Tidy the planting calendar.',
  plan: 'finishes',
  startedAtMs: 0,
  prNumber: 7,
  artifacts: [],
  talk: [],
};

/** The coding runs of an account. */
export function runsOf(account: CloudAccount) {
  const kept = account.keep<KeptRun[]>('cloud agent runs', () => []);
  const find = (bcId: string) => kept.find((run) => run.bcId === bcId);
  return {
    all: (): readonly KeptRun[] => kept,
    require(bcId: string): KeptRun {
      const run = bcId === LINKED_RUN_ID ? linkedRun : find(bcId);
      if (!run) throw new Refused('not-found', 'This run doesn’t exist.');
      return run;
    },
    start(run: Pick<KeptRun, 'name' | 'plan'> & Partial<KeptRun>, nowMs: number): KeptRun {
      const started: KeptRun = {
        bcId: `ks-${randomUUID()}`,
        prompt: `${run.name}.`,
        startedAtMs: nowMs,
        prNumber: 40 + kept.length,
        artifacts: [],
        talk: [],
        ...run,
      };
      kept.push(started);
      return started;
    },
    stop(bcId: string, nowMs: number): void {
      const run = find(bcId);
      if (run) run.stoppedAtMs ??= nowMs;
    },
  };
}

export function summaryOf(run: KeptRun, nowMs: number) {
  const { status, atMs, filesChanged, linesAdded, linesRemoved } = stepAt(run, nowMs);
  const changes = { filesChanged, linesAdded: Math.round(linesAdded), linesRemoved };
  const updatedAtMs = BigInt(atMs);
  return {
    bcId: run.bcId,
    name: run.name,
    status,
    ...changes,
    updatedAtMs,
    lastMessageActivityAtMs: updatedAtMs,
  };
}
