import type { SpendRequest } from '../../../../card-formats/orders/spendRequest.ts';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { VirtualCardAnswer } from '../../../../contracts/coordinator/virtualCards.ts';
import { useAnswerable } from '../../../chat/answers/answerable.ts';
import { type AnswerOutcome, type AnswerPlan, outcomeOfFailure } from '../../../chat/answers/answerEntry.ts';
import { type Answer, useAnswer } from '../../../chat/answers/useAnswer.ts';
import { useLocalAnswer } from '../../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import type { VirtualCardAnswerGiven, VirtualCardSubmit } from '../../../client/answers/answerKinds.ts';
import { useClient } from '../../../client/useClient.tsx';
import { ceremonyProblemOf } from '../../../client/vault/passkeys.ts';
import { captureError, reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

export type SpendWish =
  { kind: 'approve'; paymentMethodId?: string | undefined } | { kind: 'deny' | 'pay-another-way' };

type Outcome = AnswerOutcome<VirtualCardAnswerGiven>;
/** What is sent, or the outcome if it ended before that. */
type Decision = { wish: SpendWish; challengeId?: string } | { ended: Outcome };

const AREA = 'virtual-card-approval';

export interface SpendAnswer extends Answer<SpendWish, VirtualCardAnswerGiven> {
  submit: VirtualCardSubmit | undefined;
  /** Another purchase is being confirmed. */
  isOtherBusy: boolean;
  /** Stops waiting for the passkey's page. The request stays open. */
  cancelConfirmation(): void;
}

/**
 * The answer to a purchase. An approval may first need the user's passkey, on a page in their browser. Whatever comes
 * of it, the request is paid once: the backend takes one answer for each, and only with the passkey's confirmation.
 */
export function useSpendAnswer(entry: SendMessageEntry, request: SpendRequest): SpendAnswer {
  const say = useTranslate();
  const { source, desktop, localAnswers, passkey, stripeLinkPaymentMethods } = useClient();
  const { agentId } = useTranscriptInteractions();
  const answerable = useAnswerable(entry);
  const submit = useLocalAnswer('virtual-card-submit', agentId, entry.id);
  const isBusy = useStoreSelector(localAnswers.revisions, localAnswers.hasBusyVirtualCard);
  const { requestId, networkId } = request;
  const target = { agentId: answerable.kind === 'yes' ? answerable.agentId : agentId, entryId: entry.id };
  const endPage = (ceremonyId: string) => reportOutcome(AREA, desktop.cancelPasskeyCeremony({ ceremonyId }));
  const refused = (words: string): Outcome => ({ kind: 'refused', text: words });
  const stale: Outcome = { kind: 'refused', text: '', isStale: true };
  const askForPasskey = (): Outcome => {
    submit.record({ kind: 'failed' });
    return refused(say(text.needsEnrollment));
  };

  /** Has the user meet the backend's challenge, if there is one, and returns its id. */
  async function confirm(paymentMethodId: string | undefined): Promise<Outcome | { challengeId?: string }> {
    const start = await source.beginSpendApproval({ ...target, requestId, paymentMethodId });
    if (start.status !== 'challenge') {
      if (start.status === 'not_required') return {};
      return start.status === 'expired' ? stale : askForPasskey();
    }
    // The request was answered elsewhere, or the account has changed: no page may open.
    if (!submit.peek()) return { kind: 'skipped' };
    const { ceremonyId, challengeId, ceremonyPath: path, ceremonyToken: token } = start;
    submit.record({ kind: 'confirming', ceremonyId });
    // If that happens while the page is open, nobody waits for it any more.
    const stopWatching = localAnswers.subscribe(() => {
      if (!submit.peek()) endPage(ceremonyId);
    });
    const failure = await desktop
      .runPasskeyCeremony({ ceremonyId, path, token, challengeId })
      .then(() => null)
      .catch((error: unknown) => ({ error }))
      .finally(stopWatching);
    const now = submit.peek();
    // The request was answered elsewhere meanwhile.
    if (!now) return { kind: 'skipped' };
    const wasCancelled = now.kind === 'cancelling' && now.ceremonyId === ceremonyId;
    if (!failure && !wasCancelled) return { challengeId };
    if (failure && !wasCancelled && ceremonyProblemOf(failure.error) !== 'cancelled')
      captureError(failure.error, { area: AREA, level: 'warning' });
    return refused(say(text.notConfirmed));
  }

  function outcomeOf(reply: VirtualCardAnswer, wish: SpendWish): Outcome {
    switch (reply.status) {
      case 'approved':
        if (!reply.approvalUrl) return { kind: 'landed', sent: 'approved' };
        reportOutcome(AREA, desktop.openExternal({ url: reply.approvalUrl }));
        return { kind: 'landed', sent: 'approved-in-link' };
      case 'denied':
        return { kind: 'landed', sent: wish.kind === 'pay-another-way' ? wish.kind : 'denied' };
      case 'needs_auth':
        stripeLinkPaymentMethods.requestRefresh();
        return refused(say(text.needsAuth));
      case 'needs_passkey':
        return refused(say(text.needsPasskey));
      case 'needs_enrollment':
        return askForPasskey();
      case 'failed':
        // The wallet may no longer have the chosen card.
        stripeLinkPaymentMethods.requestRefresh();
        return refused(reply.message);
      case 'expired':
        return stale;
    }
  }

  const plan: AnswerPlan<SpendWish, 'virtual-card-answer', Decision> = {
    area: AREA,
    given: 'virtual-card-answer',
    choiceOf: ({ kind }) => kind,
    // It may also have been answered elsewhere. The entry then says how.
    whenStale: 'expired',
    async decide(wish) {
      if (wish.kind !== 'approve') return { wish };
      const confirmed = await confirm(wish.paymentMethodId).catch(outcomeOfFailure);
      if ('kind' in confirmed) return { ended: confirmed };
      submit.record({ kind: 'submitting' });
      return { wish, ...confirmed };
    },
    async send(decision) {
      if ('ended' in decision) return decision.ended;
      const { wish, challengeId } = decision;
      const answer = { ...target, requestId };
      const call =
        wish.kind === 'approve'
          ? source.resolveVirtualCardApproval({
              ...answer,
              resolution: 'approved',
              paymentMethodId: wish.paymentMethodId,
              networkId,
              ...(challengeId !== undefined && { attestation: { challengeId } }),
            })
          : source.resolveVirtualCardApproval({
              ...answer,
              resolution: 'denied',
              ...(wish.kind === 'pay-another-way' && { payAnotherWay: true }),
            });
      try {
        return outcomeOf(await call, wish);
      } catch (error) {
        const outcome = outcomeOfFailure(error);
        return outcome.kind === 'unknown' && wish.kind === 'approve'
          ? refused(say(text.unanswered))
          : outcome;
      }
    },
  };
  const answer = useAnswer(entry, plan);
  return {
    ...answer,
    submit: submit.value,
    isOtherBusy: isBusy && (!submit.value || submit.value.kind === 'failed'),
    cancelConfirmation() {
      const now = submit.peek();
      if (now?.kind !== 'confirming') return;
      submit.record({ ...now, kind: 'cancelling' });
      endPage(now.ceremonyId);
    },
    async answer(wish) {
      // A second press may come before the card has been redrawn for the first.
      if (localAnswers.hasBusyVirtualCard()) return null;
      if (submit.peek()?.kind === 'failed') {
        submit.clear();
        if (wish.kind === 'approve') {
          localAnswers.clear('answer-running', { agentId, entryId: entry.id });
          passkey.startEnrollment();
          return null;
        }
      }
      submit.record({ kind: 'submitting' });
      try {
        return await answer.answer(wish);
      } finally {
        // However this ends, the next purchase mustn't wait for it.
        if (submit.peek()?.kind !== 'failed') submit.clear();
      }
    },
  };
}
