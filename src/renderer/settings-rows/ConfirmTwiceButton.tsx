import { useEffect, useState } from 'react';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

const arming = createDelayPolicy({ name: 'settings-confirm-arm', delayMs: 3000 });

export interface ConfirmTwiceButtonProps {
  isPending: boolean;
  idleLabel: string;
  pendingLabel?: string;
  disabled?: boolean;
  ariaLabel?: string;
  onConfirm(): void;
}

/** Acts on a second click that follows soon after the first. */
export function ConfirmTwiceButton(props: ConfirmTwiceButtonProps) {
  const { isPending, idleLabel, pendingLabel = idleLabel, disabled = false, ariaLabel, onConfirm } = props;
  const say = useTranslate();
  const [isArmed, setArmed] = useState(false);
  const isHeld = isPending || disabled;
  if (isArmed && isHeld) setArmed(false);
  useEffect(() => {
    if (!isArmed) return;
    const timer = arming.arm(() => setArmed(false));
    return () => timer.dispose();
  }, [isArmed]);
  const title = say(text.clickAgain);
  return (
    <Button
      variant="secondary"
      className="tamb-settings-reset"
      tone={isArmed ? 'danger' : 'neutral'}
      data-confirming={isArmed || undefined}
      aria-label={isArmed ? say(text.titled, { title, 0: ariaLabel ?? idleLabel }) : ariaLabel}
      disabled={isHeld}
      onClick={() => {
        setArmed(!isArmed);
        if (isArmed) onConfirm();
      }}
    >
      {isPending ? pendingLabel : isArmed ? title : idleLabel}
    </Button>
  );
}
