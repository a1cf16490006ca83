import type {
  PreviousSlackApp,
  SlackInstallResult,
  SlackInstallState,
  SlackWorkspace,
} from '../../../contracts/host/slackApp.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard, type IsStale } from '../../../foundation/tasks/staleGuard.ts';
import type { PollingPolicy } from '../../../foundation/timing/polling.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import type { SlackConnectIntent, SlackConnectStep, SlackRetry } from './step.ts';
import {
  arrivedWorkspace,
  slackStepOfInstallResult,
  slackStepOfInstallState,
  slackStepOfReinstallResult,
  slackStepOfUninstallResult,
} from './steps.ts';

type Step = SlackConnectStep;

/** What one command does, for the Bot that it was meant for. */
interface Run {
  targetId: string;
  isStale: IsStale;
}

export interface SlackAppSession {
  /** The Bot. */
  targetId: string;
  step: Step;
}

/** What has become of an app that was removed or left behind. */
export type SlackAppNotice =
  { kind: 'forgotten'; workspaceName: string | null } | { kind: 'moved'; previousApp: PreviousSlackApp };

/** `open`: the dialog has just shown this Bot. */
export type ApprovalCheckTrigger = 'open' | 'focus' | 'poll' | 'user';

export interface OpenSlackApp {
  targetId: string;
  /** The Bot answers in Slack through the connection of whoever made it, which this user can't renew. */
  usesCreatorConnection?: boolean;
  /** False for a Bot that can't have an app. */
  supported?: boolean;
  /** False for who may only look: asking whether an admin has agreed would install the app. */
  canInstall?: boolean;
  lastKnown?: SlackInstallState | undefined;
}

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
  clock: Pick<Clock, 'monotonicNow'>;
  /** Paces the look-out for what happens in the browser. */
  waitPolling: Pick<PollingPolicy, 'start'>;
  /** Paces the look-out for what an admin decides, or the backend does by itself. */
  decisionPolling: Pick<PollingPolicy, 'start'>;
}

const BROWSER_WAIT_MS = 10 * 60_000;
const MAX_FAILED_READS = 3;
const CHECK_SPACING_MS = { unasked: 10_000, asked: 60_000 };

/** Asked while another operation runs, a command does nothing. */
const BUSY: readonly Step['kind'][] = ['loading', 'installing', 'checking', 'updating', 'disconnecting'];

/**
 * Connects, moves and removes the Slack app of one Bot at a time. Whatever began before the user's last command
 * lands no step any more, though what it did stands, and the next reading shows it.
 */
