import { useState } from 'react';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import type { Money, SavedPaymentMethod } from '../../client/credits/prepaid.ts';
import { shortAmount } from '../amounts/issueText.ts';
import { useCommerce, useCommerceLanguage } from '../CommerceProvider.tsx';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { ConfirmDialog } from '../design/modal/ConfirmDialog.tsx';
import { formatMoneyAmount } from '../formatMoney.ts';
import { moneySum } from '../money.ts';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';
import { MethodBox } from './PayWithSection.tsx';
import type { TopUpSubmission } from './submission.ts';

export interface DueTopUpDialogProps {
  /** Open while there is one. */
  purchase: TopUpSubmission | null;
  paymentMethod: SavedPaymentMethod | undefined;
  balance: Money;
  onConfirm(): void;
  /** The button beside it was pressed. Escape only closes. */
  onDecline(): void;
  onClose(): void;
}

/** Nobody who sets up a rule for later should be surprised by a charge now. */
export function DueTopUpDialog({ purchase, paymentMethod, balance, ...actions }: DueTopUpDialogProps) {
  const { onConfirm, onDecline, onClose } = actions;
  const { t } = useTranslation();
  const { locale } = useCommerce();
  // Keeps its text while it closes.
  const [shown, setShown] = useState({ purchase, balance });
  if (purchase && purchase !== shown.purchase) setShown({ purchase, balance });
  const language = useCommerceLanguage();
  // In a narrow window, it opens right under the pointer that has just pressed Save or Checkout.
  const stillness = usePressGuard({ about: [purchase, paymentMethod?.paymentMethodId] });
  const { amount: paid, rule, mayBuyAgain = false } = shown.purchase ?? {};
  if (!paid || !rule) return null;
  const short = (amount: Money) => shortAmount(amount, locale);
  const [amount, threshold] = [short(rule.amount), short(rule.threshold)];
  const now = formatMoneyAmount(mayBuyAgain ? moneySum(shown.balance, paid) : shown.balance, locale);
  const words = mayBuyAgain
    ? {
        title: t(text.againTitle, { amount }),
        description: t(text.againBody, { amount, threshold, balance: now, paid: short(paid) }),
        confirmLabel: t(text.againConfirm, { amount: short(moneySum(paid, rule.amount)) }),
        cancelLabel: t(text.againDecline, { amount: short(paid) }),
      }
    : {
        title: t(text.dueTitle, { amount }),
        description: t(text.dueBody, { amount, threshold, balance: now }),
        confirmLabel: t(text.dueConfirm),
      };
  return (
    <InPlaceModalContainer>
      {(container) => (
        <ConfirmDialog
          open={purchase !== null}
          onOpenChange={(isOpen) => !isOpen && onClose()}
          container={container}
          {...language}
          {...words}
          description={
            <>
              {words.description}
              {paymentMethod && <MethodBox method={paymentMethod} />}
            </>
          }
          stillness={stillness}
          role="alertdialog"
          // The second press of a double click lands beside the question.
          disablePointerDismissal
          initialFocus="cancel"
          onConfirm={onConfirm}
          onCancel={onDecline}
        />
      )}
    </InPlaceModalContainer>
  );
}
