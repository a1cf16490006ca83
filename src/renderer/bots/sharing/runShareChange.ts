// Every surface changes a Bot's sharing through here, in this order: the interruption about its resources, the plan,
// the question about past meetings, the plan's confirmation, and only then the write.
import { useCallback } from 'react';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { AlertRequest, AlertStore } from '../../client/notices/alert.ts';
import { type ShowToast, useShowToast } from '../../client/notices/Toasts.tsx';
import type { BotSharing } from '../../client/sharing/botSharing.ts';
import { text as sharingText } from '../../client/sharing/messages.ts';
import { ShareRunFailure } from '../../client/sharing/shareErrors.ts';
import { shareFailureText } from '../../client/sharing/shareFailureText.ts';
import type {
  ShareChange,
  ShareConfirmKind,
  SharePlan,
  ShareSubject,
} from '../../client/sharing/vocabulary.ts';
import type { Reports } from '../../client/telemetry/reports.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { type ShareBroadeningConfirmation, useShareBroadening } from './broadening.ts';
import { text } from './change/messages.ts';
import { changedReportOf, failureKindOf } from './change/shareReports.ts';
import { shareConfirmDialogOf } from './confirmDialogs.ts';

export type ShareEnd =
  { kind: 'cancelled' | 'updated' | 'skipped' | 'unsettled' } | { kind: 'failed'; text: string };

export interface ShareRequest {
  change: ShareChange;
  subject: ShareSubject;
  /** Asked first: an alert, or a question that the surface raises itself. */
  interruption?: AlertRequest | (() => Promise<boolean>) | null | undefined;
  /** The surface shows the change as under way. */
  onPending?(): void;
  /** Follows each `onPending` once. The surface itself shows a failed add, in the row of that add. */
  onSettled?(end: ShareEnd): void;
}

export interface ShareRunDeps {
  botId: string;
  sharing: Pick<
    BotSharing,
    'details' | 'audience' | 'availability' | 'plan' | 'toAudienceChange' | 'resendUnsettled'
  >;
  broadening: ShareBroadeningConfirmation;
  alert: Pick<AlertStore, 'alert' | 'alertWhenFree'>;
  showToast: ShowToast;
  reports: Pick<Reports, 'reportBotShare'>;
  say: Texts['say'];
}

export function useRunShareChange(
  botId: string,
  sharing: BotSharing,
): (request: ShareRequest) => Promise<void> {
  const { alert, reports } = useClient();
  const { say } = useTexts();
  const broadening = useShareBroadening(botId);
  const showToast = useShowToast();
  return useCallback(
    (request) => runShareChange({ botId, sharing, broadening, alert, showToast, reports, say }, request),
    [botId, sharing, broadening, alert, showToast, reports, say],
  );
}

/** Resolves when the change has ended, however it did. */
export async function runShareChange(deps: ShareRunDeps, request: ShareRequest): Promise<void> {
  const { sharing, alert } = deps;
  const { change, interruption, onPending, onSettled } = request;
  if (
    interruption &&
    !(await (typeof interruption === 'function' ? interruption() : alert.alert(interruption)))
  )
    return;
  const plan = sharing.plan(change);
  if (!plan) return;

  const isAdd = change.kind === 'add';
  const isPendingAtOnce = isAdd && plan.confirm === null;
  if (isPendingAtOnce) onPending?.();
  const mayProceed = await new Promise<boolean>((resolve) =>
    deps.broadening.askIfNeeded(
      sharing.toAudienceChange(change),
      () => resolve(true),
      () => resolve(false),
    ),
  );
  if (!mayProceed) return isPendingAtOnce ? onSettled?.({ kind: 'cancelled' }) : undefined;

  const perform = async () => {
    if (!isPendingAtOnce) onPending?.();
    const end = await attempt(deps, change, plan.run);
    onSettled?.(end);
    if (end.kind === 'unsettled') offerResend(deps, change);
    return end.kind === 'failed' ? end.text : null;
  };
  const toast = (failure: string | null) =>
    failure !== null && deps.showToast({ kind: 'error', text: failure });
  // A plan that was overtaken would be refused at every further press, and the dialog hides the list that the user has
  // to check. So it closes.
  const performInDialog = async () => {
    const failure = await perform();
    if (failure !== deps.say(sharingText.accessChanged)) return failure;
    toast(failure);
    return null;
  };
  const dialog = plan.confirm && dialogOf(deps, plan.confirm, plan.endsManaging === true, request);
  if (isAdd) {
    if (!dialog || (await alert.alert({ kind: 'confirm', ...dialog }))) await perform();
  } else if (dialog) await alert.alert({ kind: 'confirm', ...dialog, perform: performInDialog });
  else toast(await perform());
}

async function attempt(deps: ShareRunDeps, change: ShareChange, run: SharePlan['run']): Promise<ShareEnd> {
  const { audience, availability } = deps.sharing;
  const about = { agentId: deps.botId, audience };
  try {
    const outcome = await run();
    if (outcome.kind === 'failed') throw new ShareRunFailure(outcome.reason);
    if (outcome.kind === 'skipped')
      console.info(`[tamb] bot-sharing: ${change.kind} skipped, ${outcome.reason}`);
    else if (!availability.isSharedThroughTeamCopy)
      deps.reports.reportBotShare({ ...about, ...changedReportOf(change) });
    return { kind: outcome.kind };
  } catch (error) {
    const failure = failureKindOf(error);
    deps.reports.reportBotShare({ ...about, action: 'write_failed', failure });
    if (failure === 'other') captureError(error, { area: 'bot-sharing', level: 'warning' });
    if (failure === 'unsettled') return { kind: 'unsettled' };
    return { kind: 'failed', text: shareFailureText(deps.say, error) };
  }
}

function offerResend(deps: ShareRunDeps, change: ShareChange): void {
  const { say } = deps;
  void deps.alert.alertWhenFree({
    kind: 'confirm',
    title: say(text.unsettledTitle),
    description: say(text.unsettledDescription),
    confirmLabel: say(text.sendAgain),
    pendingLabel: say(text.saving),
    cancelLabel: say(text.notNow),
    // The user may have left the first question long ago, and doesn't expect this one.
    isUnasked: true,
    async perform() {
      const end = await attempt(deps, change, deps.sharing.resendUnsettled);
      if (end.kind === 'unsettled') return say(text.stillUnsettled);
      return end.kind === 'failed' ? end.text : null;
    },
  });
}

function dialogOf(
  { sharing, say }: ShareRunDeps,
  kind: ShareConfirmKind,
  endsManaging: boolean,
  { change, subject }: ShareRequest,
) {
  const details = shownValue(sharing.details);
  const teamName = details?.everyone.label ?? say(sharingText.yourTeam);
  if (change.kind !== 'set-general-access' || (kind !== 'remove-access' && kind !== 'remove-manager'))
    return shareConfirmDialogOf(say, kind, { subject, teamName, endsManaging });
  // The dialog names the access that the new one replaces, not the one that the user picked.
  const { access } = change;
  const dropsOrganization = access.kind === 'organization' || access.clearsOrganization === true;
  const row = details?.members.find((member) => member.kind === 'organization');
  const isAboutOrganization =
    row && dropsOrganization && (kind === 'remove-access' || row.role === 'manager');
  const name = isAboutOrganization ? (row.organization.name ?? say(text.theOrganization)) : teamName;
  return shareConfirmDialogOf(say, kind, { subject: { name, isGroup: true }, teamName, endsManaging });
}
