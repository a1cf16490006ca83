import type { ComponentProps, ReactNode } from 'react';
import { PaymentDisplay } from '../payments/PaymentMethodItem.tsx';

interface AmountWithPaymentProps extends ComponentProps<typeof PaymentDisplay> {
  amount: ReactNode;
}

export const AmountWithPayment = ({ amount, payment }: AmountWithPaymentProps) => (
  <>
    {amount}
    <span aria-hidden> · </span>
    <PaymentDisplay payment={payment} />
  </>
);
