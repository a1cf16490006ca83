import type { UpdateRestart } from '../../../../contracts/host/updateStatus.ts';
import type { Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import type { ApplyTrigger } from '../records/applyMarker.ts';
import { type Drain, drainLocalExecWork } from './drainLocalExecWork.ts';
import { confirmByFeed } from './feedConfirmation.ts';
import type { UpdateChecks } from '../updateChecks.ts';
import type { BuildInstaller, UpdateContext } from '../updateContext.ts';
import type { HostUpdateState } from '../updateState.ts';

/** Somebody waits for the restart: a Bot's command may end in this time, and a longer one is cut off. */
const TAMB_LOCAL_EXEC_INFLIGHT_GRACE_MS = 10_000;
/** For how long the feed may keep the user waiting. */
const FEED_CONFIRM_BUDGET_MS = 5000;

const notReady: UpdateRestart = { status: 'not-ready' };
const isUserBusy: UpdateRestart = { status: 'not-ready', isUserBusy: true };

export interface UpdateApply {
  quitAndInstall(version: string, trigger?: ApplyTrigger): Promise<UpdateRestart>;
  noteState(state: HostUpdateState): void;
  dispose(): void;
}

interface Confirmation {
  version: string;
  answer: Promise<UpdateRestart>;
  /** Only the first call counts. */
  settle(decide: () => UpdateRestart | Promise<UpdateRestart>): void;
}

/** Restarts into the staged build, as soon as nothing speaks against it. */
export function createUpdateApply(
  context: UpdateContext,
  deps: {
    installer: BuildInstaller | null;
    checks: Pick<UpdateChecks, 'check' | 'abort' | 'latestAnswer'>;
    /** Whether the app is of no use before it is updated. */
    isUpdateRequired(): boolean;
  },
): UpdateApply {
  const { installer, checks } = deps;
  const { clock, reports, applicationsFolder, readLocalExecInflightCount } = context.options;
  let relaunch: { version: string; drain: Drain; answer: Promise<UpdateRestart> } | null = null;
  let confirmation: Confirmation | null = null;

  const userWork = () => (deps.isUpdateRequired() ? 'none' : context.options.readUserWork());

  const relaunchRefusal = (version: string, trigger: ApplyTrigger): UpdateRestart | null => {
    const state = context.state();
    if (context.isDisposed || state.type !== 'ready' || !installer) return notReady;
    if (state.staged.version !== version) return { status: 'superseded' };
    return installer.refusalOf(trigger);
  };

  const applyStaged = async (version: string, trigger: ApplyTrigger): Promise<UpdateRestart> => {
    const refusal = relaunchRefusal(version, trigger);
    if (refusal || !installer) return refusal ?? notReady;
    // A call may have begun while everything else was waited for.
    return userWork() === 'none' ? installer.restart(version, trigger) : isUserBusy;
  };

  const confirmThenInstall = (version: string): Promise<UpdateRestart> => {
    if (confirmation?.version === version) return confirmation.answer;
    const { promise: answer, resolve } = Promise.withResolvers<UpdateRestart>();
    let budget: Handle | undefined;
    const own: Confirmation = {
      version,
      answer,
      settle(decide) {
        if (confirmation !== own) return;
        confirmation = null;
        budget?.dispose();
        resolve(decide());
      },
    };
    confirmation = own;
    budget = createDelayPolicy({
      name: 'tamb-update-feed-confirmation',
      delayMs: FEED_CONFIRM_BUDGET_MS,
      clock,
    }).arm(() => own.settle(() => applyStaged(version, 'explicit')));
    checks.abort();
    void checks
      .check('explicit')
      .then(() =>
        own.settle(() =>
          readConfirmation(version).kind === 'stale' ? notReady : relaunchNow(version, 'explicit'),
        ),
      );
    return answer;
  };

  const readConfirmation = (version: string) => confirmByFeed(checks.latestAnswer, version, clock.now());

  const relaunchNow = async (version: string, trigger: ApplyTrigger): Promise<UpdateRestart> => {
    const refusal = relaunchRefusal(version, trigger);
    if (refusal) return refusal;
    const confirmed = readConfirmation(version);
    const isAsked = trigger === 'explicit';
    if (confirmed.kind === 'confirmed') return applyStaged(version, trigger);
    if (confirmed.kind === 'withdrawn') return notReady;
    if (isAsked)
      return confirmed.kind === 'stale' ? confirmThenInstall(version) : applyStaged(version, trigger);
    if (confirmed.kind === 'no-answer')
      reports.reportOutcome({
        outcome: 'deferred_no_answer',
        phase: context.state().type,
        targetVersion: version,
        errorClass: confirmed.errorClass,
      });
    return notReady;
  };

  const moveIntoApplications = (version: string, canMove: boolean): UpdateRestart => {
    if (!canMove || !applicationsFolder) return notReady;
    if (applicationsFolder.moveIn()) return { status: 'requested' };
    context.note({ type: 'move-required', version, canMove: false });
    return notReady;
  };

  const begin = (version: string, trigger: ApplyTrigger) => {
    const isAsked = trigger === 'explicit';
    const drain = drainLocalExecWork({
      // What the user sends counts like a Bot's command: both are over soon.
      readInflightCount: async () =>
        (userWork() === 'sending' ? 1 : 0) + (await readLocalExecInflightCount()),
      budgetMs: isAsked ? TAMB_LOCAL_EXEC_INFLIGHT_GRACE_MS : 0,
      isWanted() {
        const state = context.state();
        return !context.isDisposed && state.type === 'ready' && state.staged.version === version;
      },
      clock,
    });
    const finish = async (): Promise<UpdateRestart> => {
      const end = await drain.ended;
      if (relaunch === own) relaunch = null;
      if (end === 'abandoned') return relaunchRefusal(version, trigger) ?? notReady;
      return end === 'idle' || isAsked ? relaunchNow(version, trigger) : notReady;
    };
    const own = { version, drain, answer: finish() };
    return own;
  };

  return {
    async quitAndInstall(version, trigger = 'explicit') {
      const state = context.state();
      if (state.type === 'move-required')
        return state.version === version
          ? moveIntoApplications(version, state.canMove)
          : { status: 'superseded' };
      const refusal = relaunchRefusal(version, trigger);
      if (refusal) return refusal;
      if (userWork() === 'talking') return isUserBusy;
      if (relaunch?.version === version) return trigger === 'explicit' ? relaunch.answer : notReady;
      relaunch?.drain.dispose();
      relaunch = begin(version, trigger);
      return relaunch.answer;
    },
    noteState(next) {
      // A check that finds the build withdrawn goes on, and tells what there is instead.
      if (!confirmation || next.type === 'checking') return;
      const version =
        next.type === 'ready' ? next.staged.version : 'version' in next ? next.version : undefined;
      if (next.type === 'ready' && version === confirmation.version) return;
      const isOther = version !== undefined && version !== confirmation.version;
      confirmation.settle(() => (isOther ? { status: 'superseded' } : notReady));
    },
    dispose() {
      relaunch?.drain.dispose();
      confirmation?.settle(() => notReady);
    },
  };
}
