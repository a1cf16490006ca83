import type { RuleProposal } from '../../../../card-formats/ruleProposal.ts';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { RequestEntry } from '../../../chat/answers/RequestEntry.tsx';
import { useAnswer } from '../../../chat/answers/useAnswer.ts';
import { sendWidgetAnswer } from '../../../chat/answers/useWidgetAnswer.ts';
import { widgetOf } from '../../../client/entries/widgetState.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { useClient } from '../../../client/useClient.tsx';
import { writeClipboard } from '../../../platform/clipboard/writeClipboard.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { WidgetQuestionCard } from '../../widget/WidgetQuestionCard.tsx';
import { text } from '../messages.ts';
import { proposalPlan } from './saveProposedRules.ts';

interface RuleProposalEntryProps {
  entry: SendMessageEntry;
  proposal: RuleProposal;
  isStale?: boolean;
}

/** A Bot's question whether the rules may change. */
export function RuleProposalEntry({ entry, proposal, isStale = false }: RuleProposalEntryProps) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { source, autoReviewInstructions } = useClient();
  const plan = proposalPlan({
    proposal,
    rules: autoReviewInstructions,
    send: (sent, target) => sendWidgetAnswer(source, sent, target),
    describe: (trouble) => say(text[trouble]),
    onRulesStay: () => showToast({ kind: 'error', text: say(text.ruleStays) }),
  });
  const answer = useAnswer(entry, plan);
  const widget = widgetOf(entry);
  if (!widget) return null;
  return (
    <RequestEntry entry={entry} variant="question" onCopy={() => writeClipboard(widget.prompt)}>
      <WidgetQuestionCard {...{ entry, widget, answer, isStale, proposal }} />
    </RequestEntry>
  );
}
