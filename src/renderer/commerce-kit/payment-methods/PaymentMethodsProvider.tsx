import { createContext, type ReactNode, use, useRef, useState } from 'react';
import { TEST_CARDS_KEY } from '../../../foundation/model/payments/testCards.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { AttachRequest, SavedPaymentMethod } from '../../client/credits/prepaid.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { CommerceBusinessError } from '../businessError.ts';
import { isRefusal, rulesOutEarlierRequest } from '../checkout/refusals.ts';
import { attachCard, sendUntilConfirmed } from './attachCard.ts';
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
const collecting: AddAttempt = { status: 'collecting', makeDefault: false };
const idle: AddAttempt = { status: 'idle', makeDefault: false };

export interface PaymentMethodsProviderProps {
  mode?: PaymentMethodsMode;
  teamId?: string | undefined;
  disabled?: boolean;
  /**
   * A payment method was added, removed or made the default. Until the promise resolves, the change counts as under
   * way: whoever sees its end may go on to pay at once. Also called after a failure, since the change may have been
   * made.
   */
  onRosterChange?(change: { addedId?: string }): Promise<void> | void;
  /** While something runs, the dialog around has to stay. */
  onPendingChange?(isPending: boolean): void;
  onFixed?(paymentMethodId: string): void;
  /** For a view that decides by itself whether a card is being added. */
  addOpen?: boolean | undefined;
  onAddOpenChange?(isOpen: boolean): void;
  /** Says which methods can be removed, in place of what the view around this one says. */
  removal?: RemovalSettings | undefined;
  children: ReactNode;
}

export interface RemovalSettings {
  mayRemove(method: SavedPaymentMethod, all: readonly SavedPaymentMethod[]): boolean;
}
const RemovalContext = createContext<RemovalSettings>({ mayRemove: () => true });

