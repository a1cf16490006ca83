import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { mergeEdits } from '../../../foundation/resources/mergeEdits.ts';
import type {
  AutoTopUp,
  Money,
  PrepaidClient,
  PrepaidWallet,
  SavedPaymentMethod,
} from '../../client/credits/prepaid.ts';
import { type FieldIssues, type TopUpFormValues, validateTopUpFields } from '../amounts/validate.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { CommerceToast } from '../CommerceProvider.tsx';
import { moneyFromCanonicalText, moneySum } from '../money.ts';
import { paymentMethodUnusable } from '../payment-methods/labels.ts';
import type { Translate } from '../texts/i18n.ts';
import type { CommerceTracker } from '../tracker.ts';
import { autoTopUpRulesEqual } from '../wallet/autoTopUp.ts';
import { text } from './messages.ts';
import type { TopUpFailure, TopUpSettled } from './topUpForm.ts';

export interface TopUpSubmission {
  /** Null buys nothing. */
  amount: Money | null;
  /** Only if it is to be written: at once, or after the purchase that it comes with has succeeded. */
  rule?: AutoTopUp;
  /** The rule itself asks for the amount. */
  isDue?: boolean;
  /** The user knows that the rule buys again right after this purchase. */
  mayBuyAgain?: boolean;
}

/** Whether a saved payment method pays, and not a page in the browser. */
export const isPaidHere = ({ availability }: PrepaidWallet): boolean =>
  availability.kind === 'available' && availability.topUpMethod === 'saved-payment-method';

export const hasUsableMethod = (methods: readonly SavedPaymentMethod[]): boolean =>
  methods.some((method) => !paymentMethodUnusable(method));

/** Whether the service would follow the rule at once. */
export const isRuleDue = (rule: AutoTopUp, balance: Money): boolean =>
  rule.enabled && balance.unitMicros < rule.threshold.unitMicros;

/** The rule as the fields have it. Null if none was ever set up; undefined while a field holds no amount. */
function ruleOf(values: TopUpFormValues, saved: AutoTopUp | null, currencyCode: string) {
  if (!values.autoTopUpEnabled) return saved && { ...saved, enabled: false };
  const read = (typed: string) => moneyFromCanonicalText(typed.trim(), currencyCode);
  const [threshold, amount] = [read(values.threshold), read(values.autoTopUpAmount)];
  const monthlyCap = values.hasMonthlyCap ? read(values.monthlyCap) : null;
  return threshold && amount && monthlyCap !== undefined
    ? { enabled: true, threshold, amount, monthlyCap }
    : undefined;
}

export function isRuleChanged(
  values: TopUpFormValues,
  saved: AutoTopUp | null,
  currencyCode: string,
): boolean {
  const rule = ruleOf(values, saved, currencyCode);
  return rule === undefined || !autoTopUpRulesEqual(rule, saved);
}

export type CheckedForm = { issues: FieldIssues } | { submission: TopUpSubmission };

/** Takes canonical texts. A rule that is as it was isn't written. */
export function checkForm(
  values: TopUpFormValues,
  { autoTopUp: saved, limits }: Pick<PrepaidWallet, 'autoTopUp' | 'limits'>,
): CheckedForm {
  const issues = validateTopUpFields(values, limits);
  if (Object.keys(issues).length > 0) return { issues };
  const { currencyCode } = limits.minimum;
  const rule = ruleOf(values, saved, currencyCode);
  if (rule?.enabled && rule.threshold.unitMicros >= rule.amount.unitMicros)
    return { issues: { autoTopUpAmount: { code: 'THRESHOLD_NOT_BELOW_AMOUNT' } } };
  const amount = moneyFromCanonicalText(values.amount.trim(), currencyCode) ?? null;
  return { submission: { amount, ...(rule && !autoTopUpRulesEqual(rule, saved) && { rule }) } };
}

export interface SubmissionEnd {
  settled?: TopUpSettled;
  /** Nothing was done: the balance has fallen meanwhile, and the user has to agree to the purchase first. */
  dueRule?: AutoTopUp;
  failure?: TopUpFailure;
}

export interface SubmissionDeps {
  client: PrepaidClient;
  wallet: PrepaidWallet;
  /** What the user sees as chosen. Nothing else pays. */
  paymentMethod: SavedPaymentMethod | undefined;
  returnUrl: string;
  tracker: Pick<CommerceTracker, 'track'>;
  toast(toast: CommerceToast): void;
  t: Translate;
}

const NO_METHOD = 'PAYMENT_METHOD_REQUIRED';

const detailsOf = (error: unknown) =>
  error instanceof CommerceBusinessError
    ? { code: error.code, retriable: error.retriable }
    : { code: 'UNKNOWN', retriable: true };

export const actionOf = ({ amount, rule }: TopUpSubmission) =>
  amount ? 'charge' : rule?.enabled ? 'save-rule' : 'disable-rule';

/**
 * If the rule was on, others may have changed other parts of it since, or have turned it off. Then it mustn't buy again
 * by itself.
 */
function ruleOnNewest(rule: AutoTopUp, seen: AutoTopUp | null, newest: AutoTopUp | null): AutoTopUp {
  if (!seen?.enabled) return rule;
  const merged = mergeEdits(rule, [seen], newest ?? { ...seen, enabled: false });
  const { threshold, amount, monthlyCap } = merged;
  const isBeyondCap = monthlyCap !== null && amount.unitMicros > monthlyCap.unitMicros;
  if (merged.enabled && (threshold.unitMicros >= amount.unitMicros || isBeyondCap))
    throw new Error('The edited rule conflicts with a newer change to it');
  return merged;
}

