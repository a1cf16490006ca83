import { useState } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text } from './messages.ts';

export interface RemoveAccountButtonProps {
  pluginTitle: string;
  accountLabel?: string | undefined;
  kind: 'remove' | 'disconnect';
  isBusy: boolean;
  isConfirming: boolean;
  isRemoving: boolean;
  onStart(): void;
  onConfirm(): void;
  /** The user has turned to something else. */
  onLeave?(): void;
}

const words = {
  remove: {
    idle: text.remove,
    named: text.removeNamed,
    confirm: text.confirmRemove,
    sure: text.confirmRemoveNamed,
  },
  disconnect: {
    idle: text.disconnect,
    named: text.disconnectNamed,
    confirm: text.confirmDisconnect,
    sure: text.confirmDisconnectNamed,
  },
};

/** Removes an account on the second press. */
function RemoveAccountButton({
  pluginTitle,
  accountLabel,
  kind,
  isBusy,
  isConfirming,
  isRemoving,
  onStart,
  onConfirm,
  onLeave,
}: RemoveAccountButtonProps) {
  const say = useTranslate();
  const { idle, named, confirm, sure } = words[kind];
  const name = accountLabel || pluginTitle;
  if (isRemoving)
    return (
      <Button size="sm" disabled>
        {say(text.removing)}
      </Button>
    );
  return (
    <Button
      size="sm"
      variant={isConfirming ? 'primary' : 'secondary'}
      tone="danger"
      aria-label={say(isConfirming ? sure : named, { name })}
      disabled={isBusy}
      onClick={isConfirming ? onConfirm : onStart}
      onBlur={onLeave}
    >
      {say(isConfirming ? confirm : idle)}
    </Button>
  );
}

type AccountRemovalProps = Omit<
  RemoveAccountButtonProps,
  'isConfirming' | 'isRemoving' | 'onStart' | 'onConfirm' | 'onLeave'
> & { remove(): Promise<unknown> };

/** The same button, which keeps track of its own step. */
export function AccountRemoval({ remove, ...button }: AccountRemovalProps) {
  const [step, setStep] = useState<'idle' | 'confirming' | 'removing'>('idle');
  const toIdle = () => setStep('idle');
  return (
    <RemoveAccountButton
      {...button}
      isConfirming={step === 'confirming'}
      isRemoving={step === 'removing'}
      onStart={() => setStep('confirming')}
      onConfirm={() => {
        setStep('removing');
        // `remove` itself says what went wrong.
        remove().then(toIdle, toIdle);
      }}
      onLeave={() => setStep((now) => (now === 'confirming' ? 'idle' : now))}
    />
  );
}
