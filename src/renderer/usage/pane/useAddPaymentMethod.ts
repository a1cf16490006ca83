import { useRef, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useBillingPage } from './useBillingPage.ts';

export type AddPaymentMethodResult =
  { kind: 'checkout-opened' } | { kind: 'settled'; ok: boolean; message: string | null };

/** What the payment method is for, as the backend knows it. */
export type PaymentPurpose = 'on-demand';

/** Sends the user to the page on which they add a way to pay. */
export function useAddPaymentMethod(onResult: (result: AddPaymentMethodResult) => void) {
  const { desktop, accountScope } = useClient();
  const openPage = useBillingPage();
  const isRunning = useRef(false);
  const [isOpening, setIsOpening] = useState(false);

  const ask = async (purpose: PaymentPurpose): Promise<AddPaymentMethodResult | null> => {
    const account = accountScope();
    try {
      const answer = await desktop.invokeMivrenDashboardAction({
        action: 'add-payment-method',
        args: { purpose },
      });
      if (account.aborted) return null;
      if (answer.ok || answer.openUrl === undefined)
        return { kind: 'settled', ok: answer.ok, message: answer.message || null };
      openPage(answer.openUrl);
      return { kind: 'checkout-opened' };
    } catch (error) {
      captureError(error, { area: 'settings-usage' });
      return { kind: 'settled', ok: false, message: null };
    }
  };

  return {
    isOpening,
    addPaymentMethod(purpose: PaymentPurpose) {
      if (isRunning.current) return;
      isRunning.current = true;
      setIsOpening(true);
      void ask(purpose).then((result) => {
        isRunning.current = false;
        setIsOpening(false);
        if (result) onResult(result);
      });
    },
  };
}