export function createSlackAppFlow({ desktop, clock, waitPolling, decisionPolling }: SlackAppFlowDeps) {
  const session = createCell<SlackAppSession | null>(null, { name: 'slack-app' });
  const installState = createCell<SlackInstallState | null>(null, { name: 'slack-install-state' });
  const notices = createCell<SlackAppNotice | null>(null, { name: 'slack-app-notice' });
  const guard = createStaleGuard();
  let usesCreatorConnection = false;
  let canInstall = true;
  /** The workspaces from before the browser was opened. */
  let baseline: readonly SlackWorkspace[] | null = null;
  let poller: Handle | null = null;
  let decisions: Handle | null = null;
  let lastApprovalCheck: { targetId: string; atMs: number } | null = null;
  let approvalCheck: Run | null = null;
  /** The Bots for which the user was sent to Slack's form, until the next check, or until Slack has the request. */
  let formOpenedFor: string | null = null;
  let resubmittedFor: string | null = null;

  const stepNow = () => session.get()?.step;
  const show = (step: Step) => session.update((now) => now && { ...now, step });
  const knownWorkspaces = () => installState.get()?.workspaces ?? [];
  const report = (error: unknown) => captureError(error, { area: 'orvo-bot-slack' });

  const tell = (run: Run, notice: SlackAppNotice) => {
    if (!run.isStale()) notices.set(notice);
  };

  function stopWaiting() {
    poller?.dispose();
    poller = null;
  }

  async function readState(run: Run): Promise<SlackInstallState> {
    const fresh = await desktop.getOrvoBotSlackInstallState({ agentId: run.targetId });
    if (!run.isStale()) installState.set(fresh);
    return fresh;
  }

  /** What was done stands, also where it can't be read back. */
  const reload = async <Otherwise>(run: Run, otherwise: Otherwise): Promise<Step | Otherwise> => {
    try {
      return slackStepOfInstallState(await readState(run));
    } catch (error) {
      report(error);
      return otherwise;
    }
  };

  /** Shows the busy step, then what the operation gives. Null: it has shown its step itself. */
  async function perform(
    run: Run,
    retry: SlackRetry,
    busy: Step,
    operation: () => Promise<Step | null>,
  ): Promise<void> {
    show(busy);
    try {
      const step = await operation();
      if (step && !run.isStale()) show(step);
    } catch (error) {
      if (!run.isStale()) show({ kind: 'failed', retry });
      throw error;
    }
  }

  const begin = (targetId: string): Run => {
    stopWaiting();
    return { targetId, isStale: guard.supersede() };
  };

  const load = (run: Run) =>
    perform(run, { kind: 'load_state' }, { kind: 'loading' }, async () =>
      slackStepOfInstallState(await readState(run)),
    );

  const resubmission = ({ targetId }: Run) =>
    resubmittedFor === targetId ? { approvalRequestResubmitted: true } : {};
  function noteInstallResult(result: SlackInstallResult) {
    const isAsked = result.kind === 'pending_admin_approval' && result.approvalRequestFiled;
    if (isAsked || result.kind === 'installed') resubmittedFor = null;
  }

  async function installSlackApp(run: Run, slackTeamId: string | null): Promise<Step | null> {
    const result = await desktop.installOrvoBotSlackApp({
      agentId: run.targetId,
      slackTeamId,
      ...resubmission(run),
    });
    if (run.isStale()) return null;
    noteInstallResult(result);
    const step = slackStepOfInstallResult(result, { slackTeamId, workspaces: knownWorkspaces() });
    if (result.kind === 'installed') return reload(run, step);
    if (step.kind === 'reconnect_required' && !usesCreatorConnection) {
      await startSlackConnect(run, step.slackTeamId, step.intent);
      return null;
    }
    return step.kind === 'pending_admin_approval' ? redirect(run, step) : step;
  }

  /** Slack has its own form for asking an admin, and the user is taken there at once. */
  async function redirect(run: Run, step: Extract<Step, { kind: 'pending_admin_approval' }>): Promise<Step> {
    if (step.approvalRequestFiled || step.authorizeUrl === null) return step;
    show({ ...step, redirecting: true });
    try {
      await desktop.openExternal({ url: step.authorizeUrl });
    } catch (error) {
      report(error);
      return step;
    }
    if (!run.isStale()) formOpenedFor = resubmittedFor = run.targetId;
    return { ...step, redirecting: true };
  }

  const move = (run: Run, slackTeamId: string) => {
    const retry = { kind: 'move_app', slackTeamId } as const;
    return perform(run, retry, { kind: 'installing' }, async () => {
      const result = await desktop.installOrvoBotSlackApp({
        agentId: run.targetId,
        slackTeamId,
        replaceExistingApp: true,
      });
      const step = slackStepOfInstallResult(result, { slackTeamId, workspaces: knownWorkspaces(), retry });
      if (result.kind !== 'installed') return step;
      if (result.previousApp) tell(run, { kind: 'moved', previousApp: result.previousApp });
      return reload(run, step);
    });
  };

  const reinstall = (run: Run) =>
    perform(run, { kind: 'reinstall_app' }, { kind: 'updating' }, async () => {
      const result = await desktop.reinstallOrvoBotSlackApp({ agentId: run.targetId, automatic: false });
      return slackStepOfReinstallResult(result) ?? reload(run, LOAD_AGAIN);
    });

  const uninstall = (run: Run, { isForgetting }: { isForgetting: boolean }) => {
    const retry = { kind: 'uninstall_app', ...(isForgetting && { isForgetting: true as const }) } as const;
    return perform(run, retry, { kind: 'disconnecting' }, async () => {
      const result = await desktop.uninstallOrvoBotSlackApp({
        agentId: run.targetId,
        ...(isForgetting && { forgetIfUnreachable: true }),
      });
      if (result.kind === 'removed' && result.forgotten)
        tell(run, { kind: 'forgotten', ...result.forgotten });
      return slackStepOfUninstallResult(result, retry) ?? reload(run, LOAD_AGAIN);
    });
  };

  /** Sends the user to Slack, and waits for the workspace that they authorise there. */
  async function startSlackConnect(
    run: Run,
    reconnectTeamId: string | null,
    intent: SlackConnectIntent,
  ): Promise<void> {
    // What another manager has authorised since the last reading would pass for the user's answer.
    const before = (await readState(run)).workspaces;
    if (run.isStale()) return;
    const start = await desktop.startOrvoBotSlackConnect({ agentId: run.targetId });
    if (run.isStale()) return;
    if (start.kind === 'unsupported_harness') return show({ kind: 'unavailable' });
    if (start.kind === 'not_published') return show({ kind: 'unavailable', reason: start.kind });
    await desktop.openExternal({ url: start.url });
    if (run.isStale()) return;
    baseline = before;
    show({ kind: 'awaiting_workspace', consentUrl: start.url, reconnectTeamId, intent });
    await awaitSlackWorkspace(run, reconnectTeamId, intent);
  }

  async function awaitSlackWorkspace(
    run: Run,
    reconnectTeamId: string | null,
    intent: SlackConnectIntent,
  ): Promise<void> {
    const beganAtMs = clock.monotonicNow();
    let failedReads = 0;
    const isOver = () => clock.monotonicNow() - beganAtMs >= BROWSER_WAIT_MS;
    const settle = (step: Step) => {
      stopWaiting();
      baseline = null;
      show(step);
    };

    /** Gives whether the wait has ended. */
    const check = async (): Promise<boolean> => {
      if (run.isStale()) return true;
      let fresh: SlackInstallState;
      try {
        fresh = await readState(run);
        failedReads = 0;
      } catch (error) {
        if (run.isStale()) return true;
        report(error);
        if (++failedReads < MAX_FAILED_READS && !isOver()) return false;
        stopWaiting();
        show(LOAD_AGAIN);
        return true;
      }
      if (run.isStale()) return true;
      const arrived = arrivedWorkspace(baseline ?? [], fresh.workspaces);
      const { mivrenApprovalRequired: approval, connectFailure: failure } = fresh;
      if (arrived) {
        stopWaiting();
        baseline = null;
        runSlackConnectAction(run, { intent, fresh, reconnectTeamId, arrived }).catch(report);
      } else if (approval) settle({ kind: 'mivren_approval_required', ...approval, reconnectTeamId, intent });
      else if (failure) settle({ kind: 'connect_failed', failure: failure.kind, reconnectTeamId, intent });
      else if (!isOver()) return false;
      // Whoever was about to move or remove an app still has it.
      else if (intent.kind === 'install') settle({ kind: 'not_connected', timedOut: true });
      else {
        stopWaiting();
        load(run).catch(report);
      }
      return true;
    };
    if (await check()) return;
    poller = waitPolling.start(async () => {
      await check();
    });
  }

  /** The user has authorised a workspace: now what they came for can be done. */
  async function runSlackConnectAction(
    run: Run,
    {
      intent,
      fresh,
      reconnectTeamId,
      arrived,
    }: {
      intent: SlackConnectIntent;
      fresh: SlackInstallState;
      reconnectTeamId: string | null;
      arrived: SlackWorkspace;
    },
  ): Promise<unknown> {
    if (intent.kind === 'move') return move(run, arrived.slackTeamId);
    if (reconnectTeamId !== null && arrived.slackTeamId !== reconnectTeamId) {
      if (fresh.appUnreachable && fresh.slackTeamId === reconnectTeamId)
        return show({
          kind: 'workspace_mismatch',
          arrived,
          slackTeamId: reconnectTeamId,
          workspaceName: fresh.workspaceName,
        });
      if (intent.kind === 'install' && fresh.status === 'not_connected')
        return show({ kind: 'choose_workspace', workspaces: fresh.workspaces });
      return show(slackStepOfInstallState(fresh));
    }
    switch (intent.kind) {
      case 'recover': {
        const step = slackStepOfInstallState(fresh);
        show(step);
        // The connection is back, but the app itself isn't.
        return step.kind === 'connection_lost' && reinstall(run);
      }
      case 'reinstall':
        return reinstall(run);
      case 'uninstall':
        return uninstall(run, { isForgetting: false });
      case 'install': {
        const [only, ...others] = fresh.workspaces;
        const slackTeamId = reconnectTeamId ?? (others.length === 0 ? only?.slackTeamId : undefined);
        if (slackTeamId === undefined)
          return show({ kind: 'choose_workspace', workspaces: fresh.workspaces });
        return installInto(run, slackTeamId);
      }
    }
  }

  const installInto = (run: Run, slackTeamId: string | null) =>
    perform(run, { kind: 'install_app', slackTeamId }, { kind: 'installing', redirecting: true }, () =>
      installSlackApp(run, slackTeamId),
    );

  async function checkSlackApproval(trigger: ApprovalCheckTrigger): Promise<void> {
    const now = session.get();
    const step = now?.step;
    if (!now || !step || !canInstall || approvalCheck) return;
    const isReinstall = step.kind === 'pending_reinstall_approval' && !step.approvalRequestFiled;
    if (!isReinstall && step.kind !== 'pending_admin_approval') return;

    const { targetId } = now;
    const isSoon = trigger === 'open' || !step.approvalRequestFiled;
    const spacingMs = isSoon ? CHECK_SPACING_MS.unasked : CHECK_SPACING_MS.asked;
    const isRecent =
      lastApprovalCheck?.targetId === targetId && clock.monotonicNow() - lastApprovalCheck.atMs < spacingMs;
    if (isRecent && formOpenedFor !== targetId && trigger !== 'user') return;

    const run: Run = { targetId, isStale: guard.watch() };
    lastApprovalCheck = { targetId, atMs: clock.monotonicNow() };
    approvalCheck = run;
    if (formOpenedFor === targetId) formOpenedFor = null;
    const fallback = withoutRedirect(step);
    const wasRedirected = fallback !== step;
    if (wasRedirected) show({ kind: 'checking', afterRedirect: true });
    else if (trigger === 'user') show({ kind: 'checking' });
    try {
      const next = await (isReinstall ? checkReinstall(run) : checkInstall(run));
      if (!run.isStale()) show(next ?? fallback);
    } catch (error) {
      if (!run.isStale()) show(fallback);
      report(error);
    } finally {
      if (approvalCheck === run) approvalCheck = null;
    }
  }

  /** Null: nothing has changed that the user could act on. */
  async function checkReinstall(run: Run): Promise<Step | null> {
    const result = await desktop.reinstallOrvoBotSlackApp({ agentId: run.targetId, automatic: false });
    if (result.kind === 'ratelimited' || result.kind === 'slack_rejected') return null;
    return slackStepOfReinstallResult(result) ?? reload(run, LOAD_AGAIN);
  }

  async function checkInstall(run: Run): Promise<Step | null> {
    const result = await desktop.installOrvoBotSlackApp({
      agentId: run.targetId,
      slackTeamId: null,
      ...resubmission(run),
    });
    if (run.isStale()) return null;
    noteInstallResult(result);
    if (result.kind === 'ratelimited') return null;
    // That question comes from this check, which names none. The request may still be open.
    if (result.kind === 'workspace_required') return reload(run, null);
    if (result.kind === 'slack_rejected' && !result.appRemoved) return null;
    const step = slackStepOfInstallResult(result, { slackTeamId: null, workspaces: knownWorkspaces() });
    return result.kind === 'installed' ? reload(run, step) : step;
  }

  /** What goes on without this app shows only in the state. */
  async function lookAgain(): Promise<void> {
    const now = session.get();
    const step = now?.step;
    const isWaiting =
      (step?.kind === 'blocked' && step.isRetrying) ||
      (step?.kind === 'pending_reinstall_approval' && step.approvalRequestFiled);
    if (!now || !isWaiting) return checkSlackApproval('poll');
    const run: Run = { targetId: now.targetId, isStale: guard.watch() };
    const next = slackStepOfInstallState(await readState(run));
    if (!run.isStale()) show(next);
  }

  /** Runs what the user asks for, unless something else is under way. Failures are in the step. */
  const command = async <T>(work: (run: Run) => Promise<T>): Promise<T | undefined> => {
    const now = session.get();
    if (!now || BUSY.includes(now.step.kind)) return undefined;
    notices.set(null);
    return work(begin(now.targetId));
  };
  const quietly = (work: (run: Run) => Promise<unknown>): void => void command(work).catch(report);

  const connectFor = (reconnectTeamId: string | null, intent: SlackConnectIntent) =>
    quietly((run) =>
      perform(run, { kind: 'load_state' }, { kind: 'loading' }, async () => {
        await startSlackConnect(run, reconnectTeamId, intent);
        return null;
      }),
    );

  function runRetry(run: Run, retry: SlackRetry): Promise<unknown> {
    switch (retry.kind) {
      case 'install_app':
        return installInto(run, retry.slackTeamId);
      case 'move_app':
        return move(run, retry.slackTeamId);
      case 'reinstall_app':
        return reinstall(run);
      case 'uninstall_app':
        return uninstall(run, { isForgetting: retry.isForgetting === true });
      case 'load_state':
        return load(run);
    }
  }

  function close() {
    stopWaiting();
    decisions?.dispose();
    decisions = null;
    guard.invalidate();
    baseline = null;
    notices.set(null);
    session.set(null);
    installState.set(null);
  }

  return {
    session,
    /** As it was last read. */
    installState,
    notices,
    open({ targetId, supported = true, lastKnown, ...viewer }: OpenSlackApp) {
      const run = begin(targetId);
      usesCreatorConnection = viewer.usesCreatorConnection === true;
      canInstall = viewer.canInstall !== false;
      baseline = null;
      installState.set(lastKnown ?? null);
      notices.set(null);
      decisions?.dispose();
      decisions = null;
      if (!supported) return session.set({ targetId, step: { kind: 'unavailable' } });
      session.set({ targetId, step: lastKnown ? slackStepOfInstallState(lastKnown) : { kind: 'loading' } });
      decisions = decisionPolling.start(() => lookAgain().catch(report));
      const read = lastKnown
        ? readState(run).then((fresh) => run.isStale() || show(slackStepOfInstallState(fresh)))
        : load(run);
      read.then(() => (run.isStale() ? undefined : checkSlackApproval('open'))).catch(report);
    },
    close,
    checkApproval: checkSlackApproval,
    install: (slackTeamId: string) => quietly((run) => installInto(run, slackTeamId)),
    reinstall: () => quietly(reinstall),
    /** Begins with the user's consent in the browser. */
    connect: () => connectFor(null, { kind: 'install', slackTeamId: null }),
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
    cancelConnect: () => quietly(load),
    retry() {
      const step = stepNow();
      if (step?.kind === 'blocked' || step?.kind === 'failed') quietly((run) => runRetry(run, step.retry));
      else quietly(load);
    },
    /** Opens Slack's form for asking an admin. */
    async openRequestForm() {
      const step = stepNow();
      if (step?.kind !== 'pending_admin_approval' && step?.kind !== 'pending_reinstall_approval') return;
      if (step.authorizeUrl === null) return;
      const targetId = session.get()?.targetId ?? null;
      await desktop.openExternal({ url: step.authorizeUrl });
      formOpenedFor = resubmittedFor = targetId;
    },
    move: (slackTeamId: string) => quietly((run) => move(run, slackTeamId)),
    /** Fails where the app couldn't be removed. */
    disconnect: () => command((run) => uninstall(run, { isForgetting: false })),
    /** The same for an app that is out of the backend's reach: it is dropped here, and stays in Slack. */
    forget: () => command((run) => uninstall(run, { isForgetting: true })),
    /** Another account may manage the same Bot, and has asked nobody for anything yet. */
    reset() {
      close();
      approvalCheck = null;
      lastApprovalCheck = null;
      formOpenedFor = null;
      resubmittedFor = null;
    },
    dispose: close,
  };
}

export type SlackAppConnectFlow = ReturnType<typeof createSlackAppFlow>;

const LOAD_AGAIN: Step = { kind: 'failed', retry: { kind: 'load_state' } };

function withoutRedirect(step: Step): Step {
  if (step.kind !== 'pending_admin_approval' || !step.redirecting) return step;
  const { redirecting: _, ...pending } = step;
  return pending;
}
