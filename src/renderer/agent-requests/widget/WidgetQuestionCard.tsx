import { useId } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { RuleProposal } from '../../../card-formats/ruleProposal.ts';
import { keepFocusInRow } from '../../chat/answers/RequestCard.tsx';
import { useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { InlineMarkdownView } from '../../chat/markdown/MarkdownProseView.tsx';
import type { WidgetDraft } from '../../client/answers/answerKinds.ts';
import { type Widget, widgetQuestionState } from '../../client/entries/widgetState.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { RuleProposalGroup } from '../auto-review/rule-proposal/RuleProposalGroup.tsx';
import { decodeWidgetAnswer } from './answerParts.ts';
import { EasedCard } from './EasedHeight.tsx';
import { text } from './messages.ts';
import { OptionRow } from './OptionRow.tsx';
import type { WidgetAnswer } from '../../chat/answers/useWidgetAnswer.ts';
import { WidgetForm } from './WidgetForm.tsx';
import './widget.css';

export interface WidgetQuestionCardProps {
  entry: SendMessageEntry;
  widget: Widget;
  answer: WidgetAnswer;
  /** The user has written something else since. */
  isStale: boolean;
  /** Why it can't be answered at all. */
  closedNote?: MessageId | undefined;
  /** Changes of the rules, which take the place of the options. */
  proposal?: RuleProposal;
}

const UNTOUCHED: WidgetDraft = { selected: [], ownWords: '' };

export function WidgetQuestionCard({
  entry,
  widget,
  answer,
  isStale,
  proposal,
  ...props
}: WidgetQuestionCardProps) {
  const say = useTranslate();
  const promptId = useId();
  const { agentId, holdEntry } = useTranscriptInteractions();
  const draft = useLocalAnswer('widget-draft', agentId, entry.id);
  const state = widgetQuestionState(entry, answer.sent);
  if (state.kind === 'card' && widget.options.length === 0 && !proposal) return null;

  const hasMovedOn = isStale || entry.widgetSkipped;
  const closedNote =
    props.closedNote ?? (hasMovedOn ? text.movedOn : answer.canAnswer ? null : text.readOnly);
  const note = state.kind === 'card' && answer.phase === 'open' ? closedNote : null;
  const isOpen = state.kind === 'card' && note === null;
  const onDraft = (next: WidgetDraft) => {
    holdEntry?.(entry.id, 'unless-pinned');
    draft.record(next);
  };
  return (
    <EasedCard
      className="tamb-widget"
      role={isOpen || proposal ? undefined : 'group'}
      aria-labelledby={promptId}
      data-state={note ? 'read-only' : state.kind}
    >
      <div className="tamb-widget__header">
        <div dir="auto">
          <h3 id={promptId}>
            <InlineMarkdownView content={widget.prompt} />
          </h3>
          {widget.helpText && (
            <div className="tamb-widget__help">
              <InlineMarkdownView content={widget.helpText} linkTone="muted" />
            </div>
          )}
          {widget.multiSelect && !note && !proposal && (
            <div className="tamb-widget__help" data-find-skip="">
              {say(text.chooseAll)}
            </div>
          )}
        </div>
        {isOpen && (
          <IconButton
            icon="x"
            variant="ghost"
            size="sm"
            aria-label={say(text.dismiss)}
            disabled={!answer.canAnswer}
            onClick={({ currentTarget }) => {
              keepFocusInRow(currentTarget);
              void answer.answer({ kind: 'dismissed' });
            }}
          />
        )}
      </div>
      {proposal ? (
        <RuleProposalGroup
          {...{ proposal, answer, onDraft }}
          labelledBy={promptId}
          presentation={note ? { kind: 'dismissed' } : state}
          picks={(draft.value ?? UNTOUCHED).selected}
        />
      ) : (
        <>
          {isOpen && <WidgetForm {...{ widget, answer, onDraft }} draft={draft.value ?? UNTOUCHED} />}
          {state.kind === 'resolved' && <AnswerList widget={widget} value={state.answer} />}
          {(state.kind === 'dismissed' || note) && (
            <OptionList widget={widget} label={note ? undefined : say(text.dismissed)} />
          )}
        </>
      )}
      {note && (
        <p className="tamb-widget__note" data-find-skip="">
          {say(note)}
        </p>
      )}
    </EasedCard>
  );
}

function AnswerList({ widget, value }: { widget: Widget; value: string }) {
  const say = useTranslate();
  return (
    <div className="tamb-widget__rows" role="group" aria-label={say(text.yourAnswer)} data-find-skip="">
      {decodeWidgetAnswer(widget, value).map((part) =>
        part.kind === 'option' ? (
          <OptionRow key={part.index} index={part.index} label={part.option.label} isSelected />
        ) : (
          <OptionRow
            key="raw"
            index={widget.options.length}
            label={widget.multiSelect ? <q className="tamb-widget__own">{part.text}</q> : part.text}
            isSelected
          />
        ),
      )}
    </div>
  );
}

const OptionList = ({ widget, label }: { widget: Widget; label?: string }) => (
  <div className="tamb-widget__rows" role={label && 'group'} aria-label={label} data-disabled>
    {widget.options.map((option, index) => (
      <OptionRow key={index} index={index} label={option.label} description={option.description} />
    ))}
  </div>
);
