import { useTranslate } from '../../messages/useTranslate.ts';
import { text } from '../messages.ts';
import { Button, type ButtonProps } from '../../ui-kit/buttons/Button.tsx';

export interface ShareButtonProps extends Omit<ButtonProps, 'children'> {
  isSharing?: boolean;
  isPrivate?: boolean;
}

export function ShareButton({ isSharing = false, isPrivate = false, ...button }: ShareButtonProps) {
  const say = useTranslate();
  const isLocked = isPrivate && !isSharing;
  return (
    <Button
      variant="secondary"
      size="lg"
      leadingIcon={isLocked ? 'lock' : 'arrow-bracket-from-up'}
      {...button}
    >
      {say(isLocked ? text.private : isSharing ? text.sharing : text.share)}
    </Button>
  );
}
