import { type ComponentType, lazy, Suspense, useEffect, useState } from 'react';
import { usePaymentMethodsState } from '../payment-methods/state.ts';
import type { StripeSetupPaymentProps } from './StripeSetupPayment.tsx';

export interface StripeAddCardSlotProps extends Omit<StripeSetupPaymentProps, 'onLoadFailed'> {
  /** `retry` loads the field again. */
  onFailed(retry: () => void): void;
}

/** People who add no card don't need the card provider. */
const loadField = () =>
  lazy<ComponentType<StripeSetupPaymentProps>>(() =>
    import('./StripeSetupPayment.tsx').then(
      ({ StripeSetupPayment }) => ({ default: StripeSetupPayment }),
      () => ({ default: NotLoaded }),
    ),
  );

function NotLoaded({ onLoadFailed }: StripeSetupPaymentProps) {
  useEffect(onLoadFailed, [onLoadFailed]);
  return null;
}

export function StripeAddCardSlot({ onFailed, ...field }: StripeAddCardSlotProps) {
  const { provider, canAdd } = usePaymentMethodsState();
  const [load, setLoad] = useState(() => ({ count: 0, Field: loadField() }));
  if (provider !== 'STRIPE' || !canAdd) return null;
  const { count, Field } = load;
  const noteFailure = () =>
    onFailed(() => setLoad((before) => ({ count: before.count + 1, Field: loadField() })));
  return (
    <Suspense>
      <Field key={count} {...field} onLoadFailed={noteFailure} />
    </Suspense>
  );
}
