import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { Button, type ButtonProps } from '../design/Button.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';
import { isAdding, isRunning, usePaymentMethodsState } from './state.ts';

/** `children` stand in the place of the button's own text. */
type Look = Pick<ButtonProps, 'className' | 'render' | 'children'>;

interface MethodButtonProps extends Look {
  paymentMethodId: string;
}

const useMethod = (id: string) => {
  const state = usePaymentMethodsState();
  return {
    ...state,
    method: state.paymentMethods.find(({ paymentMethodId }) => paymentMethodId === id),
    attempt: state.attempts[id],
  };
};

export function SetDefaultButton({ paymentMethodId: id, children, ...look }: MethodButtonProps) {
  const { method, attempt, mode, canSetDefault, busy, actions } = useMethod(id);
  const { t } = useTranslation();
  const isBeingRemoved = attempt?.kind === 'remove' && attempt.status !== 'failed';
  const isOffered = canSetDefault && mode !== 'fix' && !isBeingRemoved;
  if (!method || method.isDefault || !isOffered) return null;
  return (
    <Button {...look} variant="ghost" size="sm" disabled={busy} onClick={() => actions.setDefault(id)}>
      {children ?? t(text.setAsDefault)}
    </Button>
  );
}

export function RemoveButton({ paymentMethodId: id, children, ...look }: MethodButtonProps) {
  const { method, attempt, canRemove, busy, actions } = useMethod(id);
  const { t } = useTranslation();
  if (!method || !canRemove(method) || (attempt && isRunning(attempt))) return null;
  return (
    <Button {...look} variant="ghost" size="sm" disabled={busy} onClick={() => actions.openRemove(id)}>
      {children ?? t(text.remove)}
    </Button>
  );
}

export function UseForRenewalButton({ paymentMethodId: id, children, ...look }: MethodButtonProps) {
  const { attempt, attempts, mode, canFix, busy, actions } = useMethod(id);
  const { t } = useTranslation();
  // Another card may take its place when the list is read again.
  const stillness = usePressGuard({ about: id });
  const isPaid = Object.values(attempts).some((one) => one?.status === 'fixed');
  if (mode !== 'fix' || !canFix || isPaid || (attempt && attempt.kind !== 'fix')) return null;
  const isOwn = attempt !== undefined && isRunning(attempt);
  return (
    <Button
      {...look}
      ref={stillness.ref}
      size="sm"
      loading={isOwn}
      disabled={busy && !isOwn}
      onClick={(press) => stillness.accepts(press) && actions.chooseForRenewal(id)}
    >
      {children ?? t(text.useThisCard)}
    </Button>
  );
}

export interface SubmitAddButtonProps extends Look {
  /** Sends the form that the button stands in, which asks for the address. */
  sendsForm?: boolean;
}

export function SubmitAddButton({ sendsForm = false, children, ...look }: SubmitAddButtonProps) {
  const { add, mode, busy, collectorReady, actions } = usePaymentMethodsState();
  const { t } = useTranslation();
  if (!isAdding(add)) return null;
  const label = add.status === 'failed' ? text.tryAgain : mode === 'fix' ? text.useThisCard : text.saveCard;
  return (
    <Button
      {...look}
      {...(sendsForm ? { type: 'submit' } : { onClick: () => actions.submitAdd({}) })}
      variant="primary"
      size="lg"
      fullWidth
      loading={isRunning(add)}
      disabled={!collectorReady || busy}
    >
      {children ?? t(label)}
    </Button>
  );
}
