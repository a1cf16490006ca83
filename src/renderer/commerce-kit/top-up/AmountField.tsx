import type { ComponentProps } from 'react';
import { currencyMarkOf } from '../amounts/issueText.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { NumberFlow } from '../design/number-flow/NumberFlow.tsx';
import { moneyFromUnits, moneyToMinorUnits } from '../money.ts';
import { useTranslation } from '../texts/translation.tsx';
import { FieldIssue, TopUpFieldInput } from './controls.tsx';
import { text } from './messages.ts';
import { amountOf } from './TopUpFormProvider.tsx';
import { useTopUpForm } from './topUpForm.ts';

export interface TopUpAmountFieldProps {
  /** The amount was chosen, not typed: its figures roll. */
  roll: boolean;
  autoFocus: boolean;
  onAmountEdited(): void;
}

export function TopUpAmountField({ roll, autoFocus, onAmountEdited }: TopUpAmountFieldProps) {
  const form = useTopUpForm();
  const { currencyCode } = form.meta;
  const { locale } = useCommerce();
  const { t } = useTranslation();
  return (
    <div className="zell-credits-amount-place">
      <TopUpFieldInput
        field="amount"
        render={({ onChange, ...input }) => (
          <LargeAmountInput
            {...input}
            autoFocus={autoFocus}
            aria-label={t(text.amount)}
            mark={currencyMarkOf(locale, currencyCode)}
            locale={locale}
            amount={(amountOf(form)?.unitMicros ?? 0) / 1_000_000}
            fractionDigits={fractionDigitsOf(currencyCode)}
            roll={roll}
            onChange={(event) => {
              onAmountEdited();
              onChange?.(event);
            }}
          />
        )}
      />
      <FieldIssue field="amount" />
    </div>
  );
}

const fractionDigitsOf = (currencyCode: string): number =>
  String(moneyToMinorUnits(moneyFromUnits(1, currencyCode))).length - 1;

interface LargeAmountInputProps extends ComponentProps<'input'> {
  mark: { sign: string; isLeading: boolean };
  locale: string;
  amount: number;
  fractionDigits: number;
  roll: boolean;
}

/** The figures of a chosen amount roll in the place of the field's own text, which they cover exactly. */
function LargeAmountInput({ mark, locale, amount, fractionDigits, roll, ...input }: LargeAmountInputProps) {
  const sign = <span aria-hidden>{mark.sign}</span>;
  const minimumFractionDigits = Number.isInteger(amount) ? 0 : fractionDigits;
  return (
    <label className="zell-credits-amount" data-rolls={roll || undefined}>
      {mark.isLeading && sign}
      <span className="zell-credits-figures">
        <input type="text" placeholder="0" {...input} />
        <NumberFlow
          aria-hidden
          value={amount}
          locales={locale}
          format={{ minimumFractionDigits, maximumFractionDigits: fractionDigits }}
          animated={roll}
        />
      </span>
      {!mark.isLeading && sign}
    </label>
  );
}
