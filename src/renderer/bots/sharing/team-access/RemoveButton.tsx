import { useRowDecision } from '../../../platform/app-kit/buttons/useRowDecision.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface RemoveButtonProps {
  /** The accessible name; by default, "Remove" and the name. */
  label?: string;
  name: string;
  isPending?: boolean;
  onRemove(): void;
}

/** Hands the focus to its panel first, since the row is about to go. Others change the list, too. */
export function RemoveButton({ name, label, isPending = false, onRemove }: RemoveButtonProps) {
  const say = useTranslate();
  const removal = useRowDecision(name, ({ currentTarget }) => {
    currentTarget.closest<HTMLElement>('[data-share-panel]')?.focus({ preventScroll: true });
    onRemove();
  });
  return (
    <IconButton
      {...removal}
      icon="trash"
      size="sm"
      variant="ghost"
      title={label ?? say(text.remove)}
      aria-label={label ?? say(text.removeNamed, { name })}
      isPending={isPending}
    />
  );
}
