import { type ReactNode, useRef, useState } from 'react';
import { TEST_CARDS_KEY } from '../../../foundation/model/payments/testCards.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { CommerceBusinessError } from '../businessError.ts';
import { attachCard } from './attachCard.ts';
import { CARD_PROVIDER, usePaymentMethods, useStripePublishableKey } from './hooks.ts';
import { createSetupHandlerRegistry } from './setupHandler.ts';
import {
  type AddAttempt,
  isRunning,
  type MethodAttempt,
  PaymentMethodsContext,
  type PaymentMethodsMode,
  type PaymentMethodsState,
} from './state.ts';

const HANDLER_WAIT_MS = 10_000;

export interface PaymentMethodsProviderProps {
  mode?: PaymentMethodsMode;
  /** A payment method was added, removed or made the default. Also after a failure, which may have done it. */
  onRosterChange?(change: { addedId?: string }): void;
  /** While something runs, the dialog around has to stay. */
  onPendingChange?(isPending: boolean): void;
  onFixed?(paymentMethodId: string): void;
  children: ReactNode;
}

/** Changes the payment methods, one thing at a time, and says how that goes. */
export function PaymentMethodsProvider(props: PaymentMethodsProviderProps) {
  const { mode = 'manage', onRosterChange, onPendingChange, onFixed, children } = props;
  const { client } = useCommerce();
  const { paymentMethods } = usePaymentMethods({ provider: CARD_PROVIDER });
  const { publishableKey } = useStripePublishableKey();
  const [attempts, setAttempts] = useState<PaymentMethodsState['attempts']>({});
  const [add, setAdd] = useState<AddAttempt>({ status: 'idle', makeDefault: false });
  const [collectorReady, setCollectorReady] = useState(false);
  const [setupHandlers] = useState(createSetupHandlerRegistry);
  /** A second press may come before the first is drawn. */
  const isBusy = useRef(false);

  const setAttempt = (id: string, attempt: MethodAttempt | undefined) =>
    setAttempts((all) => ({ ...all, [id]: attempt }));
  const runAlone = async (work: () => Promise<void>) => {
    if (isBusy.current) return;
    isBusy.current = true;
    onPendingChange?.(true);
    await work();
    isBusy.current = false;
    onPendingChange?.(false);
  };
  const change = (id: string, kind: MethodAttempt['kind'], work: () => Promise<unknown>) =>
    void runAlone(async () => {
      setAttempt(id, { kind, status: 'submitting' });
      try {
        await work();
        setAttempt(id, kind === 'fix' ? { kind, status: 'fixed' } : undefined);
        if (kind === 'fix') onFixed?.(id);
      } catch (error) {
        setAttempt(id, { kind, status: 'failed', error });
      }
      onRosterChange?.({});
    });
  const progressAdd = (status: AddAttempt['status'], error?: unknown) =>
    setAdd(({ makeDefault }) => ({ status, makeDefault, ...(error !== undefined && { error }) }));

  const actions: PaymentMethodsState['actions'] = {
    setDefault: (id) =>
      change(id, 'default', () =>
        client.setDefaultPaymentMethod({ provider: CARD_PROVIDER, paymentMethodId: id }),
      ),
    openRemove: (id) => setAttempt(id, { kind: 'remove', status: 'confirming' }),
    // The dialog closes with either button, and its own would otherwise take the removal back.
    cancelRemove: (id) =>
      setAttempts((all) => (all[id]?.status === 'confirming' ? { ...all, [id]: undefined } : all)),
    confirmRemove: (id) =>
      change(id, 'remove', () =>
        client.removePaymentMethod({ provider: CARD_PROVIDER, paymentMethodId: id }),
      ),
    chooseForRenewal: (id) => change(id, 'fix', () => client.payFailedRenewal({ paymentMethodId: id })),
    openAdd: () => setAdd({ status: 'collecting', makeDefault: false }),
    closeAdd: () => progressAdd('idle'),
    submitAdd: ({ billingAddress }) =>
      void runAlone(async () => {
        progressAdd('submitting');
        try {
          const handler = await setupHandlers.whenRegistered(HANDLER_WAIT_MS);
          if (!handler)
            throw new CommerceBusinessError('CARD_ENTRY_MISSING', 'No card can be entered', {
              retriable: true,
            });
          const card = await handler.resolvePaymentMethod({ billingAddress });
          if (card === 'invalid') return progressAdd('collecting');
          const addedId = await attachCard(
            { ...card, billingAddress, makeDefault: add.makeDefault },
            {
              attach: (request) => client.attachPaymentMethod({ ...request, provider: CARD_PROVIDER }),
              handler,
              onAction: () => progressAdd('requires-action'),
            },
          );
          progressAdd('added');
          onRosterChange?.({ addedId });
        } catch (error) {
          progressAdd('failed', error);
          onRosterChange?.({});
        }
      }),
    setAddMakeDefault: (makeDefault) => setAdd((before) => ({ ...before, makeDefault })),
    setCollectorReady,
  };

  return (
    <PaymentMethodsContext
      value={{
        ...{ mode, paymentMethods, attempts, add, collectorReady, publishableKey, setupHandlers, actions },
        busy: isRunning(add) || Object.values(attempts).some((attempt) => attempt?.status === 'submitting'),
        canSetDefault: client.servesPaymentMethodChanges,
        canRemove: client.servesPaymentMethodChanges,
        canFix: client.servesFailedRenewals,
        canAdd: publishableKey === TEST_CARDS_KEY,
      }}
    >
      {children}
    </PaymentMethodsContext>
  );
}
