import { useTranslate } from '../../messages/useTranslate.ts';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { text } from '../messages.ts';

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
    <Button {...props} size="sm" leadingIcon="plus" aria-label={say(text.addNamed, { name })} onClick={onAdd}>
      {say(text.add)}
    </Button>
  );
}
