import { useTranslate } from '../../messages/useTranslate.ts';
import { text } from '../messages.ts';
import { DecisionButton } from './DecisionButton.tsx';

export interface KitAddButtonProps {
  /** What is added. */
  name: string;
  onAdd: () => void;
  autoFocus?: boolean;
  disabled?: boolean;
}

export function KitAddButton({ name, onAdd, ...props }: KitAddButtonProps) {
  const say = useTranslate();
  return (
    <DecisionButton
      {...props}
      about={name}
      size="sm"
      leadingIcon="plus"
      aria-label={say(text.addNamed, { name })}
      onDecide={onAdd}
    >
      {say(text.add)}
    </DecisionButton>
  );
}