/** Changes the payment methods, one thing at a time, and says how that goes. */
export function PaymentMethodsProvider(props: PaymentMethodsProviderProps) {
  const { mode = 'manage', teamId, disabled = false, addOpen, children } = props;
  const { onRosterChange, onPendingChange, onFixed, onAddOpenChange } = props;
  const { client } = useCommerce();
  const { paymentMethods } = usePaymentMethods({ provider: CARD_PROVIDER, teamId });
  const { publishableKey } = useStripePublishableKey();
  const [attempts, setAttempts] = useState<PaymentMethodsState['attempts']>({});
  const [add, setAdd] = useState<AddAttempt>(idle);
  const [wasAddOpen, setWasAddOpen] = useState<boolean>();
  const [collectorReady, setCollectorReady] = useState(false);
  const [setupHandlers] = useState(createSetupHandlerRegistry);
  /** The key of the one renewal that is to be paid, whichever card pays it in the end. */
  const renewalKey = useRef<string>(undefined);
  /** The new card as it was sent first. It outlives a lost answer, since the card may be saved by then. */
  const sentCard = useRef<AttachRequest>(undefined);
  /** A second press may come before the first is drawn. */
  const isBusy = useRef(false);
  const inherited = use(RemovalContext);
  const removal = props.removal ?? inherited;

  if (addOpen !== wasAddOpen) {
    setWasAddOpen(addOpen);
    if (addOpen !== undefined && !isRunning(add)) setAdd(addOpen ? collecting : idle);
  }
  const changeAdd = (isOpen: boolean) => {
    if (addOpen === undefined) setAdd(isOpen ? collecting : idle);
    onAddOpenChange?.(isOpen);
  };
  const ofCard = (paymentMethodId: string) => ({
    provider: CARD_PROVIDER,
    paymentMethodId,
    ...(teamId && { teamId }),
  });
  const takeHandler = async () => {
    const handler = await setupHandlers.whenRegistered(HANDLER_WAIT_MS);
    if (handler) return handler;
    throw new CommerceBusinessError('CARD_ENTRY_MISSING', 'No card form is available', { retriable: true });
  };
  const payRenewal = async (id: string) => {
    renewalKey.current ??= crypto.randomUUID();
    const request = { paymentMethodId: id, idempotencyKey: renewalKey.current };
    try {
      await sendUntilConfirmed(() => client.payFailedRenewal(request), {
        handler: { handleAction: async (action) => (await takeHandler()).handleAction(action) },
        onAction: () => setAttempt(id, { kind: 'fix', status: 'requires-action' }),
      });
    } catch (error) {
      // After a card that was declined, the next one is another payment.
      if (error instanceof CommerceBusinessError && error.declineReason) renewalKey.current = undefined;
      throw error;
    }
  };

  const setAttempt = (id: string, attempt: MethodAttempt | undefined) =>
    setAttempts((all) => ({ ...all, [id]: attempt }));
  const runAlone = async (work: () => Promise<void>) => {
    if (isBusy.current) return;
    isBusy.current = true;
    onPendingChange?.(true);
    try {
      await work();
    } finally {
      isBusy.current = false;
      onPendingChange?.(false);
    }
  };
  const perform = async (id: string, kind: MethodAttempt['kind'], work: () => Promise<unknown>) => {
    setAttempt(id, { kind, status: 'submitting' });
    try {
      await work();
    } catch (error) {
      setAttempt(id, { kind, status: 'failed', error });
      return void onRosterChange?.({});
    }
    await onRosterChange?.({});
    setAttempt(id, kind === 'fix' ? { kind, status: 'fixed' } : undefined);
    if (kind === 'fix') onFixed?.(id);
  };
  const change = (...step: Parameters<typeof perform>) => void runAlone(() => perform(...step));
  const progressAdd = (status: AddAttempt['status'], error?: unknown) =>
    setAdd(({ makeDefault }) => ({ status, makeDefault, ...(error !== undefined && { error }) }));

  const actions: PaymentMethodsState['actions'] = {
    setDefault: (id) => change(id, 'default', () => client.setDefaultPaymentMethod(ofCard(id))),
    openRemove: (id) => setAttempt(id, { kind: 'remove', status: 'confirming' }),
    // Both buttons close the dialog, and closing it after a confirmation mustn't take the removal back.
    cancelRemove: (id) =>
      setAttempts((all) => (all[id]?.status === 'confirming' ? { ...all, [id]: undefined } : all)),
    confirmRemove: (id) => change(id, 'remove', () => client.removePaymentMethod(ofCard(id))),
    chooseForRenewal: (id) => change(id, 'fix', () => payRenewal(id)),
    openAdd: () => changeAdd(true),
    closeAdd: () => changeAdd(false),
    submitAdd: ({ billingAddress }) =>
      void runAlone(async () => {
        progressAdd('submitting');
        const billed = { ...(billingAddress && { billingAddress }) };
        let addedId: string;
        try {
          const handler = await takeHandler();
          const card = await handler.resolvePaymentMethod(billed);
          if (card === 'invalid') return progressAdd('collecting');
          const { makeDefault } = add;
          const idempotencyKey = crypto.randomUUID();
          const sent = (sentCard.current ??= { ...card, ...billed, makeDefault, idempotencyKey });
          addedId = await attachCard(sent, {
            attach: (request) =>
              client.attachPaymentMethod({ ...request, ...ofCard(request.paymentMethodId) }),
            handler,
            onAction: () => progressAdd('requires-action'),
          }).catch((error: unknown) => {
            if (isRefusal(error) && rulesOutEarlierRequest(error)) sentCard.current = undefined;
            throw error;
          });
          // What was changed in the form since then.
          if (!structuralEquals(billingAddress, sent.billingAddress))
            await client.setPaymentMethodBillingAddress({ ...ofCard(addedId), ...billed });
          if (makeDefault && !sent.makeDefault) await client.setDefaultPaymentMethod(ofCard(addedId));
        } catch (error) {
          progressAdd('failed', error);
          return void onRosterChange?.({});
        }
        sentCard.current = undefined;
        await onRosterChange?.({ addedId });
        progressAdd('added');
        onAddOpenChange?.(false);
        // The button said “Use this card”, as those of the saved ones do.
        if (mode === 'fix' && client.servesFailedRenewals)
          await perform(addedId, 'fix', () => payRenewal(addedId));
      }),
    setAddMakeDefault: (makeDefault) => setAdd((before) => ({ ...before, makeDefault })),
    setCollectorReady,
    noteOtherCard() {
      sentCard.current = undefined;
    },
  };

  const isWorking =
    isRunning(add) || Object.values(attempts).some((attempt) => attempt && isRunning(attempt));
  return (
    <RemovalContext value={removal}>
      <PaymentMethodsContext
        value={{
          provider: CARD_PROVIDER,
          teamId,
          mode,
          paymentMethods,
          attempts,
          add,
          collectorReady,
          publishableKey,
          setupHandlers,
          actions,
          busy: disabled || isWorking,
          canSetDefault: client.servesPaymentMethodChanges,
          canRemove: (method) =>
            client.servesPaymentMethodChanges && removal.mayRemove(method, paymentMethods),
          canFix: client.servesFailedRenewals,
          canAdd: publishableKey === TEST_CARDS_KEY,
        }}
      >
        {children}
      </PaymentMethodsContext>
    </RemovalContext>
  );
}
