import { useState } from 'react';
import { KitAddButton } from '../../platform/app-kit/buttons/KitAddButton.tsx';
import { KitChip } from '../../platform/app-kit/chips/chips.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface SetupAddToggleProps {
  /** What is added. */
  title: string;
  /** What the Bot has says so in this word. */
  addedLabel: string;
  isAdded: boolean;
  /** It stays as it is. */
  isLocked?: boolean;
  isDisabled?: boolean;
  onChange(isAdded: boolean): void;
}

/** Adds something to the Bot, or takes it out. Once it was used, the focus stays with it. */
export function SetupAddToggle(props: SetupAddToggleProps) {
  const { title, addedLabel, isAdded, isLocked = false, isDisabled = false } = props;
  const say = useTranslate();
  const [wasUsed, setUsed] = useState(false);
  const onChange = (next: boolean) => {
    setUsed(true);
    props.onChange(next);
  };
  if (!isAdded)
    return (
      <KitAddButton name={title} disabled={isDisabled} autoFocus={wasUsed} onAdd={() => onChange(true)} />
    );
  return (
    <KitChip
      size="sm"
      label={addedLabel}
      disabled={isDisabled}
      autoFocus={wasUsed}
      {...(!isLocked &&
        !isDisabled && {
          removeLabel: say(text.removeNamed, { name: title }),
          onRemove: () => onChange(false),
        })}
    />
  );
}
