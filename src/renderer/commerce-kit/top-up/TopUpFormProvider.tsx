import {
  type ReactNode,
  use,
  useCallback,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { AutoTopUp, Money, PrepaidWallet } from '../../client/credits/prepaid.ts';
import { canonicalOf, displayOf } from '../../../foundation/model/payments/amountText.ts';
import { localeNumberSymbols } from '../../../foundation/model/payments/localeNumbers.ts';
import {
  type FieldIssues,
  type TopUpField,
  type TopUpFormValues,
  topUpFormValuesFrom,
} from '../amounts/validate.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { usePrepaidClient } from '../CommerceRoot.tsx';
import { canonicalTextOfMoney, moneyFromCanonicalText, moneySum } from '../money.ts';
import { paymentMethodUnusable } from '../payment-methods/labels.ts';
import { useTranslation } from '../texts/translation.tsx';
import { autoTopUpRulesEqual } from '../wallet/autoTopUp.ts';
import { DueTopUpDialog } from './DueTopUpDialog.tsx';
import {
  actionOf,
  checkForm,
  isRuleChanged,
  isPaidHere,
  isRuleDue,
  performSubmission,
  type TopUpSubmission,
} from './submission.ts';
import {
  defaultAmount,
  suggestedRule,
  type TopUpFailure,
  type TopUpForm,
  TopUpFormContext,
  type TopUpHostProps,
  type TopUpSettled,
  type TopUpView,
} from './topUpForm.ts';
import { useWalletRead } from './useWalletRead.ts';

export interface TopUpFormProviderProps extends Omit<TopUpHostProps, 'renderEmbeddedCheckout'> {
  view: TopUpView;
  onSettled?(settled: TopUpSettled): void;
  onFailed(failure: TopUpFailure): void;
  onSubmittingChange(isSubmitting: boolean): void;
  /** Asks first when a new rule would buy at once. */
  holdDueTopUp?: boolean;
  /** Changes a rule that is only offered so far. */
  ruleDraft?: { rule: AutoTopUp; onApply(rule: AutoTopUp): void } | undefined;
  children: ReactNode;
}

const textFields = ['amount', 'threshold', 'autoTopUpAmount', 'monthlyCap'] as const;

const withTexts = (values: TopUpFormValues, change: (text: string) => string): TopUpFormValues => ({
  ...values,
  ...Object.fromEntries(textFields.map((field) => [field, change(values[field])])),
});

/** The canonical texts that a form begins with. */
function initialValues(
  view: TopUpView,
  wallet: PrepaidWallet | null,
  draft: AutoTopUp | undefined,
): TopUpFormValues {
  if (!wallet) return topUpFormValuesFrom(null, null);
  return view === 'add'
    ? topUpFormValuesFrom(null, defaultAmount(wallet.limits))
    : topUpFormValuesFrom(draft ?? wallet.autoTopUp, null);
}

/** A rule can come with the purchase if none is on and a saved card can pay for what it buys. */
const mayOfferRule = (wallet: PrepaidWallet): boolean =>
  !wallet.autoTopUpUnknown && !wallet.autoTopUp?.enabled && isPaidHere(wallet);

/** Holds what is typed in one view over the credits, and sends it. */
export function TopUpFormProvider(props: TopUpFormProviderProps) {
  const { view, returnUrl, onSettled, onFailed, onSubmittingChange, holdDueTopUp, ruleDraft, children } =
    props;
  const { autoTopUpDefault, onAutoTopUpOfferEligible } = props;
  const { tracker, locale, onToast: toast = () => {} } = useCommerce();
  const { client } = usePrepaidClient();
  const { t } = useTranslation();
  const symbols = localeNumberSymbols(locale);
  const read = useWalletRead();
  const wallet = read.kind === 'ready' ? read.wallet : null;
  const id = useId();

  const [edits, setEdits] = useState<Partial<TopUpFormValues>>({});
  const [amountSource, setAmountSource] = useState('default');
  const [issues, setIssues] = useState<FieldIssues>({});
  const [chosenMethodId, chooseMethod] = useState<string | null>(null);
  /** The default method when the form was opened. Others may change the default while the user looks at the form. */
  const [heldMethodId, holdMethod] = useState<string | null>(null);
  const [offered, setOffered] = useState<AutoTopUp | null>(null);
  const [due, setDue] = useState<TopUpSubmission | null>(null);
  const [submitting, setSubmitting] = useState(false);
  const [end, setEnd] = useState<{ settled: TopUpSettled | null; failure: TopUpFailure | null }>({
    settled: null,
    failure: null,
  });
  /** A second press may come before the first is drawn. */
  const isRunning = useRef(false);
  const currentClient = useRef(client);
  useLayoutEffect(() => {
    currentClient.current = client;
  }, [client]);
  const isDraft = ruleDraft !== undefined;
  useEffect(() => {
    if (!isDraft) tracker.track({ name: 'top_up_view', view });
  }, [tracker, view, isDraft]);

  const values = {
    ...withTexts(initialValues(view, wallet, ruleDraft?.rule), (text) => displayOf(text, symbols)),
    ...edits,
  };
  const canonicalValues = withTexts(values, (text) => canonicalOf(text, symbols));
  const currencyCode = wallet?.balance.currencyCode ?? 'USD';
  // A card that the wallet doesn't list, or not yet, is never replaced by another one: then none is chosen.
  const ownMethodId = chosenMethodId ?? heldMethodId;
  const ownMethod = wallet?.paymentMethods.find((method) =>
    ownMethodId === null ? !paymentMethodUnusable(method) : method.paymentMethodId === ownMethodId,
  );
  if (heldMethodId === null && ownMethod && read.kind === 'ready' && !read.isRevalidating)
    holdMethod(ownMethod.paymentMethodId);
  // All forms of one dialog pay with the same card.
  const around = use(TopUpFormContext);
  const paymentMethod = around ? around.state.paymentMethod : ownMethod;
  const { setPaymentMethod, followDefaultMethod } = around?.actions ?? {
    setPaymentMethod: chooseMethod,
    followDefaultMethod: () => holdMethod(null),
  };
  const autoTopUpOffer =
    view === 'add' && wallet && mayOfferRule(wallet)
      ? { enabled: offered?.enabled ?? autoTopUpDefault === 'on', rule: offered ?? suggestedRule(wallet) }
      : null;
  const isOffered = autoTopUpOffer !== null;
  const noteEligible = useEffectEvent(() => onAutoTopUpOfferEligible?.());
  useEffect(() => {
    if (isOffered) noteEligible();
  }, [isOffered]);
  // Whoever only buys leaves the rule as it is.
  const savedRule = view === 'add' || isDraft ? null : (wallet?.autoTopUp ?? null);

  const purchaseFor = (rule: AutoTopUp): TopUpSubmission => ({ rule, amount: rule.amount, isDue: true });

  /** Pays with what is shown as chosen at the press. */
  const run = async (submission: TopUpSubmission) => {
    if (!wallet || isRunning.current) return;
    isRunning.current = true;
    const { amount, rule } = submission;
    tracker.track({
      name: 'top_up_submitted',
      currencyCode,
      ruleChanged: rule !== undefined,
      action: actionOf(submission),
      ...(amount && { amountMicros: amount.unitMicros, amountSource }),
      ...(autoTopUpDefault && { autoTopUpDefault }),
      ...(amount && autoTopUpOffer && { autoTopUpOffer: fateOfOffer(rule, suggestedRule(wallet)) }),
      ...(rule && {
        ruleThresholdMicros: rule.threshold.unitMicros,
        ruleAmountMicros: rule.amount.unitMicros,
      }),
    });
    setSubmitting(true);
    onSubmittingChange(true);
    const result = await performSubmission(submission, {
      client,
      wallet,
      paymentMethod,
      returnUrl,
      tracker,
      toast,
      t,
    });
    isRunning.current = false;
    // It was about a wallet that is no longer shown.
    if (currentClient.current !== client) return;
    const { settled = null, failure = null, dueRule } = result;
    setDue(dueRule ? purchaseFor(dueRule) : null);
    setEnd({ settled, failure });
    setSubmitting(false);
    onSubmittingChange(false);
    if (failure) onFailed(failure);
    if (settled) onSettled?.(settled);
  };

  const submit = () => {
    if (!wallet || isRunning.current || wallet.availability.kind === 'unavailable') return;
    if (view === 'auto-top-up' && wallet.autoTopUpUnknown) return;
    setEnd({ settled: null, failure: null });
    const checked = checkForm(canonicalValues, { limits: wallet.limits, autoTopUp: savedRule });
    setIssues('issues' in checked ? checked.issues : {});
    if ('issues' in checked) return;
    const { amount, rule } = checked.submission;
    if (ruleDraft) return ruleDraft.onApply(rule ?? { ...ruleDraft.rule, enabled: false });
    if (!amount && !rule) return;
    if (holdDueTopUp && rule && isRuleDue(rule, wallet.balance)) return setDue(purchaseFor(rule));
    const offeredRule = amount && autoTopUpOffer?.enabled ? autoTopUpOffer.rule : null;
    if (!amount || !offeredRule) return void run(checked.submission);
    const purchase = { amount, rule: offeredRule };
    if (isRuleDue(offeredRule, moneySum(wallet.balance, amount))) setDue({ ...purchase, mayBuyAgain: true });
    else void run(purchase);
  };

  const edit = (change: Partial<TopUpFormValues>) => {
    setEdits((before) => ({ ...before, ...change }));
    setIssues({});
  };
  const refuseInput = useCallback(
    (field: TopUpField) => setIssues((before) => ({ ...before, [field]: { code: 'AMOUNT_FORMAT' } })),
    [],
  );
  const fieldId = useMemo(() => (field: string) => `${id}-${field}`, [id]);
  const form: TopUpForm = {
    state: {
      wallet: read,
      values,
      canonicalValues,
      issues,
      submitting,
      paymentMethod,
      autoTopUpOffer,
      ...end,
      buying: canonicalValues.amount !== '',
      ruleChanged: isDraft || isRuleChanged(canonicalValues, savedRule, currencyCode),
    },
    actions: {
      setValue(field, text) {
        edit({ [field]: text });
        if (field === 'amount') setAmountSource('typed');
      },
      refuseInput,
      setPresetAmount(amount: Money) {
        edit({ amount: displayOf(canonicalTextOfMoney(amount), symbols) });
        setAmountSource('preset');
      },
      setPaymentMethod,
      followDefaultMethod,
      setAutoTopUpEnabled: (autoTopUpEnabled) => edit({ autoTopUpEnabled }),
      setHasMonthlyCap: (hasMonthlyCap) => edit({ hasMonthlyCap }),
      setOfferedRule: setOffered,
      submit,
    },
    meta: { view, currencyCode, fieldId },
  };
  return (
    <TopUpFormContext value={form}>
      {children}
      {wallet && (
        <DueTopUpDialog
          purchase={due}
          paymentMethod={isPaidHere(wallet) ? paymentMethod : undefined}
          balance={wallet.balance}
          onConfirm={() => due && void run(due)}
          onDecline={() => due?.mayBuyAgain && void run({ amount: due.amount })}
          onClose={() => setDue(null)}
        />
      )}
    </TopUpFormContext>
  );
}

const fateOfOffer = (held: AutoTopUp | undefined, suggested: AutoTopUp) =>
  held ? (autoTopUpRulesEqual(held, suggested) ? 'kept' : 'edited') : 'off';

/** The amount to buy, once it can be read. */
export const amountOf = ({ state, meta }: TopUpForm): Money | undefined =>
  moneyFromCanonicalText(state.canonicalValues.amount, meta.currencyCode);
