import { type KeyboardEvent, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useShowToast } from '../client/notices/Toasts.tsx';
import { KitText } from '../platform/app-kit/text/KitText.tsx';
import { reportOutcome } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { PencilGlyph } from './PencilGlyph.tsx';
import './page.css';
import { isComposingKey } from '../platform/input/composingKey.ts';

const MOST_CHARACTERS = 200;

/** The title of a page in the large view. `rename` is null where the user may not change it. */
export interface StageTitle {
  title: string;
  rename: {
    /** Whether `rename` itself tells the user of a failure. */
    reportsFailure: boolean;
    rename(title: string): Promise<void>;
  } | null;
}

/** A page's title, which turns into a field when pressed. Enter and leaving it keep the new title, Escape drops it. */
export function PageTitle({ id, title, rename }: StageTitle & { id: string }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const button = useRef<HTMLButtonElement>(null);
  const [isEditing, setIsEditing] = useState(false);
  /** The new title, shown until the page itself has it. */
  const [pending, setPending] = useState<{ title: string } | null>(null);
  /** A title that couldn't be saved: the next edit begins with it, unless the page has got another one by then. */
  const [refused, setRefused] = useState<{ title: string; over: string } | null>(null);
  const current = pending?.title ?? title;
  const shown = current || say(text.untitled);

  const end = (draft: string | null) => {
    setIsEditing(false);
    setRefused(null);
    const next = draft?.trim() ?? '';
    if (!rename || next === '' || next === current) return;
    const own = { title: next };
    setPending(own);
    const renamed = rename
      .rename(next)
      .finally(() => setPending((newest) => (newest === own ? null : newest)));
    if (!rename.reportsFailure) renamed.catch(() => showToast({ kind: 'error', text: say(text.notRenamed) }));
    renamed.then(() => setRefused(null)).catch(() => setRefused({ title: next, over: title }));
    reportOutcome('page-title', renamed);
  };
  if (isEditing)
    return (
      <TitleField
        id={id}
        title={current}
        draft={refused?.over === title ? refused.title : current}
        onEnd={(draft) => {
          end(draft);
          requestAnimationFrame(() => button.current?.focus());
        }}
        onLeave={end}
      />
    );
  return (
    <KitText as="h2" id={id} level="heading3" truncate className="tamb-page-title">
      {rename ? (
        <button
          ref={button}
          type="button"
          title={say(text.rename, { title: shown })}
          onClick={() => setIsEditing(true)}
        >
          <bdi>{shown}</bdi>
          <PencilGlyph />
        </button>
      ) : (
        <bdi>{shown}</bdi>
      )}
    </KitText>
  );
}

function TitleField(props: {
  id: string;
  title: string;
  draft: string;
  onEnd(draft: string | null): void;
  onLeave(draft: string | null): void;
}) {
  const say = useTranslate();
  const field = useRef<HTMLInputElement>(null);
  const hasEnded = useRef(false);
  const [initial] = useState(props.title);
  /** Null when nothing was typed: others may have renamed the page meanwhile. */
  const draftIn = ({ value }: HTMLInputElement) => (value === initial ? null : value);
  const leave = useEffectEvent((input: HTMLInputElement) => {
    const draft = draftIn(input);
    if (!hasEnded.current && draft !== null) props.onLeave(draft);
  });
  useLayoutEffect(() => {
    const input = field.current!;
    input.focus();
    input.select();
    // “Back” closes the page while the field has the focus. For a moment, the title can still be saved.
    return () => leave(input);
  }, []);
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    if (isComposingKey(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    event.stopPropagation();
    // The stage listens further out than React does.
    event.nativeEvent.stopImmediatePropagation();
    hasEnded.current = true;
    props.onEnd(event.key === 'Enter' ? draftIn(event.currentTarget) : null);
  };
  return (
    <input
      ref={field}
      id={props.id}
      className="tamb-page-title-field"
      aria-label={say(text.titleLabel)}
      defaultValue={props.draft}
      maxLength={MOST_CHARACTERS}
      onKeyDown={onKeyDown}
      // A glance at another window doesn't end the edit.
      onBlur={({ currentTarget }) => {
        if (hasEnded.current || document.activeElement === currentTarget) return;
        hasEnded.current = true;
        props.onLeave(draftIn(currentTarget));
      }}
    />
  );
}
