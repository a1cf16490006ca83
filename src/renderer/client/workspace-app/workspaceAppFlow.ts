import type { Clock, Handle } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createStaleGuard, type IsStale } from '../../../foundation/tasks/staleGuard.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { captureError } from '../../platform/errorReports.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';

export interface WorkspaceAppViewer {
  agentId: string;
}

/** The step that one Bot's app is at. */
interface WorkspaceAppSession {
  agentId: string;
  step: { kind: string };
}

/** What one command does, for the Bot that it was meant for. */
export interface Run {
  agentId: string;
  isStale: IsStale;
}

/** The user is in the browser: the step that says so, and how to find out what they did there. */
export interface BrowserVisit<Step> {
  awaiting: Step;
  /** Gives the next step, or what leads to it. Null: nothing has come yet. */
  look(isOver: () => boolean): Promise<Step | (() => unknown) | null>;
}

/** What a command leads to. Null: it has come too late to lead anywhere. */
export type Outcome<Step> = Step | BrowserVisit<Step> | null;

interface Operation<Step, State> {
  /** Shown meanwhile. */
  busy: Step;
  /** Shown if the work fails. */
  failed: Step;
  /** Drops what isn't true any more once the work has begun. */
  prepare?(): void;
  work(run: Run): Promise<Outcome<Step>>;
  /** Whether the state says that the work is done. It is asked when the work fails: only the answer may be lost. */
  isDone?(state: State): boolean;
}

/** `focus`: the user is back. */
export type LookTrigger = 'focus' | 'poll';

/** What differs from service to service. */
interface WorkspaceService<Session extends WorkspaceAppSession, State, Viewer> {
  name: 'slack' | 'teams';
  loading: Session['step'];
  loadFailed: Session['step'];
  read(agentId: string): Promise<State>;
  stepOf(state: State): Session['step'];
  /** Drops what isn't true any more at this step, which is about to show. */
  noteStep?(step: Session['step']): void;
  sessionOf(agentId: string, step: Session['step'], state: State | null): Session;
  /** Begins for the Bot that has just come on the screen. */
  start(viewer: Viewer): void;
  /** Drops what belongs to the Bot that was shown. */
  forget(): void;
  /** Whether an admin, or the service by itself, decides what comes next. */
  isDecidedElsewhere(step: Session['step']): boolean;
  decisionPollMs: number;
  /** Finds out what has changed without the user, unless they are in the middle of something. */
  lookAgain(trigger: LookTrigger): Promise<void>;
}

const BROWSER_POLL_MS = 3000;
const BROWSER_WAIT_MS = 10 * 60_000;

/**
 * Adds, follows and removes the apps that Bots have in one workspace service, for one Bot at a time. Whatever began for
 * another Bot, or before the user's last command, no longer changes the step, though what it did stands.
 */
export function createWorkspaceAppFlow<
  Session extends WorkspaceAppSession,
  State,
  Viewer extends WorkspaceAppViewer = WorkspaceAppViewer,
