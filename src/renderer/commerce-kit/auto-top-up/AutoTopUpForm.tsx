import { type ReactNode, type Ref, useId, useState } from 'react';
import type { PrepaidWallet } from '../../client/credits/prepaid.ts';
import { currencyMarkOf } from '../amounts/issueText.ts';
import type { TopUpField } from '../amounts/validate.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { Callout } from '../design/controls/Callout.tsx';
import { Switch } from '../design/controls/Switch.tsx';
import { TextInput } from '../design/controls/TextInput.tsx';
import { Modal } from '../design/modal/Modal.ts';
import { usePanelParts } from '../design/modal/panelParts.ts';
import { Text } from '../design/Text.tsx';
import { useTranslation } from '../texts/translation.tsx';
import { FieldIssue, TopUpFieldInput, TopUpSubmitButton } from '../top-up/controls.tsx';
import { formSubmitHandler } from '../top-up/formSubmit.ts';
import { text as topUpTexts } from '../top-up/messages.ts';
import { PayWithSection } from '../top-up/PayWithSection.tsx';
import { TopUpFormProvider, type TopUpFormProviderProps } from '../top-up/TopUpFormProvider.tsx';
import { type TopUpSettled, useTopUpForm } from '../top-up/topUpForm.ts';
import { ReadFailure, WalletPending } from '../top-up/WalletPending.tsx';
import { autoTopUpFailureText } from './autoTopUpFailureText.ts';
import { text } from './messages.ts';

export interface AutoTopUpFormProps extends Pick<TopUpFormProviderProps, 'returnUrl' | 'onSubmittingChange'> {
  onClose(): void;
  /** The new rule has bought credits at once. */
  onToppedUp(settled: TopUpSettled): void;
  onBack?(): void;
  titleRef?: Ref<HTMLHeadingElement>;
  /** Changes a rule that is only offered so far. */
  draft?: TopUpFormProviderProps['ruleDraft'];
}

export function AutoTopUpForm(props: AutoTopUpFormProps) {
  const { onClose, onToppedUp, onBack, titleRef, draft, ...form } = props;
  const { onToast, locale } = useCommerce();
  const { t } = useTranslation();
  return (
    <TopUpFormProvider
      view="auto-top-up"
      holdDueTopUp={!draft}
      ruleDraft={draft}
      {...form}
      onSettled={(settled) => (settled.kind === 'rule-saved' ? onClose() : onToppedUp(settled))}
      onFailed={(failure) => {
        // The form itself says that, and offers a way to add a card.
        if (failure.kind === 'error' && failure.code === 'PAYMENT_METHOD_REQUIRED') return;
        onToast?.({ kind: 'action-failed', message: autoTopUpFailureText(failure, locale, t) });
      }}
    >
      <AutoTopUpStep {...{ onClose, onBack, titleRef }} />
    </TopUpFormProvider>
  );
}

interface StepProps {
  onClose(): void;
  onBack: (() => void) | undefined;
  titleRef: Ref<HTMLHeadingElement> | undefined;
}

function AutoTopUpStep({ onClose, onBack, titleRef }: StepProps) {
  const { state } = useTopUpForm();
  const { Body } = usePanelParts();
  const header = <AutoTopUpHeader hideClose={state.submitting} {...{ onBack, titleRef }} />;
  const { wallet } = state;
  if (wallet.kind === 'ready' && !wallet.wallet.autoTopUpUnknown)
    return <RuleForm wallet={wallet.wallet} {...{ header, onClose, onBack }} />;
  return (
    <>
      {header}
      <Body>
        {wallet.kind === 'ready' ? (
          <ReadFailure message={topUpTexts.ruleNotLoaded} retry={wallet.refresh} />
        ) : (
          <WalletPending read={wallet} />
        )}
      </Body>
    </>
  );
}

function AutoTopUpHeader({
  hideClose,
  onBack,
  titleRef,
}: Omit<StepProps, 'onClose'> & { hideClose: boolean }) {
  const { Header, Title, Description } = usePanelParts();
  const { t } = useTranslation();
  return (
    <Header hideClose={hideClose} onBack={hideClose ? undefined : onBack}>
      <Title {...(titleRef && { ref: titleRef, tabIndex: -1 })}>{t(text.title)}</Title>
      <Description>{t(text.description)}</Description>
    </Header>
  );
}

