import type {
  PreviousSlackApp,
  SlackInstallState,
  SlackWorkspace,
} from '../../../contracts/host/slackApp.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import {
  type BrowserVisit,
  createWorkspaceAppFlow,
  type LookTrigger,
  type Outcome,
  type Run,
} from '../workspace-app/workspaceAppFlow.ts';
import { createApprovalCheck } from './approvalCheck.ts';
import type { SlackAppSession, SlackAppViewer } from './session.ts';
import type { SlackConnectIntent, SlackConnectStep, SlackRetry } from './step.ts';
import {
  arrivedWorkspace,
  slackStepOfInstallResult,
  slackStepOfInstallState,
  slackStepOfReinstallResult,
  slackStepOfUninstallResult,
} from './steps.ts';

type Step = SlackConnectStep;

/** What has become of an app that was removed or left behind. */
export type SlackAppNotice =
  { kind: 'forgotten'; workspaceName: string | null } | { kind: 'moved'; previousApp: PreviousSlackApp };

interface SlackAppFlowDeps {
  desktop: Pick<
    DesktopClient,
    | 'getOrvoBotSlackInstallState'
    | 'startOrvoBotSlackConnect'
    | 'installOrvoBotSlackApp'
    | 'reinstallOrvoBotSlackApp'
    | 'uninstallOrvoBotSlackApp'
    | 'openExternal'
  >;
  clock: Clock;
}

const MAX_FAILED_READS = 3;
const LOAD_AGAIN: Step = { kind: 'failed', retry: { kind: 'load_state' } };

