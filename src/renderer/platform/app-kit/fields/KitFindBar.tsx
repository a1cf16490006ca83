import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import '../../ui-kit/floating/floatingSurface.css';
import { InputGroup } from '../../ui-kit/fields/InputGroup.tsx';
import { IconButton } from '../../ui-kit/buttons/IconButton.tsx';
import { KitText } from '../text/KitText.tsx';
import './KitFindBar.css';
import { text } from './messages.ts';
import { isComposingKey } from '../../input/composingKey.ts';

export interface KitFindBarProps {
  label: string;
  query: string;
  matchCount: number;
  /** From 1; 0 while no match is the current one. */
  currentOrdinal: number;
  /** With each new value the field takes the focus, and what it holds is selected. */
  focusNonce: number;
  /** Whether Enter leads upwards, as in a conversation, which is searched from its end. */
  isFromEnd?: boolean;
  onQueryChange: (query: string) => void;
  onStepNext: () => void;
  onStepPrev: () => void;
  onClose: (by: 'escape' | 'button') => void;
  /** Shown on a line of its own below, such as what else can be searched. */
  children?: ReactNode;
}

export function KitFindBar({
  label,
  query,
  matchCount,
  currentOrdinal,
  focusNonce,
  isFromEnd = true,
  onQueryChange,
  onStepNext,
  onStepPrev,
  onClose,
  children,
}: KitFindBarProps) {
  const say = useTranslate();
  const bar = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  // The cleanup runs before the bar leaves the page and takes the focus along.
  useLayoutEffect(() => {
    const [element, before] = [bar.current, document.activeElement];
    return () => {
      if (element?.contains(document.activeElement) && before instanceof HTMLElement)
        before.focus({ preventScroll: true });
    };
  }, []);
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, [focusNonce]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (isComposingKey(event.nativeEvent)) return;
    if (event.key === 'Escape') onClose('escape');
    else if (event.key !== 'Enter' || event.target !== field.current) return;
    else if (event.shiftKey === isFromEnd) onStepNext();
    else onStepPrev();
    event.preventDefault();
    event.stopPropagation();
  };
  const hasNone = matchCount === 0;
  return (
    <div
      ref={bar}
      className="tamb-kit-find-bar ui-floating"
      role="search"
      aria-label={label}
      onKeyDown={onKeyDown}
    >
      <InputGroup.Root variant="unfilled" size="md">
        <InputGroup.Icon icon="search" />
        <InputGroup.Input
          ref={field}
          value={query}
          placeholder={say(text.find)}
          aria-label={label}
          onChange={(event) => onQueryChange(event.target.value)}
        />
      </InputGroup.Root>
      <KitText level="label" color="tertiary" numeric role="status">
        {query !== '' &&
          say(hasNone ? text.nothingFound : text.found, { current: currentOrdinal, count: matchCount })}
      </KitText>
      <IconButton
        data-step
        icon="chevron-up"
        size="sm"
        aria-label={say(text.previous)}
        disabled={hasNone}
        onClick={onStepPrev}
      />
      <IconButton
        data-step
        icon="chevron-down"
        size="sm"
        aria-label={say(text.next)}
        disabled={hasNone}
        onClick={onStepNext}
      />
      <IconButton icon="x" size="sm" aria-label={say(text.close)} onClick={() => onClose('button')} />
      {children && <div className="tamb-kit-find-bar__foot">{children}</div>}
    </div>
  );
}
