import type { SlackInstallResult, SlackInstallState } from '../../../contracts/host/slackApp.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import type { createWorkspaceAppFlow, LookTrigger, Run } from '../workspace-app/workspaceAppFlow.ts';
import type { SlackAppSession, SlackAppViewer } from './session.ts';
import type { SlackConnectStep } from './step.ts';
import { slackStepOfInstallResult, slackStepOfInstallState, slackStepOfReinstallResult } from './steps.ts';

type Step = SlackConnectStep;

/** `open`: the dialog has just shown this Bot. */
export type ApprovalCheckTrigger = LookTrigger | 'open' | 'user';

interface ApprovalCheckDeps {
  flow: ReturnType<typeof createWorkspaceAppFlow<SlackAppSession, SlackInstallState, SlackAppViewer>>;
  desktop: Pick<DesktopClient, 'installOrvoBotSlackApp' | 'reinstallOrvoBotSlackApp'>;
  clock: Pick<Clock, 'monotonicNow'>;
}

const SPACING_MS = { unasked: 10_000, asked: 60_000 };

/** Finds out whether a Slack admin has agreed. Slack tells only who tries the install again, so that's not done often. */
export function createApprovalCheck({ flow, desktop, clock }: ApprovalCheckDeps) {
  let last: { agentId: string; atMs: number } | null = null;
  let running: Run | null = null;
  /**
   * The Bot for which the user was sent to Slack's form. The first variable keeps it until the next check, the second
   * until Slack has the request.
   */
  let formOpenedFor: string | null = null;
  let resubmittedFor: string | null = null;

  const resubmission = ({ agentId }: Run) =>
    resubmittedFor === agentId ? { approvalRequestResubmitted: true } : {};
  function noteInstallResult(result: SlackInstallResult) {
    const isAsked = result.kind === 'pending_admin_approval' && result.approvalRequestFiled;
    if (isAsked || result.kind === 'installed') resubmittedFor = null;
  }

  async function checkSlackApproval(trigger: ApprovalCheckTrigger): Promise<void> {
    const now = flow.session.get();
    if (!now || flow.viewer()?.canInstall === false || (running && !running.isStale())) return;
    const { agentId, step } = now;
    const isReinstall = step.kind === 'pending_reinstall_approval' && !step.approvalRequestFiled;
    if (!isReinstall && step.kind !== 'pending_admin_approval') return;

    const isSoon = trigger === 'open' || !step.approvalRequestFiled;
    const spacingMs = isSoon ? SPACING_MS.unasked : SPACING_MS.asked;
    const isRecent = last?.agentId === agentId && clock.monotonicNow() - last.atMs < spacingMs;
    if (isRecent && formOpenedFor !== agentId && trigger !== 'user') return;

    const pending = withoutRedirect(step);
    const work = async (run: Run): Promise<Step> => {
      last = { agentId, atMs: clock.monotonicNow() };
      running = run;
      if (formOpenedFor === agentId) formOpenedFor = null;
      try {
        return (await (isReinstall ? checkReinstall(run) : checkInstall(run, step.slackTeamId))) ?? pending;
      } finally {
        if (running === run) running = null;
      }
    };
    const wasRedirected = pending !== step;
    const busy: Step = { kind: 'checking', ...(wasRedirected && { afterRedirect: true }) };
    const isSeen = wasRedirected || trigger === 'user';
    const check = isSeen ? flow.operate({ busy, failed: pending, work }) : flow.lookInBackground(work);
    await check.catch(flow.report);
  }

  /** Null: nothing has changed that the user could act on. */
  async function checkReinstall(run: Run): Promise<Step | null> {
    const result = await desktop.reinstallOrvoBotSlackApp({ agentId: run.agentId, automatic: false });
    if (result.kind === 'ratelimited' || result.kind === 'slack_rejected') return null;
    return slackStepOfReinstallResult(result) ?? flow.reload(run);
  }

  /** Names no workspace: the backend knows where it has asked. Whoever tries again after a refusal asks there. */
  async function checkInstall(run: Run, slackTeamId: string): Promise<Step | null> {
    const result = await desktop.installOrvoBotSlackApp({
      agentId: run.agentId,
      slackTeamId: null,
      ...resubmission(run),
    });
    if (run.isStale()) return null;
    noteInstallResult(result);
    if (result.kind === 'ratelimited') return null;
    // The backend asks for a workspace only because this check names none. The request may still be open.
    if (result.kind === 'workspace_required') return slackStepOfInstallState(await flow.readState(run));
    if (result.kind === 'slack_rejected' && !result.appRemoved) return null;
    const workspaces = flow.installState.get()?.workspaces ?? [];
    const step = slackStepOfInstallResult(result, { slackTeamId, workspaces });
    return result.kind === 'installed' ? flow.reload(run, step) : step;
  }

  return {
    check: checkSlackApproval,
    /** Goes with an install, to say that the user has asked the admin again. */
    resubmission,
    noteInstallResult,
    noteFormOpened(agentId: string | null) {
      formOpenedFor = resubmittedFor = agentId;
    },
    /** Another account may manage the same Bot, and has asked nobody for anything yet. */
    reset() {
      last = null;
      formOpenedFor = null;
      resubmittedFor = null;
    },
  };
}

function withoutRedirect(step: Step): Step {
  if (step.kind !== 'pending_admin_approval' || !step.redirecting) return step;
  const { redirecting: _, ...pending } = step;
  return pending;
}
