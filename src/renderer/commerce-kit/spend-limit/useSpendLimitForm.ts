import { useCallback, useRef, useState } from 'react';
import { UNLIMITED_DOLLARS } from '../../../foundation/model/accounts/spendLimit.ts';
import type { Money, PrepaidWallet } from '../../client/credits/prepaid.ts';
import { canonicalOf, displayOf } from '../../../foundation/model/payments/amountText.ts';
import { localeNumberSymbols } from '../../../foundation/model/payments/localeNumbers.ts';
import type { AmountIssue } from '../amounts/validate.ts';
import { CommerceBusinessError } from '../businessError.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { usePrepaidClient } from '../CommerceRoot.tsx';
import { canonicalTextOfMoney, moneyEqual, moneyFromCanonicalText, moneyFromUnits } from '../money.ts';
import { useTranslation } from '../texts/translation.tsx';
import { text as topUpText } from '../top-up/messages.ts';

const SMALLEST_UNITS = 1;

export type SpendLimitCheck =
  { kind: 'unchanged' } | { kind: 'invalid'; issue: AmountIssue } | { kind: 'ready'; limit: Money };

const formatIssue: SpendLimitCheck = { kind: 'invalid', issue: { code: 'AMOUNT_FORMAT' } };

/** Takes a canonical text. An empty one doesn't remove a saved limit. The backend keeps whole units only. */
function validateSpendLimit(typed: string, saved: Money | null, currencyCode: string): SpendLimitCheck {
  const canonical = typed.trim();
  if (canonical === '') return saved ? formatIssue : { kind: 'unchanged' };
  const limit = moneyFromCanonicalText(canonical, currencyCode);
  if (!limit || limit.unitMicros % 1_000_000 !== 0) return formatIssue;
  const minimum = moneyFromUnits(SMALLEST_UNITS, currencyCode);
  if (limit.unitMicros > 0 && limit.unitMicros < minimum.unitMicros)
    return { kind: 'invalid', issue: { code: 'BELOW_MINIMUM', limit: minimum } };
  // The backend takes `UNLIMITED_DOLLARS` and more for "no limit".
  const maximum = moneyFromUnits(UNLIMITED_DOLLARS - 1, currencyCode);
  if (limit.unitMicros > maximum.unitMicros)
    return { kind: 'invalid', issue: { code: 'ABOVE_MAXIMUM', limit: maximum } };
  return saved && moneyEqual(limit, saved) ? { kind: 'unchanged' } : { kind: 'ready', limit };
}

export interface MonthlySpendLimitFormOptions {
  wallet: PrepaidWallet;
  onDone(): void;
  onSavingChange?(isSaving: boolean): void;
}

export function useMonthlySpendLimitForm({ wallet, onDone, onSavingChange }: MonthlySpendLimitFormOptions) {
  const { client } = usePrepaidClient();
  const { locale, onToast } = useCommerce();
  const { t } = useTranslation();
  const symbols = localeNumberSymbols(locale);
  const [saved] = useState(wallet.monthlySpendLimit);
  const currencyCode = (saved ?? wallet.balance).currencyCode;
  const [value, setText] = useState(() => (saved ? displayOf(canonicalTextOfMoney(saved), symbols) : ''));
  const [hasTyped, setHasTyped] = useState(false);
  const [issue, setIssue] = useState<AmountIssue | null>(null);
  const [saving, setSaving] = useState<'limit' | 'off' | null>(null);
  /** A second press may come before the first is drawn. */
  const isWriting = useRef(false);
  const canonical = canonicalOf(value, symbols);

  const write = async (limit: Money | null) => {
    isWriting.current = true;
    setSaving(limit ? 'limit' : 'off');
    onSavingChange?.(true);
    let isSaved = true;
    try {
      await client.setMonthlySpendLimit(limit);
    } catch (error) {
      isSaved = false;
      const isForbidden = error instanceof CommerceBusinessError && error.code === 'PERMISSION_DENIED';
      const message = t(isForbidden ? topUpText.onlyAdmins : topUpText.requestFailed);
      onToast?.({ kind: 'action-failed', message });
    }
    isWriting.current = false;
    setSaving(null);
    onSavingChange?.(false);
    if (isSaved) onDone();
  };
  const isShut = () => isWriting.current || wallet.availability.kind === 'unavailable';

  return {
    state: {
      saved,
      value,
      currencyCode,
      issue,
      saving,
      zeroLimit: moneyFromCanonicalText(canonical, currencyCode)?.unitMicros === 0,
    },
    actions: {
      refuseInput: useCallback(() => setIssue({ code: 'AMOUNT_FORMAT' }), []),
      setValue(text: string) {
        setText(text);
        setHasTyped(true);
        setIssue(null);
      },
      save() {
        if (isShut()) return;
        // Others may have changed the limit meanwhile: what was typed is to hold in place of theirs.
        const before = hasTyped ? wallet.monthlySpendLimit : saved;
        const check = validateSpendLimit(canonical, before, currencyCode);
        if (check.kind === 'invalid') setIssue(check.issue);
        else if (check.kind === 'unchanged') onDone();
        else void write(check.limit);
      },
      removeLimit() {
        if (isShut() || !saved) return;
        setIssue(null);
        void write(null);
      },
    },
  };
}
