import type { EntryOfKind } from '../../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { KitButton } from '../../../platform/app-kit/buttons/buttons.tsx';
import { MessageProse } from '../body/MessageProse.tsx';
import './questionRow.css';

export interface QuestionRowProps {
  entry: EntryOfKind<'send-message'>;
  onAnswer: (value: string) => void;
  isAnswering: boolean;
}

/** A question of the Bot, with answers to choose from until one was given. */
export function QuestionRow({ entry, onAnswer, isAnswering }: QuestionRowProps) {
  const { prompt, options } = questionOf(entry.message.widget);
  const isOpen = entry.respondedValue === undefined && !entry.widgetDismissed && !entry.widgetSkipped;
  return (
    <>
      <MessageProse content={prompt} />
      {isOpen && options.length > 0 && (
        <div className="tamb-question__options" role="group" aria-label={prompt}>
          {options.map(({ value, label }) => (
            <KitButton key={value} disabled={isAnswering} onClick={() => onAnswer(value)}>
              {label}
            </KitButton>
          ))}
        </div>
      )}
    </>
  );
}

function questionOf(widget: unknown): { prompt: string; options: { value: string; label: string }[] } {
  const { prompt, options } = isUnknownRecord(widget) ? widget : {};
  return {
    prompt: typeof prompt === 'string' ? prompt : '',
    options: Array.isArray(options)
      ? options.flatMap((option: unknown) =>
          isUnknownRecord(option) && typeof option.value === 'string'
            ? [{ value: option.value, label: typeof option.label === 'string' ? option.label : option.value }]
            : [],
        )
      : [],
  };
}