/** Connects, moves and removes the Slack apps of Bots. */
export function createSlackAppFlow({ desktop, clock }: SlackAppFlowDeps) {
  const notices = createCell<SlackAppNotice | null>(null, { name: 'slack-app-notice' });
  const flow = createWorkspaceAppFlow<SlackAppSession, SlackInstallState, SlackAppViewer>(clock, {
    name: 'slack',
    loading: { kind: 'loading' },
    loadFailed: LOAD_AGAIN,
    read: (agentId) => desktop.getOrvoBotSlackInstallState({ agentId }),
    stepOf: slackStepOfInstallState,
    sessionOf: (agentId, step) => ({ agentId, step }),
    start,
    forget: () => notices.set(null),
    isDecidedElsewhere: (step) =>
      step.kind === 'pending_admin_approval' ||
      step.kind === 'pending_reinstall_approval' ||
      showsOnlyInState(step),
    decisionPollMs: 10_000,
    lookAgain,
  });
  const { session, installState, readState, reload } = flow;
  const approval = createApprovalCheck({ flow, desktop, clock });

  const stepNow = () => session.get()?.step;
  const knownWorkspaces = () => installState.get()?.workspaces ?? [];

  function start({ supported = true, lastKnown }: SlackAppViewer) {
    if (!supported) return flow.show({ kind: 'unavailable' });
    if (lastKnown) {
      installState.set(lastKnown);
      flow.show(slackStepOfInstallState(lastKnown));
    }
    const read = lastKnown ? flow.readAgain() : flow.load();
    read.then(() => approval.check('open')).catch(flow.report);
  }

  /** Rejects if the work fails, which the step says too. */
  const change = (retry: SlackRetry, busy: Step, work: (run: Run) => Promise<Outcome<Step>>) =>
    flow.operate({
      busy,
      failed: { kind: 'failed', retry },
      prepare: () => notices.set(null),
      work,
      isDone: (state) => isDoneIn(state, retry),
    });
  const quietly = (work: Promise<unknown>): void => void work.catch(flow.report);

  const tell = (run: Run, notice: SlackAppNotice) => {
    if (!run.isStale()) notices.set(notice);
  };

  const install = (slackTeamId: string | null) =>
    change({ kind: 'install_app', slackTeamId }, { kind: 'installing', redirecting: true }, (run) =>
      installSlackApp(run, slackTeamId),
    );

  async function installSlackApp(run: Run, slackTeamId: string | null): Promise<Outcome<Step>> {
    const { agentId } = run;
    const result = await desktop.installOrvoBotSlackApp({
      agentId,
      slackTeamId,
      ...approval.resubmission(run),
    });
    if (run.isStale()) return null;
    approval.noteInstallResult(result);
    const step = slackStepOfInstallResult(result, { slackTeamId, workspaces: knownWorkspaces() });
    if (result.kind === 'installed') return reload(run, step);
    if (step.kind === 'reconnect_required' && !flow.viewer()?.usesCreatorConnection)
      return startSlackConnect(run, step.slackTeamId, step.intent);
    return step.kind === 'pending_admin_approval' ? redirect(run, step) : step;
  }

  /** Slack has its own form for asking an admin, and the user is taken there at once. */
  async function redirect(run: Run, step: Extract<Step, { kind: 'pending_admin_approval' }>): Promise<Step> {
    if (step.approvalRequestFiled || step.authorizeUrl === null) return step;
    flow.show({ ...step, redirecting: true });
    try {
      await desktop.openExternal({ url: step.authorizeUrl });
    } catch (error) {
      flow.report(error);
      return step;
    }
    if (!run.isStale()) approval.noteFormOpened(run.agentId);
    return { ...step, redirecting: true };
  }

  const move = (slackTeamId: string) => {
    const retry = { kind: 'move_app', slackTeamId } as const;
    return change(retry, { kind: 'installing' }, async (run) => {
      const result = await desktop.installOrvoBotSlackApp({
        agentId: run.agentId,
        slackTeamId,
        replaceExistingApp: true,
      });
      const step = slackStepOfInstallResult(result, { slackTeamId, workspaces: knownWorkspaces(), retry });
      if (result.kind !== 'installed') return step;
      if (result.previousApp) tell(run, { kind: 'moved', previousApp: result.previousApp });
      return reload(run, step);
    });
  };

  const reinstall = () =>
    change({ kind: 'reinstall_app' }, { kind: 'updating' }, async (run) => {
      const result = await desktop.reinstallOrvoBotSlackApp({ agentId: run.agentId, automatic: false });
      return slackStepOfReinstallResult(result) ?? reload(run);
    });

  const uninstall = ({ isForgetting }: { isForgetting: boolean }) => {
    const retry = { kind: 'uninstall_app', ...(isForgetting && { isForgetting: true as const }) } as const;
    return change(retry, { kind: 'disconnecting' }, async (run) => {
      const result = await desktop.uninstallOrvoBotSlackApp({
        agentId: run.agentId,
        ...(isForgetting && { forgetIfUnreachable: true }),
      });
      if (result.kind === 'removed' && result.forgotten)
        tell(run, { kind: 'forgotten', ...result.forgotten });
      return slackStepOfUninstallResult(result, retry) ?? reload(run);
    });
  };

  const connectFor = (reconnectTeamId: string | null, intent: SlackConnectIntent) =>
    quietly(
      change({ kind: 'load_state' }, { kind: 'loading' }, (run) =>
        startSlackConnect(run, reconnectTeamId, intent),
      ),
    );

  /** Sends the user to Slack, where they authorise a workspace. */
  async function startSlackConnect(
    run: Run,
    reconnectTeamId: string | null,
    intent: SlackConnectIntent,
  ): Promise<Outcome<Step>> {
    // What another manager has authorised since the last reading would pass for the user's answer.
    const baseline = (await readState(run)).workspaces;
    if (run.isStale()) return null;
    const started = await desktop.startOrvoBotSlackConnect({ agentId: run.agentId });
    if (run.isStale()) return null;
    if (started.kind === 'unsupported_harness') return { kind: 'unavailable' };
    if (started.kind === 'not_published') return { kind: 'unavailable', reason: started.kind };
    await desktop.openExternal({ url: started.url });
    return {
      awaiting: { kind: 'awaiting_workspace', consentUrl: started.url, reconnectTeamId, intent },
      look: lookForWorkspace(run, { baseline, reconnectTeamId, intent }),
    };
  }

  function lookForWorkspace(
    run: Run,
    { baseline, ...aim }: Aim & { baseline: readonly SlackWorkspace[] },
  ): BrowserVisit<Step>['look'] {
    let failedReads = 0;
    return async (isOver) => {
      let fresh: SlackInstallState;
      try {
        fresh = await readState(run);
        failedReads = 0;
      } catch (error) {
        flow.report(error);
        return ++failedReads < MAX_FAILED_READS && !isOver() ? null : LOAD_AGAIN;
      }
      const arrived = arrivedWorkspace(baseline, fresh.workspaces);
      if (arrived) return () => quietly(runSlackConnectAction(aim, fresh, arrived));
      const { mivrenApprovalRequired: approval, connectFailure: failure } = fresh;
      if (approval) return { kind: 'mivren_approval_required', ...approval, ...aim };
      if (failure) return { kind: 'connect_failed', failure: failure.kind, ...aim };
      if (!isOver()) return null;
      // A user who was about to move or remove an app still has it.
      return aim.intent.kind === 'install' ? { kind: 'not_connected', timedOut: true } : flow.load;
    };
  }

  /** The user has authorised a workspace: now what they came for can be done. */
  async function runSlackConnectAction(
    { intent, reconnectTeamId }: Aim,
    fresh: SlackInstallState,
    arrived: SlackWorkspace,
  ): Promise<unknown> {
    if (reconnectTeamId !== null && arrived.slackTeamId !== reconnectTeamId) {
      if (fresh.appUnreachable && fresh.slackTeamId === reconnectTeamId)
        return flow.show({
          kind: 'workspace_mismatch',
          arrived,
          slackTeamId: reconnectTeamId,
          workspaceName: fresh.workspaceName,
        });
      if (intent.kind === 'install' && fresh.status === 'not_connected')
        return flow.show({ kind: 'choose_workspace', workspaces: fresh.workspaces });
      return flow.show(slackStepOfInstallState(fresh));
    }
    switch (intent.kind) {
      case 'move':
        return move(arrived.slackTeamId);
      case 'recover': {
        const step = slackStepOfInstallState(fresh);
        flow.show(step);
        // The connection is back, but the app itself isn't.
        return step.kind === 'connection_lost' && reinstall();
      }
      case 'reinstall':
        return reinstall();
      case 'uninstall':
        return uninstall({ isForgetting: false });
      case 'install': {
        const [only, ...others] = fresh.workspaces;
        const slackTeamId = reconnectTeamId ?? (others.length === 0 ? only?.slackTeamId : undefined);
        if (slackTeamId === undefined)
          return flow.show({ kind: 'choose_workspace', workspaces: fresh.workspaces });
        return install(slackTeamId);
      }
    }
  }

  async function lookAgain(trigger: LookTrigger): Promise<void> {
    const step = stepNow();
    if (!step) return;
    const isUnread = step.kind === 'failed' && step.retry.kind === 'load_state';
    const isReadAgain = isUnread || isAtRest(step) || showsOnlyInState(step);
    await (isReadAgain ? flow.readAgain() : approval.check(trigger));
  }

  function runRetry(retry: SlackRetry): Promise<unknown> {
    switch (retry.kind) {
      case 'install_app':
        return install(retry.slackTeamId);
      case 'move_app':
        return move(retry.slackTeamId);
      case 'reinstall_app':
        return reinstall();
      case 'uninstall_app':
        return uninstall({ isForgetting: retry.isForgetting === true });
      case 'load_state':
        return flow.load();
    }
  }

  return {
    ...flow.members,
    installState,
    notices,
    checkApproval: approval.check,
    /** The roster says that the app has changed, whoever changed it. */
    noteChange() {
      const step = stepNow();
      if (step && (isAtRest(step) || (step.kind === 'pending_admin_approval' && !step.redirecting)))
        void flow.readAgain();
    },
    install: (slackTeamId: string) => quietly(install(slackTeamId)),
    reinstall: () => quietly(reinstall()),
    /** Begins with the user's consent in the browser. */
    connectWorkspace: () => connectFor(null, { kind: 'install', slackTeamId: null }),
    connectWorkspaceForMove: () => connectFor(null, { kind: 'move' }),
    /** Has the user authorise Slack again, for what the step was about. */
    reconnect() {
      const step = stepNow();
      if (step?.kind === 'reconnect_required') connectFor(step.slackTeamId, step.intent);
      else if (step?.kind === 'connection_lost')
        connectFor(installState.get()?.slackTeamId ?? null, { kind: 'recover' });
      else if (step?.kind === 'workspace_mismatch') connectFor(step.slackTeamId, { kind: 'recover' });
      else if (
        step?.kind === 'connect_failed' ||
        step?.kind === 'mivren_approval_required' ||
        step?.kind === 'awaiting_workspace'
      )
        connectFor(step.reconnectTeamId, step.intent);
    },
    /** Ends the wait for the browser. */
    cancelConnect: flow.load,
    retry() {
      const step = stepNow();
      const retry = step?.kind === 'blocked' || step?.kind === 'failed' ? step.retry : null;
      quietly(retry ? runRetry(retry) : flow.load());
    },
    /** Opens Slack's form for asking an admin. */
    async openRequestForm() {
      const step = stepNow();
      if (step?.kind !== 'pending_admin_approval' && step?.kind !== 'pending_reinstall_approval') return;
      if (step.authorizeUrl === null) return;
      const agentId = session.get()?.agentId ?? null;
      await desktop.openExternal({ url: step.authorizeUrl });
      approval.noteFormOpened(agentId);
    },
    move: (slackTeamId: string) => quietly(move(slackTeamId)),
    /** Fails where the app couldn't be removed. */
    disconnect: () => uninstall({ isForgetting: false }),
    /** The same for an app that is out of the backend's reach: it is dropped here, and stays in Slack. */
    forget: () => uninstall({ isForgetting: true }),
    reset() {
      flow.members.reset();
      approval.reset();
    },
  };
}

