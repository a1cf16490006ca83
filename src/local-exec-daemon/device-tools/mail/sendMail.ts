// An approval is spent on disk before anything is composed, so it sends at most one mail, however often it is used.
// Everything that can refuse does so before composing. After that, the answer says what is known, and is never a plain
// failure.
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { macMailSendApprovalTarget } from '../../../foundation/local-tools/approvals.ts';
import { type MacMailMessage, macMailMessage } from '../../../foundation/local-tools/macMailMessage.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { log } from '../../exec/log.ts';
import type { LocalToolCall } from '../../executor/executorRequest.ts';
import type { LocalToolOutcome } from '../../executor/executorResponse.ts';
import { succeededWith, failedWith, type ToolRun } from '../../executor/toolSet.ts';
import type { MailCompanionClient } from './mailCompanion.ts';

const APPROVAL_MISSING = "The user hasn't approved sending this mail on this Mac.";
const ALREADY_USED = "This mail's approval was already used, so it was not sent again.";
const SENDING_OFF = 'The user has turned sending mail off on this Mac.';
const MAX_REMEMBERED = 200;

const TRANSPORTS = ['accessibility', 'apple-events'];
const OUTCOME_BY_SENT_STATE = new Map<unknown, string>([
  ['sent', 'sent'],
  ['changed', 'sent_changed'],
  ['outbox', 'in_outbox'],
]);

export interface MailSettings {
  /** How the companion gets Mail to send. An unknown value means the usual way. */
  transport: string | undefined;
  sendEnabled(): boolean;
}

interface SendReport {
  outcome: string;
  altered: string[];
  reason?: string | undefined;
}

async function verifyMailSent(
  mail: MailCompanionClient,
  ...check: Parameters<MailCompanionClient['sentCheck']>
): Promise<SendReport> {
  try {
    const { state, altered } = await mail.sentCheck(...check);
    const outcome = OUTCOME_BY_SENT_STATE.get(state);
    if (!outcome) return { outcome: 'unconfirmed', altered: [], reason: 'not_in_sent' };
    return {
      outcome,
      altered: Array.isArray(altered) ? altered.filter((field) => typeof field === 'string') : [],
    };
  } catch (error) {
    return { outcome: 'unconfirmed', altered: [], reason: `sent_check_failed (${errorMessage(error)})` };
  }
}

/** With one address only, Mail's window has no sender to choose. */
async function isSoleSender(mail: MailCompanionClient, from: string, signal: AbortSignal): Promise<boolean> {
  const { accounts } = await mail.accounts(signal).catch(() => ({ accounts: [] }));
  const addresses = new Set(
    accounts.flatMap((account) => account.addresses).map((address) => address.toLowerCase()),
  );
  return addresses.size === 1 && addresses.has(from.toLowerCase());
}

export function createMailSender(mail: MailCompanionClient, settings: MailSettings) {
  const transport = TRANSPORTS.find((known) => known === settings.transport?.trim()) ?? 'accessibility';
  const outcomes = new Map<string, LocalToolOutcome>();

  async function sendMailAndVerify(
    message: MacMailMessage,
    sendId: string,
    { signal, refusal }: ToolRun,
  ): Promise<SendReport | { error: string }> {
    const whyNot = () => refusal() ?? (settings.sendEnabled() ? undefined : SENDING_OFF);
    const { from, ...content } = message;
    let error = whyNot();
    if (error) return { error };
    const soleSender = await isSoleSender(mail, from, signal);
    error = whyNot();
    if (error) return { error };

    const startedAt = new Date().toISOString();
    let cancelFailure: Promise<string | undefined> | undefined;
    const cancellation = onAbort(signal, () => {
      cancelFailure = mail.composeCancel(sendId).then(
        () => undefined,
        (cause: unknown) => `cancel_failed (${errorMessage(cause)})`,
      );
    });
    const composed = await mail.composeSend({ ...message, sendId, transport, soleSender });
    cancellation.dispose();
    if (composed.state === 'refused') return { error: composed.error };
    if (composed.state === 'opened')
      return { outcome: 'opened_in_mail', altered: [], reason: composed.reason };

    const since = composed.state === 'pressed' ? composed.pressedAt : startedAt;
    // A cancel that came too late for the send mustn't stop the check of it.
    const check = await verifyMailSent(
      mail,
      { ...content, sendId, since },
      signal.aborted ? new AbortController().signal : signal,
    );
    return {
      ...check,
      reason: composed.state === 'pressed' ? (check.reason ?? (await cancelFailure)) : composed.error,
    };
  }

  return async function runMailSendTool(
    { inputJson, approvalId }: LocalToolCall,
    run: ToolRun,
  ): Promise<LocalToolOutcome> {
    const input = macMailMessage.check(parseJsonOrUndefined(inputJson), []);
    if (!input.ok) return failedWith('The mail to send is not valid.');
    if (!approvalId) return failedWith(APPROVAL_MISSING);
    const target = macMailSendApprovalTarget(input.value);
    // Another account, or another mail under a spent approval, must not hear "sent".
    const key = JSON.stringify([run.origin.accountScope, approvalId, target]);

    const spend = await run
      .spendSendApproval(target)
      .catch((error: unknown) => ({ kind: 'failed', error }) as const);
    if (spend.kind === 'failed')
      return failedWith(
        `The approval couldn't be used, so the mail was not sent (${errorMessage(spend.error)})`,
      );
    if (spend.kind === 'already-spent') return outcomes.get(key) ?? failedWith(ALREADY_USED);
    if (spend.kind === 'blocked') return failedWith(`This Mac refused to send the mail (${spend.reason})`);
    if (spend.kind !== 'spent') return failedWith(APPROVAL_MISSING);

    const report = await sendMailAndVerify(input.value, approvalId, run);
    const outcome = 'error' in report ? failedWith(report.error) : succeededWith({ ...report, transport });
    outcomes.set(key, outcome);
    for (const oldest of [...outcomes.keys()].slice(0, -MAX_REMEMBERED)) outcomes.delete(oldest);
    log.info(`mac mail send ${approvalId}: ${'error' in report ? 'failed' : report.outcome}`);
    return outcome;
  };
}
