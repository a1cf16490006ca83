import type { AutoTopUp, Money, PrepaidClient, PrepaidWallet } from '../../client/payments/prepaid.ts';
import { type FieldIssues, type TopUpFormValues, validateTopUpFields } from '../amounts/validate.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { CommerceToast } from '../CommerceProvider.tsx';
import { moneyFromCanonicalText } from '../money.ts';
import type { Translate } from '../texts/i18n.ts';
import type { CommerceTracker } from '../tracker.ts';
import { autoTopUpRulesEqual } from '../wallet/autoTopUp.ts';
import { text } from './messages.ts';
import type { TopUpFailure, TopUpSettled } from './topUpForm.ts';

export interface TopUpSubmission {
  /** Null buys nothing. */
  amount: Money | null;
  /** Only if it is to be written. */
  rule?: AutoTopUp;
  paymentMethodId?: string;
  /** Written once the purchase has succeeded. */
  heldRule?: AutoTopUp;
  /** The rule itself asks for the amount: the service may buy it first. */
  isDue?: boolean;
}

/** The rule as the fields have it. Null while nothing was ever set up; nothing while a text is no amount. */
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
  failure?: TopUpFailure;
  savedRule?: AutoTopUp | null;
}

export interface SubmissionDeps {
  client: PrepaidClient;
  wallet: PrepaidWallet;
  returnUrl: string;
  tracker: Pick<CommerceTracker, 'track'>;
  toast(toast: CommerceToast): void;
  t: Translate;
}

const detailsOf = (error: unknown) =>
  error instanceof CommerceBusinessError
    ? { code: error.code, retriable: error.retriable }
    : { code: 'UNKNOWN', retriable: true };

export const actionOf = ({ amount, rule }: TopUpSubmission) =>
  amount ? 'charge' : rule?.enabled ? 'save-rule' : 'disable-rule';

/** Saves the rule, charges the amount, and says what became of both. Nothing is thrown. */
export async function performSubmission(
  submission: TopUpSubmission,
  deps: SubmissionDeps,
): Promise<SubmissionEnd> {
  const { client, wallet, returnUrl, tracker } = deps;
  const { amount, rule, paymentMethodId = '', heldRule } = submission;
  const paid = amount && { currencyCode: amount.currencyCode, amountMicros: amount.unitMicros };
  const action = actionOf(submission);
  let savedRule: AutoTopUp | null | undefined;
  const saveRule = async () => {
    if (!rule) return;
    const answer = await client.submit({ amount: null, rule, paymentMethodId });
    if (answer.kind === 'rule-saved') savedRule = answer.rule;
  };
  const end = (rest: SubmissionEnd): SubmissionEnd => ({
    ...(savedRule !== undefined && { savedRule }),
    ...rest,
  });

  try {
    if (!amount) {
      await saveRule();
      if (savedRule === undefined) return {};
      sayRuleSaved(savedRule, deps);
      return end({ settled: { kind: 'rule-saved' } });
    }
    const { availability } = wallet;
    if (availability.kind === 'available' && availability.topUpMethod === 'inline-payment-method') {
      await saveRule();
      const handoff = await client.startInlineTopUp(amount, { returnUrl });
      return end({ settled: { kind: 'inline', amount, handoff } });
    }
    if (!paymentMethodId || submission.isDue) await saveRule();
    if (!paymentMethodId)
      throw new CommerceBusinessError(
        'PAYMENT_METHOD_REQUIRED',
        'No saved payment method can pay for this top-up',
        { retriable: false },
      );
    if (submission.isDue && rule && (await hasServiceBought(client, rule))) {
      sayRuleSaved(rule, deps);
      return end({ settled: { kind: 'rule-saved' } });
    }

    const withRule = rule && savedRule === undefined ? { rule } : {};
    const answer = await client.submit({ amount, ...withRule, paymentMethodId });
    if (answer.kind !== 'top-up') return end({});
    if (answer.rule !== undefined) savedRule = answer.rule;
    const { outcome } = answer;
    if (outcome.kind === 'failed') {
      const { code, retriable } = outcome;
      tracker.track({ name: 'top_up_failed', code, retriable, ...paid, action });
      return end({ failure: { kind: 'declined', code, retriable, ruleSaved: savedRule !== undefined } });
    }
    tracker.track({ name: 'top_up_completed', outcome: outcome.kind, ...paid });
    if (heldRule) savedRule = await saveHeldRule(heldRule, outcome.kind, deps);
    return end({ settled: { kind: 'outcome', outcome, balanceBefore: wallet.balance } });
  } catch (error) {
    const details = detailsOf(error);
    tracker.track({ name: 'top_up_failed', ...details, ...paid, action });
    const current = client.peekWallet()?.autoTopUp;
    const ruleSaved =
      savedRule !== undefined || Boolean(rule && current && autoTopUpRulesEqual(rule, current));
    const message = error instanceof Error ? error.message : String(error);
    return end({ failure: { kind: 'error', code: details.code, message, ruleSaved } });
  }
}

function sayRuleSaved(rule: AutoTopUp | null, { toast, t }: SubmissionDeps): void {
  toast(
    rule?.enabled
      ? { kind: 'auto-top-up-enabled', message: t(text.isOn) }
      : { kind: 'auto-top-up-disabled', message: t(text.isOff) },
  );
}

/** With a low balance, the service may have followed a new rule at once. The user agreed to one purchase, not to two. */
async function hasServiceBought(client: PrepaidClient, rule: AutoTopUp): Promise<boolean> {
  await client.invalidateWallet();
  const { balance, history } = await client.fetchWallet();
  return (
    balance.unitMicros >= rule.threshold.unitMicros ||
    history.some(({ kind, status }) => kind === 'auto-purchase' && status === 'pending')
  );
}

/** Gives the rule that holds from now on. */
async function saveHeldRule(
  rule: AutoTopUp,
  afterOutcome: string,
  deps: SubmissionDeps,
): Promise<AutoTopUp | null> {
  const { client, tracker, toast, t } = deps;
  const note = (code: string, retriable: boolean) =>
    tracker.track({ name: 'auto_top_up_rule_failed', code, retriable, origin: 'offer', afterOutcome });
  const now = client.peekWallet();
  const kept = now?.autoTopUp ?? null;
  const report = (code: string, retriable: boolean) => {
    note(code, retriable);
    toast({ kind: 'action-failed', message: t(text.ruleFailed) });
    return kept;
  };
  // The balance is as low as before, and the service would buy once more.
  if (afterOutcome !== 'succeeded') return report('PURCHASE_OPEN', true);
  if (!now || now.autoTopUpUnknown) return report('RULE_UNKNOWN', true);
  if (kept?.enabled) {
    note('RULE_ALREADY_ON', false);
    return kept;
  }
  try {
    const saved = await client.setAutoTopUpRule(rule);
    toast({ kind: 'auto-top-up-enabled', message: t(text.isOn) });
    return saved;
  } catch (error) {
    const { code, retriable } = detailsOf(error);
    return report(code, retriable);
  }
}