export type SlackAppConnectFlow = ReturnType<typeof createSlackAppFlow>;

/** What the user has been sent to Slack for. */
interface Aim {
  reconnectTeamId: string | null;
  intent: SlackConnectIntent;
}

function isDoneIn(state: SlackInstallState, retry: SlackRetry): boolean {
  const { status, removedInSlack, appUnreachable } = state;
  const hasApp = status === 'app_created' || (status === 'connected' && !removedInSlack && !appUnreachable);
  switch (retry.kind) {
    case 'install_app':
    case 'move_app':
      return hasApp && (retry.slackTeamId === null || state.slackTeamId === retry.slackTeamId);
    case 'reinstall_app':
      return hasApp && !state.needsManifestUpdate;
    case 'uninstall_app':
      return status === 'not_connected';
    case 'load_state':
      return false;
  }
}

const RESTING: readonly Step['kind'][] = [
  'not_connected',
  'ready',
  'choose_workspace',
  'connected',
  'removed_in_slack',
  'connection_lost',
];

/** Whether the step says only how things stood. Somebody else, or Slack, may have changed that since. */
const isAtRest = (step: Step): boolean =>
  RESTING.includes(step.kind) && !(step.kind === 'not_connected' && step.timedOut);

/** Whether the step goes on outside this app, so that only the install state shows it. */
const showsOnlyInState = (step: Step): boolean =>
  (step.kind === 'blocked' && step.isRetrying === true) ||
  (step.kind === 'pending_reinstall_approval' && step.approvalRequestFiled);
