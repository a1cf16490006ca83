import { useEffect, useRef } from 'react';
import { KitAddButton } from '../../platform/app-kit/buttons/KitAddButton.tsx';
import { KitChip } from '../../platform/app-kit/chips/chips.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './setupSection.css';

interface SetupAddToggleProps {
  /** What is added. */
  title: string;
  /** The word that marks what the Bot already has. */
  addedLabel: string;
  isAdded: boolean;
  /** It stays as it is. */
  isLocked?: boolean;
  isDisabled?: boolean;
  onChange(isAdded: boolean): void;
}

/** Adds something to the Bot, or takes it out. The focus stays with it, unless the user has moved on meanwhile. */
export function SetupAddToggle(props: SetupAddToggleProps) {
  const { title, addedLabel, isAdded, isLocked = false, isDisabled = false } = props;
  const say = useTranslate();
  const place = useRef<HTMLSpanElement>(null);
  const isFocusDue = useRef(false);
  const onChange = (next: boolean) => {
    isFocusDue.current = true;
    props.onChange(next);
  };
  // While the change is written, there is nothing here that could have the focus. A question that came first may close
  // later than that, and leave it to the dialog's frame.
  useEffect(() => {
    if (isDisabled || !isFocusDue.current) return undefined;
    const listening = new AbortController();
    const take = () => {
      const { activeElement } = document;
      const isLost = activeElement === document.body || activeElement?.contains(place.current);
      if (isLost) place.current?.querySelector('button')?.focus();
    };
    const leave = () => {
      isFocusDue.current = false;
      listening.abort();
    };
    const options = { capture: true, signal: listening.signal };
    document.addEventListener('focusin', take, options);
    for (const press of ['keydown', 'pointerdown']) document.addEventListener(press, leave, options);
    take();
    return () => listening.abort();
  }, [isAdded, isDisabled]);
  return (
    <span ref={place} className="tamb-setup-toggle">
      {isAdded ? (
        <KitChip
          size="sm"
          label={addedLabel}
          disabled={isDisabled}
          {...(!isLocked &&
            !isDisabled && {
              removeLabel: say(text.removeNamed, { name: title }),
              onRemove: () => onChange(false),
            })}
        />
      ) : (
        <KitAddButton name={title} disabled={isDisabled} onAdd={() => onChange(true)} />
      )}
    </span>
  );
}
