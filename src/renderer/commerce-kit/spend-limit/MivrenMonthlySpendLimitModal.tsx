import { useId, useState } from 'react';
import type { PrepaidWallet } from '../../client/credits/prepaid.ts';
import { amountIssueText, currencyMarkOf, shortAmount } from '../amounts/issueText.ts';
import { useAmountInput } from '../amounts/useAmountInput.ts';
import type { AmountIssue } from '../amounts/validate.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { TextInput } from '../design/controls/TextInput.tsx';
import { Modal } from '../design/modal/Modal.ts';
import { Text } from '../design/Text.tsx';
import { moneyFromUnits } from '../money.ts';
import { useTranslation } from '../texts/translation.tsx';
import { type CreditsDialogProps, CreditsModal } from '../top-up/CreditsModal.tsx';
import { formSubmitHandler } from '../top-up/formSubmit.ts';
import { useWalletRead } from '../top-up/useWalletRead.ts';
import { WalletPending } from '../top-up/WalletPending.tsx';
import { text } from './messages.ts';
import { useMonthlySpendLimitForm } from './useSpendLimitForm.ts';

export function MivrenMonthlySpendLimitModal(dialog: CreditsDialogProps) {
  const [isSaving, setIsSaving] = useState(false);
  return (
    <CreditsModal {...dialog} isBusy={isSaving}>
      <SpendLimit onDone={() => dialog.onOpenChange(false)} onSavingChange={setIsSaving} />
    </CreditsModal>
  );
}

interface SpendLimitProps {
  onDone(): void;
  onSavingChange(isSaving: boolean): void;
}

function SpendLimit(props: SpendLimitProps) {
  const read = useWalletRead();
  // The rule and the limit come together, so neither is known without the other.
  const isUnknown = read.kind === 'ready' && read.wallet.autoTopUpUnknown;
  if (read.kind === 'ready' && !isUnknown) return <SpendLimitForm wallet={read.wallet} {...props} />;
  return (
    <>
      <SpendLimitHeader hideClose={false} />
      <Modal.Body>
        <WalletPending read={read.kind === 'ready' ? { kind: 'error', retry: read.refresh } : read} />
      </Modal.Body>
    </>
  );
}

const SpendLimitHeader = ({ hideClose }: { hideClose: boolean }) => (
  <Modal.Header hideClose={hideClose}>
    <Modal.Title>{useTranslation().t(text.title)}</Modal.Title>
  </Modal.Header>
);

function SpendLimitForm(props: SpendLimitProps & { wallet: PrepaidWallet }) {
  const { t } = useTranslation();
  const form = useMonthlySpendLimitForm(props);
  const { saved, saving } = form.state;
  const isUnavailable = props.wallet.availability.kind === 'unavailable';
  return (
    <form noValidate onSubmit={formSubmitHandler(form.actions.save)}>
      <SpendLimitHeader hideClose={saving !== null} />
      <Modal.Body>
        <MonthlySpendLimitField form={form} />
      </Modal.Body>
      <Modal.Footer>
        <Modal.FooterActions mobileDirection="row">
          {saved ? (
            <Button
              loading={saving === 'off'}
              disabled={saving !== null || isUnavailable}
              onClick={form.actions.removeLimit}
            >
              {t(text.remove)}
            </Button>
          ) : (
            <Button disabled={saving !== null} onClick={props.onDone}>
              {t(text.cancel)}
            </Button>
          )}
          <Button
            type="submit"
            variant="primary"
            loading={saving === 'limit'}
            disabled={saving !== null || isUnavailable}
          >
            {t(text.save)}
          </Button>
        </Modal.FooterActions>
      </Modal.Footer>
    </form>
  );
}

function MonthlySpendLimitField({ form }: { form: ReturnType<typeof useMonthlySpendLimitForm> }) {
  const { t } = useTranslation();
  const { locale } = useCommerce();
  const { value, issue, saving, zeroLimit, currencyCode } = form.state;
  const { setValue, refuseInput } = form.actions;
  const id = useId();
  const field = useAmountInput({ value, onValueChange: setValue, onRefuse: refuseInput });
  const mark = currencyMarkOf(locale, currencyCode);
  const issueText = (found: AmountIssue) => {
    if (found.code === 'AMOUNT_FORMAT' && /\d/.test(value)) return t(text.wholeAmounts);
    return found.code === 'BELOW_MINIMUM'
      ? t(text.belowMinimum, { amount: shortAmount(found.limit, locale) })
      : amountIssueText(found, t, locale, currencyCode);
  };
  const zeroAmount = shortAmount(moneyFromUnits(0, currencyCode), locale);
  const note = issue ? issueText(issue) : zeroLimit ? t(text.zero, { zeroAmount }) : null;
  return (
    <div className="zell-credits-field">
      <Text as="label" size="subtext1" color="secondary" htmlFor={id}>
        {t(text.label)}
      </Text>
      <TextInput
        id={id}
        name="monthlySpendLimit"
        {...field}
        value={value}
        inputMode="decimal"
        autoComplete="off"
        placeholder="0"
        disabled={saving !== null}
        error={issue !== null}
        {...(note && { 'aria-describedby': `${id}-note` })}
        {...(mark.isLeading ? { leading: mark.sign } : { trailing: mark.sign })}
      />
      {note && (
        <Text
          as="p"
          size="subtext2"
          id={`${id}-note`}
          role={issue ? 'alert' : 'status'}
          color={issue ? 'destructive' : 'tertiary'}
        >
          {note}
        </Text>
      )}
    </div>
  );
}
