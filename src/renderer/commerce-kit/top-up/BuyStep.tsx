import { type Ref, useState } from 'react';
import type { PrepaidWallet } from '../../client/credits/prepaid.ts';
import { Callout } from '../design/controls/Callout.tsx';
import { usePanelParts } from '../design/modal/panelParts.ts';
import { useTranslation } from '../texts/translation.tsx';
import { TopUpAmountField } from './AmountField.tsx';
import { TopUpPresets, TopUpSubmitButton } from './controls.tsx';
import { formSubmitHandler } from './formSubmit.ts';
import { text } from './messages.ts';
import { AutoTopUpOfferSummary } from './offer.tsx';
import { PayWithSection } from './PayWithSection.tsx';
import { SettledResult } from './settled.tsx';
import { isPaidHere } from './submission.ts';
import { type TopUpHostProps, useTopUpForm } from './topUpForm.ts';
import { WalletPending } from './WalletPending.tsx';

export interface TopUpBuyStepProps extends Pick<TopUpHostProps, 'renderEmbeddedCheckout'> {
  setUpRef: Ref<HTMLButtonElement>;
  /** Opens the rule that holds already. */
  onSetUp(): void;
  /** Opens the rule that would come with the purchase. */
  onEditOffer(): void;
  onDone(): void;
}

export function TopUpBuyStep({ onDone, renderEmbeddedCheckout, ...form }: TopUpBuyStepProps) {
  const { settled, wallet, submitting } = useTopUpForm().state;
  const { Header, Title, Body } = usePanelParts();
  const { t } = useTranslation();
  // If the balance is known, the dialog itself focuses the amount, once it has noted what had the focus before.
  const [hasWaited] = useState(wallet.kind !== 'ready');
  if (settled && settled.kind !== 'rule-saved')
    return <SettledResult {...{ settled, onDone, renderEmbeddedCheckout }} />;
  const header = (
    <Header hideClose={submitting}>
      <Title>{t(text.buyCredits)}</Title>
    </Header>
  );
  if (wallet.kind === 'ready')
    return <BuyForm {...form} wallet={wallet.wallet} header={header} autoFocus={hasWaited} />;
  return (
    <>
      {header}
      <Body>
        <WalletPending read={wallet} />
      </Body>
    </>
  );
}

type BuyFormProps = Omit<TopUpBuyStepProps, 'onDone' | 'renderEmbeddedCheckout'> & {
  wallet: PrepaidWallet;
  header: React.ReactNode;
  autoFocus: boolean;
};

function BuyForm({ wallet, header, autoFocus, setUpRef, onSetUp, onEditOffer }: BuyFormProps) {
  const { state, actions } = useTopUpForm();
  const { Body, Footer } = usePanelParts();
  const { t } = useTranslation();
  const [rolls, setRolls] = useState(false);
  const [adding, setAdding] = useState(false);
  const { availability, autoTopUp, paymentMethods } = wallet;
  const paysHere = isPaidHere(wallet);
  const { submitting, autoTopUpOffer } = state;
  const rule = autoTopUpOffer ?? (autoTopUp?.enabled ? { enabled: true, rule: autoTopUp } : null);
  return (
    <form noValidate onSubmit={formSubmitHandler(actions.submit)}>
      {header}
      <Body>
        <TopUpAmountField roll={rolls} autoFocus={autoFocus} onAmountEdited={() => setRolls(false)} />
        <div role="group" aria-label={t(text.amounts)} className="zell-credits-presets">
          <TopUpPresets>
            {({ amount, label, selected, disabled, select }) => (
              <button
                key={amount.unitMicros}
                type="button"
                aria-pressed={selected}
                disabled={disabled}
                onClick={() => {
                  setRolls(true);
                  select();
                }}
              >
                {label}
              </button>
            )}
          </TopUpPresets>
        </div>
        {availability.kind === 'unavailable' && <Callout role="status">{t(text.unavailable)}</Callout>}
        {paysHere && (
          <PayWithSection paymentMethods={paymentMethods} adding={adding} onAddingChange={setAdding} />
        )}
        {paysHere && rule && (
          <AutoTopUpOfferSummary
            offer={rule}
            editRef={setUpRef}
            disabled={submitting}
            onEdit={autoTopUpOffer ? onEditOffer : onSetUp}
          />
        )}
      </Body>
      <Footer>
        <TopUpSubmitButton fullWidth />
      </Footer>
    </form>
  );
}
