import { isKeyOf } from '../../../foundation/validate/records.ts';
import type { Totals } from '../client/checkoutPath.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { Callout, CalloutAction } from '../design/controls/Callout.tsx';
import { Text } from '../design/Text.tsx';
import { formatMoneyAmount } from '../formatMoney.ts';
import { declineReasonMessage } from '../payment-methods/methodFailureText.ts';
import { useTranslation } from '../texts/translation.tsx';
import type { CheckoutState } from './checkoutState.ts';
import { failureTexts, text } from './messages.ts';
import { EMAIL_REQUIRED, taxIdRefusal } from './refusals.ts';

/** What the buyer pays, and how much of it is tax. */
export function TotalsList({ state, totals }: { state: CheckoutState; totals: Totals | undefined }) {
  const { t } = useTranslation();
  const { locale } = useCommerce();
  const { cart, taxEstimate, taxInclusive } = state;
  if (!cart) return null;
  const { subtotal, tax, total } = totals ?? { total: cart.total };
  const rows = [
    [text.subtotal, subtotal],
    [text.tax, tax],
    [text.total, total],
  ] as const;
  const note =
    !totals && taxEstimate?.status === 'pending'
      ? text.taxPending
      : !totals && taxEstimate?.status === 'error'
        ? text.taxFailed
        : taxInclusive
          ? text.taxIncluded
          : undefined;
  return (
    <div>
      <dl className="zell-checkout-totals">
        {rows.map(
          ([name, money]) =>
            money && [<dt key={name}>{t(name)}</dt>, <dd key="money">{formatMoneyAmount(money, locale)}</dd>],
        )}
      </dl>
      {note && (
        <Text size="subtext2" color="tertiary">
          {t(note)}
        </Text>
      )}
    </div>
  );
}

/** What the buyer waits for, or what went wrong. */
export function CheckoutProgress(props: { state: CheckoutState; platform: string; onApproved(): void }) {
  const { state, platform, onApproved } = props;
  const { status, inAppPurchasePending } = state;
  const { t } = useTranslation();
  if (inAppPurchasePending) return <Callout>{t(text.confirmInStore)}</Callout>;
  if (status === 'polling') return <Callout>{t(text.waitsForBank)}</Callout>;
  if (status === 'requiresAction' && platform === 'ZELL_MONEY')
    return (
      <Callout>
        <span>{t(text.approveInZell)}</span>
        <CalloutAction>
          <Button size="sm" onClick={onApproved}>
            {t(text.haveApproved)}
          </Button>
        </CalloutAction>
      </Callout>
    );
  if (status === 'requiresAction') return <Callout>{t(text.confirmWithBank)}</Callout>;
  const failure = status === 'failed' ? state.error : state.submitRefused;
  // The fields for the email address and the tax id show their own failures.
  if (!failure || failure.code === EMAIL_REQUIRED || taxIdRefusal(failure)) return null;
  const { code, declineReason } = failure;
  const reason =
    declineReason === undefined
      ? t(isKeyOf(failureTexts, code) ? failureTexts[code] : failureTexts.other)
      : declineReasonMessage(declineReason, t);
  return (
    <Callout tone="danger" variant="tint" role="alert">
      {reason}
    </Callout>
  );
}
