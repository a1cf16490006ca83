import { useState } from 'react';
import type { AutoTopUp, Money } from '../../client/payments/prepaid.ts';
import { shortAmount } from '../amounts/issueText.ts';
import { useCommerce, useCommerceLanguage } from '../CommerceProvider.tsx';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { ConfirmDialog } from '../design/modal/ConfirmDialog.tsx';
import { formatMoneyAmount } from '../formatMoney.ts';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';

export interface DueTopUpDialogProps {
  /** Open while there is one. */
  rule: AutoTopUp | null;
  balance: Money;
  onConfirm(): void;
  onCancel(): void;
}

/** Nobody who sets up a rule for later should be surprised by a charge now. */
export function DueTopUpDialog({ rule, balance, onConfirm, onCancel }: DueTopUpDialogProps) {
  const { t } = useTranslation();
  const { locale } = useCommerce();
  // While it closes, it says what it said.
  const [shown, setShown] = useState(rule);
  if (rule && rule !== shown) setShown(rule);
  const amounts = shown && {
    amount: shortAmount(shown.amount, locale),
    threshold: shortAmount(shown.threshold, locale),
    balance: formatMoneyAmount(balance, locale),
  };
  const language = useCommerceLanguage();
  if (!amounts) return null;
  return (
    <InPlaceModalContainer>
      {(container) => (
        <ConfirmDialog
          open={rule !== null}
          onOpenChange={(isOpen) => !isOpen && onCancel()}
          container={container}
          {...language}
          role="alertdialog"
          title={t(text.dueTitle, amounts)}
          description={t(text.dueBody, amounts)}
          confirmLabel={t(text.dueConfirm)}
          initialFocus="cancel"
          onConfirm={onConfirm}
        />
      )}
    </InPlaceModalContainer>
  );
}