function RuleForm(props: {
  wallet: PrepaidWallet;
  header: ReactNode;
  onClose(): void;
  onBack: (() => void) | undefined;
}) {
  const { wallet, header, onClose, onBack } = props;
  const { state, actions } = useTopUpForm();
  const { Body, Footer } = usePanelParts();
  const { t } = useTranslation();
  const { locale } = useCommerce();
  const [isAdding, setIsAdding] = useState(false);
  const { values, submitting, failure } = state;
  const code = failure?.kind === 'error' ? failure.code : undefined;
  const lacksMethod = code === 'PAYMENT_METHOD_REQUIRED';
  const needsCard = lacksMethod || code === 'PAYMENT_METHOD_NOT_CHOSEN' || failure?.kind === 'declined';
  // Stays true, so that the user sees the card that the next attempt is made with.
  const [hasFailed, setHasFailed] = useState(false);
  if (!hasFailed && needsCard) setHasFailed(true);
  return (
    <form noValidate onSubmit={formSubmitHandler(actions.submit)}>
      {header}
      <Body>
        <SwitchRow
          label={t(text.enabled)}
          checked={values.autoTopUpEnabled}
          onCheckedChange={actions.setAutoTopUpEnabled}
        />
        {values.autoTopUpEnabled && (
          <div className="zell-credits-pair">
            <AutoTopUpAmountInput field="threshold" label={t(text.whenBelow)} />
            <AutoTopUpAmountInput field="autoTopUpAmount" label={t(text.add)} />
          </div>
        )}
        {values.autoTopUpEnabled && !wallet.hasNoMonthlyCap && (
          <>
            <SwitchRow
              label={t(text.hasMonthlyCap)}
              checked={values.hasMonthlyCap}
              onCheckedChange={actions.setHasMonthlyCap}
            />
            {values.hasMonthlyCap && <AutoTopUpAmountInput field="monthlyCap" label={t(text.monthlyCap)} />}
          </>
        )}
        {failure && lacksMethod && !state.paymentMethod && (
          <Callout tone="danger" variant="tint" role="alert">
            {autoTopUpFailureText(failure, locale, t)}
          </Callout>
        )}
        {hasFailed && (
          <PayWithSection
            paymentMethods={wallet.paymentMethods}
            adding={isAdding}
            onAddingChange={setIsAdding}
          />
        )}
      </Body>
      <Footer>
        <Modal.FooterActions mobileDirection="row">
          <Button disabled={submitting} onClick={onBack ?? onClose}>
            {t(text.cancel)}
          </Button>
          <TopUpSubmitButton />
        </Modal.FooterActions>
      </Footer>
    </form>
  );
}

function SwitchRow(props: { label: string; checked: boolean; onCheckedChange(checked: boolean): void }) {
  const { label, ...choice } = props;
  const id = useId();
  const { submitting } = useTopUpForm().state;
  return (
    <div className="zell-credits-switch">
      <Text as="label" htmlFor={id}>
        {label}
      </Text>
      <Switch id={id} {...choice} disabled={submitting} />
    </div>
  );
}

function AutoTopUpAmountInput({ field, label }: { field: TopUpField; label: string }) {
  const { meta } = useTopUpForm();
  const mark = currencyMarkOf(useCommerce().locale, meta.currencyCode);
  return (
    <div className="zell-credits-field">
      <Text as="label" size="subtext1" color="secondary" htmlFor={meta.fieldId(field)}>
        {label}
      </Text>
      <TopUpFieldInput
        field={field}
        render={({ 'aria-invalid': isInvalid, ...input }) => (
          <TextInput
            {...input}
            error={isInvalid === true}
            placeholder="0"
            {...(mark.isLeading ? { leading: mark.sign } : { trailing: mark.sign })}
          />
        )}
      />
      <FieldIssue field={field} />
    </div>
  );
}