>(clock: Clock, service: WorkspaceService<Session, State, Viewer>) {
  type Step = Session['step'];
  const { name, loadFailed, stepOf } = service;
  const session = createCell<Session | null>(null, { name: `${name}-app` });
  const installState = createCell<State | null>(null, { name: `${name}-install-state` });
  const commands = createStaleGuard();
  const looks = createStaleGuard();
  const polling = (what: string, intervalMs: number, leading: boolean) =>
    createPollingPolicy({ name: `${name}-${what}`, intervalMs, leading, clock });
  const browserPolling = polling('browser-wait', BROWSER_POLL_MS, true);
  const decisionPolling = polling('decision-wait', service.decisionPollMs, false);
  /** Who shows a Bot's app: a row, and perhaps a dialog over it. The last one counts. */
  let viewers: readonly Viewer[] = [];
  let shown: Viewer | null = null;
  let running: Run | null = null;
  let browserWait: Handle | null = null;
  let decisionWait: Handle | null = null;

  const report = (error: unknown) => captureError(error, { area: `orvo-bot-${name}` });

  function show(step: Step) {
    if (!shown) return;
    service.noteStep?.(step);
    session.set(service.sessionOf(shown.agentId, step, installState.get()));
    if (service.isDecidedElsewhere(step))
      decisionWait ??= decisionPolling.start(() => service.lookAgain('poll').catch(report));
    else stopFollowing();
  }

  function stopFollowing() {
    decisionWait?.dispose();
    decisionWait = null;
  }
  function stopWaiting() {
    browserWait?.dispose();
    browserWait = null;
  }

  async function readState(run: Run): Promise<State> {
    const state = await service.read(run.agentId);
    if (!run.isStale()) installState.set(state);
    return state;
  }

  /** The state after a change. Null: it can't be read, though what was done stands. */
  async function readBack(run: Run): Promise<State | null> {
    try {
      return await readState(run);
    } catch (error) {
      report(error);
      if (!run.isStale()) installState.set(null);
      return null;
    }
  }

  function begin(): Run | null {
    if (!shown || running) return null;
    stopWaiting();
    return { agentId: shown.agentId, isStale: commands.supersede() };
  }

  /** Does nothing while another operation runs. Rejects if the work fails, which the step says too. */
  async function operate({ busy, failed, prepare, work, isDone }: Operation<Step, State>): Promise<void> {
    const run = begin();
    if (!run) return;
    running = run;
    prepare?.();
    show(busy);
    let outcome: Outcome<Step>;
    try {
      outcome = await (isDone ? orByState(run, work(run), isDone) : work(run));
    } catch (error) {
      land(run, failed);
      throw error;
    }
    land(run, outcome);
  }

  const orByState = (run: Run, work: Promise<Outcome<Step>>, isDone: (state: State) => boolean) =>
    withLostWriteCheck<Outcome<Step>>(
      work,
      async () => {
        const state = await readState(run);
        return !run.isStale() && isDone(state) ? stepOf(state) : null;
      },
      (step) => step !== null,
    );

  function land(run: Run, outcome: Outcome<Step>) {
    if (running === run) running = null;
    if (!outcome || run.isStale()) return;
    if (isVisit(outcome)) awaitBrowser(run, outcome);
    else show(outcome);
  }

  function awaitBrowser(run: Run, { awaiting, look }: BrowserVisit<Step>) {
    show(awaiting);
    const beganAtMs = clock.monotonicNow();
    const isOver = () => clock.monotonicNow() - beganAtMs >= BROWSER_WAIT_MS;
    browserWait = browserPolling.start(async () => {
      const next = await look(isOver);
      if (!next || run.isStale()) return;
      stopWaiting();
      if (typeof next === 'function') next();
      else show(next);
    });
  }

  /** Works unseen. Whatever the user does meanwhile comes first, and so does a later look. */
  async function lookInBackground(work: (run: Run) => Promise<Step | null>): Promise<void> {
    if (!shown || running) return;
    const isOvertaken = looks.supersede();
    const hasMovedOn = commands.watch();
    const run = { agentId: shown.agentId, isStale: () => isOvertaken() || hasMovedOn() };
    const step = await work(run);
    if (step && !run.isStale()) show(step);
  }

  const load = () =>
    operate({
      busy: service.loading,
      failed: loadFailed,
      async work(run) {
        try {
          return stepOf(await readState(run));
        } catch (error) {
          if (isLasting(error) && !run.isStale()) installState.set(null);
          throw error;
        }
      },
    }).catch(report);

  /** Ends the visit to the browser. A running operation goes on, but changes no step. */
  function leave() {
    stopWaiting();
    commands.invalidate();
    running = null;
  }

  function forget() {
    leave();
    stopFollowing();
    shown = null;
    service.forget();
    installState.set(null);
    session.set(null);
  }

  function turnToViewed() {
    const viewer = viewers.at(-1) ?? null;
    const isSameBot = viewer?.agentId === shown?.agentId;
    if (!isSameBot) forget();
    shown = viewer;
    if (viewer && !isSameBot) service.start(viewer);
  }

  const refresh = () => service.lookAgain('focus').catch(report);

  return {
    session,
    /** As it was last read. */
    installState,
    /** Whoever shows the Bot now. */
    viewer: () => shown,
    report,
    show,
    readState,
    readBack,
    /** The step after a change. */
    async reload(run: Run, otherwise = loadFailed): Promise<Step> {
      const state = await readBack(run);
      return state ? stepOf(state) : otherwise;
    },
    operate,
    load,
    leave,
    /** Shows a step that needs no work first. */
    turnTo(step: Step) {
      if (begin()) show(step);
    },
    lookInBackground,
    /** `isOld`: whether a reading is older than what is shown. */
    readAgain: (isOld: (state: State) => boolean = () => false) =>
      lookInBackground(async (run) => {
        let state: State;
        try {
          state = await service.read(run.agentId);
        } catch (error) {
          report(error);
          return isLasting(error) ? loadFailed : null;
        }
        if (run.isStale() || isOld(state)) return null;
        installState.set(state);
        return stepOf(state);
      }),
    /** What any such flow offers to the pages. */
    members: {
      session,
      /** Shows a Bot's app until the returned function is called. */
      view(viewer: Viewer): () => void {
        const own = { ...viewer };
        viewers = [...viewers, own];
        turnToViewed();
        return () => {
          viewers = viewers.filter((one) => one !== own);
          turnToViewed();
        };
      },
      refresh,
      noteWindowFocus: () => void refresh(),
      noteReconnect: () => void refresh(),
      reset: forget,
      /** A view that stayed on the screen belongs to the new account now. */
      connect: turnToViewed,
      dispose: forget,
    },
  };
}

const isVisit = <Step extends object>(outcome: Step | BrowserVisit<Step>): outcome is BrowserVisit<Step> =>
  'awaiting' in outcome;

/** The other side has refused, and would do so again. */
const isLasting = (error: unknown): boolean => error instanceof ClientError && error.failure.retry === null;
