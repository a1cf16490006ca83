import { useRef } from 'react';
import { AnswerNote, keepFocusInRow, RUNNING_ICON } from '../../chat/answers/RequestCard.tsx';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import type { WidgetDraft } from '../../client/answers/answerKinds.ts';
import type { Widget } from '../../client/entries/widgetState.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { CHOOSE_MAIN_AGENT, encodeWidgetChoices } from './answerParts.ts';
import { text } from './messages.ts';
import { OptionButton, OptionKey } from './OptionRow.tsx';
import type { WidgetAnswer } from '../../chat/answers/useWidgetAnswer.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { useOptionKeys } from './useOptionKeys.ts';

export interface WidgetFormProps {
  widget: Widget;
  answer: WidgetAnswer;
  draft: WidgetDraft;
  onDraft(draft: WidgetDraft): void;
}

/** The options of an open question. */
export function WidgetForm({ widget, answer, draft, onDraft }: WidgetFormProps) {
  const say = useTranslate();
  const form = useRef<HTMLFormElement>(null);
  const { viewer, groupChatId } = useTranscriptInteractions();
  const submit = usePressGuard(answer.shown);
  const { options, multiSelect, allowCustom } = widget;
  const { ownWords } = draft;
  const hasOwnWords = ownWords.trim() !== '';
  const hasFailed = answer.note !== undefined && answer.choice === 'answered';
  // A single choice is sent by its click. One that was kept from elsewhere or before would only seem to have been sent.
  const isPickKept = multiSelect || hasOwnWords || hasFailed || answer.phase !== 'open';
  const selected = isPickKept ? draft.selected : [];
  const canChooseMainAgent = !groupChatId && viewer?.viewerIsOwner !== false;
  const isOffered = (value: string) =>
    answer.canAnswer && (value !== CHOOSE_MAIN_AGENT || canChooseMainAgent);

  const send = (value: string) => {
    if (value === '') return;
    keepFocusInRow(form.current);
    void answer.answer({ kind: 'answered', value });
  };
  const choose = (value: string) => {
    const others = selected.filter((one) => one !== value);
    const isTakenBack = others.length < selected.length;
    if (multiSelect) return onDraft({ ownWords, selected: isTakenBack ? others : [...selected, value] });
    // A slip of the hand mustn't answer in place of what was typed.
    if (hasOwnWords) return onDraft({ ownWords, selected: isTakenBack ? [] : [value] });
    onDraft({ ownWords: '', selected: [value] });
    send(value);
  };
  const value = multiSelect
    ? encodeWidgetChoices(widget, selected, ownWords)
    : (selected[0] ?? ownWords.trim());

  useOptionKeys(form, (index) => {
    const option = options[index];
    if (!option || !isOffered(option.value)) return false;
    if (submit.accepts()) choose(option.value);
    return true;
  });

  const isSending = answer.phase === 'running' && answer.choice === 'answered';
  const canRetry = hasFailed && value !== '';
  const submitLabel = multiSelect ? text.done : hasOwnWords ? text.submit : canRetry ? text.tryAgain : null;
  return (
    <form
      ref={form}
      className="tamb-widget__rows"
      onSubmit={(event) => {
        event.preventDefault();
        send(value);
      }}
    >
      {options.map((option, index) => (
        <OptionButton
          key={index}
          shown={answer.shown}
          index={index}
          label={option.label}
          description={option.description}
          isSelected={selected.includes(option.value)}
          isRunning={isSending && !multiSelect && selected.includes(option.value)}
          aria-pressed={multiSelect || hasOwnWords ? selected.includes(option.value) : undefined}
          disabled={!isOffered(option.value)}
          onChoose={() => choose(option.value)}
        />
      ))}
      {allowCustom && (
        <label className="tamb-widget__row">
          <OptionKey
            index={options.length}
            isSelected={hasOwnWords && (multiSelect || selected.length === 0)}
          />
          <input
            dir="auto"
            autoComplete="off"
            aria-label={say(text.ownAnswer)}
            placeholder={say(text.somethingElse)}
            value={ownWords}
            disabled={!answer.canAnswer}
            onChange={({ target }) =>
              onDraft({ ownWords: target.value, selected: multiSelect ? selected : [] })
            }
            onKeyDown={(event) => {
              if (event.key !== 'Enter' || isComposingKey(event.nativeEvent) || multiSelect || !hasOwnWords)
                return;
              event.preventDefault();
              if (submit.accepts()) send(ownWords.trim());
            }}
          />
        </label>
      )}
      {(submitLabel || answer.note) && (
        <div className="tamb-widget__footer" data-find-skip="">
          {submitLabel && (
            <Button
              ref={submit.ref}
              type="submit"
              size="lg"
              variant={submitLabel === text.tryAgain ? 'secondary' : 'primary'}
              disabled={!answer.canAnswer || value === ''}
              leadingIcon={isSending ? RUNNING_ICON : undefined}
              onClick={submit.accepts}
            >
              {say(isSending ? text.sending : submitLabel)}
            </Button>
          )}
          {answer.note && <AnswerNote>{answer.note}</AnswerNote>}
        </div>
      )}
    </form>
  );
}
