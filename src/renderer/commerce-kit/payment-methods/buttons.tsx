import { Button } from '../design/Button.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';
import { isRunning, usePaymentMethodsState } from './state.ts';

interface MethodButtonProps {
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

export function SetDefaultButton({ paymentMethodId: id }: MethodButtonProps) {
  const { method, attempt, mode, canSetDefault, busy, actions } = useMethod(id);
  const { t } = useTranslation();
  const isOffered = canSetDefault && mode !== 'fix' && attempt?.kind !== 'remove';
  if (!method || method.isDefault || !isOffered) return null;
  return (
    <Button variant="ghost" size="sm" disabled={busy} onClick={() => actions.setDefault(id)}>
      {t(text.setAsDefault)}
    </Button>
  );
}

export function RemoveButton({ paymentMethodId: id }: MethodButtonProps) {
  const { method, attempt, canRemove, busy, actions } = useMethod(id);
  const { t } = useTranslation();
  if (!method || !canRemove || attempt?.status === 'submitting') return null;
  return (
    <Button variant="ghost" size="sm" disabled={busy} onClick={() => actions.openRemove(id)}>
      {t(text.remove)}
    </Button>
  );
}

export function UseForRenewalButton({ paymentMethodId: id }: MethodButtonProps) {
  const { attempt, attempts, mode, canFix, busy, actions } = useMethod(id);
  const { t } = useTranslation();
  const isPaid = Object.values(attempts).some((one) => one?.status === 'fixed');
  if (mode !== 'fix' || !canFix || isPaid || (attempt && attempt.kind !== 'fix')) return null;
  const isOwn = attempt?.status === 'submitting';
  return (
    <Button size="sm" loading={isOwn} disabled={busy && !isOwn} onClick={() => actions.chooseForRenewal(id)}>
      {t(text.useThisCard)}
    </Button>
  );
}

/** Sends the form that it stands in. */
export function SubmitAddButton() {
  const { add, mode, busy, collectorReady } = usePaymentMethodsState();
  const { t } = useTranslation();
  const label = add.status === 'failed' ? text.tryAgain : mode === 'fix' ? text.useThisCard : text.saveCard;
  return (
    <Button
      type="submit"
      variant="primary"
      size="lg"
      fullWidth
      loading={isRunning(add)}
      disabled={!collectorReady || busy}
    >
      {t(label)}
    </Button>
  );
}
