import { type ComponentPropsWithRef, type ReactNode, useLayoutEffect, useMemo, useRef } from 'react';
import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { visiblePiecesOf } from '../../chat/answers/visibleText.ts';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export interface DraftTextFieldProps extends Omit<ComponentPropsWithRef<'textarea'>, 'value' | 'ref'> {
  value: string;
  /** Takes no line breaks. It wraps all the same, so that nothing is out of view. */
  isOneLine?: boolean;
  /** Lies behind the text, letter for letter. */
  backdrop?: ReactNode;
  onEdit(text: string): void;
}

const HARMLESS = new Set(['⇥', '␣', '↵', 'U+000D', 'U+00A0', 'U+202F', 'U+3000']);

/** Plain text that grows with its content. The browser owns it while the user types: caret and undo stay. */
export function DraftTextField({ value, isOneLine, backdrop, onEdit, ...attributes }: DraftTextFieldProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  const isComposing = useRef(false);
  useLayoutEffect(() => {
    if (field.current && !isComposing.current && field.current.value !== value) field.current.value = value;
  }, [value]);
  return (
    <div className="tamb-draft-text">
      {backdrop}
      <textarea
        ref={field}
        dir="auto"
        rows={1}
        {...attributes}
        onKeyDown={(event) => {
          if (isOneLine && event.key === 'Enter' && !isComposing.current) event.preventDefault();
        }}
        onInput={({ currentTarget }) => {
          if (!isComposing.current) onEdit(currentTarget.value);
        }}
        onCompositionStart={() => {
          isComposing.current = true;
        }}
        onCompositionEnd={({ currentTarget }) => {
          isComposing.current = false;
          onEdit(currentTarget.value);
        }}
      />
    </div>
  );
}

/** A field draws invisible characters as nothing, yet they would be sent. */
export function HiddenCharacters({ of }: { of: string }) {
  const say = useTranslate();
  const lines = useMemo(
    () =>
      of
        .split('\n')
        .filter((line) =>
          visiblePiecesOf(line, 'prose').some((piece) => piece.kind === 'mark' && !HARMLESS.has(piece.name)),
        ),
    [of],
  );
  if (lines.length === 0) return null;
  return (
    <>
      <RequestText>{say(text.hiddenCharacters)}</RequestText>
      <WholeText form="prose">{lines.join('\n')}</WholeText>
    </>
  );
}
