import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { CredentialDecision } from '../../../contracts/host/onePassword.ts';
import { type AnswerOutcome, outcomeOfFailure } from '../../chat/answers/answerEntry.ts';
import { type Answer, useAnswer } from '../../chat/answers/useAnswer.ts';
import { isServerHosted } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export type Decided = 'approved' | 'denied';
type Approval = Omit<ArgsOf<'approveCredentialRequest'>, 'entryId' | 'agentId' | 'harness'>;
type Wish = { kind: 'approved'; approval: Approval } | { kind: 'denied' };

async function outcomeOf(
  call: Promise<CredentialDecision>,
  sent: Decided,
  otherwise: string,
): Promise<AnswerOutcome<Decided>> {
  try {
    const { ok, detail } = await call;
    return ok ? { kind: 'landed', sent } : { kind: 'refused', text: detail ?? otherwise };
  } catch (error) {
    return outcomeOfFailure(error);
  }
}

/** The user's answer to a Bot that asks for a login. */
export function useCredentialDecision(entry: SendMessageEntry): Answer<Wish, Decided> {
  const say = useTranslate();
  const { credentials, orvoBotVault, roster } = useClient();
  return useAnswer(entry, {
    area: 'credential-request',
    given: 'credential-decision',
    choiceOf: ({ kind }: Wish) => kind,
    decide: (wish) => wish,
    async send(wish, { agentId, entryId }) {
      const row = roster.snapshots.get().agentsById.get(agentId);
      const card = {
        agentId,
        entryId,
        ...(row && { harness: isServerHosted(row) ? ('temporal' as const) : ('box' as const) }),
      };
      if (wish.kind === 'denied') return outcomeOf(credentials.deny(card), 'denied', say(text.denyFailed));
      const outcome = await outcomeOf(credentials.approve({ ...card, ...wish.approval }), 'approved', '');
      // The login may have been changed or removed since it was read.
      if (outcome.kind !== 'landed') {
        void credentials.refresh();
        void orvoBotVault.refresh();
      }
      return outcome;
    },
  });
}