async function readAfresh(client: PrepaidClient): Promise<PrepaidWallet> {
  await client.invalidateWallet({ withSettings: true });
  return client.fetchWallet();
}

/**
 * Charges the amount, then saves the rule, and says what became of both. Nothing is thrown. A service may follow a saved
 * rule at once: with the rule first, a low balance would be paid for twice.
 */
export async function performSubmission(
  submission: TopUpSubmission,
  deps: SubmissionDeps,
): Promise<SubmissionEnd> {
  const { client, wallet, paymentMethod, returnUrl, tracker } = deps;
  const { amount, isDue } = submission;
  let { rule } = submission;
  const paid = amount && { currencyCode: amount.currencyCode, amountMicros: amount.unitMicros };
  const action = actionOf(submission);
  let held: Pick<TopUpFailure, 'savedRule'> = {};

  try {
    if (rule && (isDue || !amount)) {
      const now = rule.enabled ? await readAfresh(client) : null;
      if (now?.autoTopUpUnknown) throw new Error('The current rule is unknown');
      if (now) rule = ruleOnNewest(rule, wallet.autoTopUp, now.autoTopUp);
      if (!now || !isRuleDue(rule, now.balance)) {
        sayRuleSaved(await client.setAutoTopUpRule(rule), deps);
        return { settled: { kind: 'rule-saved' } };
      }
      if (autoTopUpRulesEqual(rule, now.autoTopUp)) held = { savedRule: rule };
      const running = now.history.find(
        ({ kind, status }) => kind === 'auto-purchase' && status === 'pending',
      );
      if (running) {
        const outcome = { kind: 'processing', amount: running.amount, reference: running.id } as const;
        await saveRuleAfter(outcome.kind, { ...submission, rule }, deps);
        return { settled: { kind: 'outcome', outcome, balanceBefore: now.balance } };
      }
      if (!amount) return { dueRule: rule };
    }
    if (!amount) return {};
    const { availability } = wallet;
    if (availability.kind === 'available' && availability.topUpMethod === 'inline-payment-method') {
      const handoff = await client.startInlineTopUp(amount, { returnUrl });
      await saveRuleAfter('inline', { ...submission, rule }, deps);
      return { settled: { kind: 'inline', amount, handoff } };
    }
    if (!paymentMethod)
      throw new CommerceBusinessError(NO_METHOD, 'No saved payment method is chosen for this top-up', {
        retriable: false,
      });

    const { paymentMethodId } = paymentMethod;
    const answer = await client.submit({ amount, paymentMethodId });
    if (answer.kind !== 'top-up') return {};
    const { outcome } = answer;
    if (outcome.kind === 'failed') {
      const { code, retriable } = outcome;
      tracker.track({ name: 'top_up_failed', code, retriable, ...paid, action });
      return { failure: { kind: 'declined', code, retriable, ...held } };
    }
    tracker.track({ name: 'top_up_completed', outcome: outcome.kind, ...paid });
    await saveRuleAfter(outcome.kind, { ...submission, rule }, deps);
    return { settled: { kind: 'outcome', outcome, balanceBefore: wallet.balance } };
  } catch (error) {
    const details = detailsOf(error);
    if (details.code === NO_METHOD) {
      // The card may have been removed elsewhere, or be missing from an old list: the user can choose from what is
      // left.
      const { paymentMethods } = await readAfresh(client).catch(() => wallet);
      const isThere = paymentMethods.some((one) => one.paymentMethodId === paymentMethod?.paymentMethodId);
      if (!isThere && hasUsableMethod(paymentMethods)) details.code = 'PAYMENT_METHOD_NOT_CHOSEN';
    }
    tracker.track({ name: 'top_up_failed', ...details, ...paid, action });
    const message = error instanceof Error ? error.message : String(error);
    return { failure: { kind: 'error', code: details.code, message, ...held } };
  }
}

function sayRuleSaved(rule: AutoTopUp | null, { toast, t }: SubmissionDeps): void {
  toast(
    rule?.enabled
      ? { kind: 'auto-top-up-enabled', message: t(text.isOn) }
      : { kind: 'auto-top-up-disabled', message: t(text.isOff) },
  );
}

/** Money has moved by now, so whatever fails here is only reported. */
async function saveRuleAfter(
  afterOutcome: string,
  { rule, isDue, mayBuyAgain }: TopUpSubmission,
  deps: SubmissionDeps,
): Promise<void> {
  if (!rule) return;
  const { client, wallet, tracker, toast, t } = deps;
  const origin = isDue ? 'auto-top-up' : 'offer';
  const note = (code: string, retriable: boolean) =>
    tracker.track({ name: 'auto_top_up_rule_failed', code, retriable, origin, afterOutcome });
  const report = (code: string, retriable: boolean, message: MessageId) => {
    note(code, retriable);
    toast({ kind: 'action-failed', message: t(message) });
  };
  // The balance is as low as before, and the service would buy once more.
  if (afterOutcome !== 'succeeded')
    return report('PURCHASE_OPEN', true, wallet.autoTopUp?.enabled ? text.changeWaits : text.ruleWaits);
  try {
    const now = await readAfresh(client);
    if (now.autoTopUpUnknown) return report('RULE_UNKNOWN', true, text.ruleFailed);
    if (now.autoTopUp?.enabled && !isDue) return note('RULE_ALREADY_ON', false);
    // The user agreed to one purchase more at most.
    const balance = mayBuyAgain ? moneySum(now.balance, rule.amount) : now.balance;
    if (isRuleDue(rule, balance)) return report('RULE_DUE', true, text.ruleStillDue);
    sayRuleSaved(await client.setAutoTopUpRule(rule), deps);
  } catch (error) {
    const { code, retriable } = detailsOf(error);
    report(code, retriable, text.ruleFailed);
  }
}
