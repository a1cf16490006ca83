import { ruleProposalOf } from '../../../card-formats/ruleProposal.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { BotLinkStack } from '../../chat/entry-views/body/BotLinkStack.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { orderOf } from '../../chat/cards/order-outcomes/receipts.ts';
import { useRosterBot } from '../../chat/entry-views/pieces/useRosterBot.ts';
import { InlineMarkdownView } from '../../chat/markdown/MarkdownProseView.tsx';
import { RowContent } from '../../chat/entry-views/shell/RowContent.tsx';
import { widgetOf } from '../../client/entries/widgetState.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useClient } from '../../client/useClient.tsx';
import { OrderEntry } from '../../commerce/orders/OrderEntry.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { RuleProposalEntry } from '../auto-review/rule-proposal/RuleProposalEntry.tsx';
import { freshTeamBotIdOf, teamBotCopyIdOf } from './answerParts.ts';
import { EasedCard } from './EasedHeight.tsx';
import { text } from './messages.ts';
import { useWidgetAnswer } from '../../chat/answers/useWidgetAnswer.ts';
import { WidgetQuestionCard } from './WidgetQuestionCard.tsx';

interface WidgetEntryProps extends CardViewProps<SendMessageEntry> {
  isStale?: boolean;
}

export function WidgetEntry(props: WidgetEntryProps) {
  const { entry } = props;
  const order = orderOf(entry);
  const proposal = ruleProposalOf(entry);
  // What can't be shown whole mustn't be paid or agreed to, so its question can't be answered.
  if (order?.isWhole) return <OrderEntry {...{ entry, order }} />;
  return proposal && proposal !== 'unreadable' ? (
    <RuleProposalEntry {...{ ...props, proposal }} />
  ) : (
    <QuestionEntry {...props} />
  );
}

function closedNoteOf(entry: SendMessageEntry) {
  if (carriesOrder(entry)) return text.unreadableOrder;
  return ruleProposalOf(entry) ? text.unreadableRules : undefined;
}

const carriesOrder = ({ message: { widget } }: SendMessageEntry) =>
  isUnknownRecord(widget) && widget.order !== undefined;

function QuestionEntry({ entry, isStale = false }: WidgetEntryProps) {
  const { agentId } = useTranscriptInteractions();
  const answer = useWidgetAnswer(entry);
  const widget = widgetOf(entry);
  if (!widget) return null;
  const copyId = teamBotCopyIdOf(entry.respondedValue);
  if (copyId)
    return (
      <RowContent>
        <BotLinkStack botId={copyId} />
      </RowContent>
    );
  const freshBotId =
    freshTeamBotIdOf(entry.respondedValue) ??
    freshTeamBotIdOf(answer.sent?.kind === 'answered' && answer.sent.value);
  return (
    <RequestEntry entry={entry} variant="question" onCopy={() => writeClipboard(widget.prompt)}>
      {freshBotId ? (
        <FreshTeamBot botId={freshBotId} />
      ) : agentId === '' ? (
        <QuestionPlaceholder title={widget.prompt} />
      ) : (
        <WidgetQuestionCard {...{ entry, widget, answer, isStale }} closedNote={closedNoteOf(entry)} />
      )}
    </RequestEntry>
  );
}

/** For a question of no Bot in particular, which nobody could answer. */
const QuestionPlaceholder = ({ title }: { title: string }) => (
  <EasedCard className="tamb-widget">
    <div className="tamb-widget__header">
      <h3>
        <InlineMarkdownView content={title} />
      </h3>
    </div>
  </EasedCard>
);

function FreshTeamBot({ botId }: { botId: string }) {
  const say = useTranslate();
  const { selection } = useClient();
  const bot = useRosterBot(botId);
  const { name } = useAgentLabel(bot);
  return (
    <EasedCard className="tamb-widget">
      <div className="tamb-widget__header">
        <h3>{say(text.freshTeamBot)}</h3>
        {bot && (
          <Button variant="ghost" size="sm" onClick={() => selection.select(botId)}>
            {say(text.openBot, { name })}
          </Button>
        )}
      </div>
    </EasedCard>
  );
}
