import { useRef, useState } from 'react';
import { AutoTopUpForm } from '../auto-top-up/AutoTopUpForm.tsx';
import { useCommerce } from '../CommerceProvider.tsx';
import { usePanelParts } from '../design/modal/panelParts.ts';
import { useTranslation } from '../texts/translation.tsx';
import { TopUpBuyStep } from './BuyStep.tsx';
import { topUpFailureText } from './topUpFailureText.ts';
import { SettledResult } from './settled.tsx';
import { TopUpFormProvider } from './TopUpFormProvider.tsx';
import { type TopUpHostProps, type TopUpSettled, type TopUpView, useTopUpForm } from './topUpForm.ts';

type TopUpPanelStep = 'buy' | 'auto-top-up' | 'offered-rule';

export interface TopUpPanelProps extends TopUpHostProps {
  onDone(): void;
  onSubmittingChange(isSubmitting: boolean): void;
  onViewChange(view: TopUpView): void;
}

export function TopUpPanel({ onDone, onSubmittingChange, onViewChange, ...host }: TopUpPanelProps) {
  const { renderEmbeddedCheckout, ...offer } = host;
  const { Surface, swapStep } = usePanelParts();
  const { onToast } = useCommerce();
  const { t } = useTranslation();
  const [step, setStep] = useState<TopUpPanelStep>('buy');
  const [settled, setSettled] = useState<TopUpSettled | null>(null);
  const setUp = useRef<HTMLButtonElement>(null);
  const title = useRef<HTMLHeadingElement>(null);

  const go = (next: TopUpPanelStep) => {
    onViewChange(next === 'buy' ? 'add' : 'auto-top-up');
    swapStep(
      () => setStep(next),
      () => (next === 'buy' ? setUp : title).current,
    );
  };
  const ruleStep = {
    titleRef: title,
    onBack: () => go('buy'),
    onClose: onDone,
    onToppedUp: setSettled,
    returnUrl: host.returnUrl,
    onSubmittingChange,
  };
  if (settled && settled.kind !== 'rule-saved')
    return (
      <Surface>
        <SettledResult {...{ settled, onDone, renderEmbeddedCheckout }} />
      </Surface>
    );
  return (
    <Surface>
      <TopUpFormProvider
        view="add"
        {...offer}
        onSubmittingChange={onSubmittingChange}
        onFailed={(failure) => onToast?.({ kind: 'action-failed', message: topUpFailureText(failure, t) })}
      >
        {step === 'buy' && (
          <TopUpBuyStep
            setUpRef={setUp}
            onSetUp={() => go('auto-top-up')}
            onEditOffer={() => go('offered-rule')}
            {...{ onDone, renderEmbeddedCheckout }}
          />
        )}
        {step === 'auto-top-up' && <AutoTopUpForm {...ruleStep} />}
        {step === 'offered-rule' && (
          <OfferedRuleStep {...ruleStep} autoTopUpDefault={host.autoTopUpDefault} />
        )}
      </TopUpFormProvider>
    </Surface>
  );
}

type OfferedRuleStepProps = Omit<React.ComponentProps<typeof AutoTopUpForm>, 'draft'> &
  Pick<TopUpHostProps, 'autoTopUpDefault'> & { onBack(): void };

/** The rule isn't written before the purchase has succeeded. */
function OfferedRuleStep({ autoTopUpDefault, ...props }: OfferedRuleStepProps) {
  const { state, actions } = useTopUpForm();
  const { tracker } = useCommerce();
  const rule = state.autoTopUpOffer?.rule;
  if (!rule) return null;
  return (
    <AutoTopUpForm
      {...props}
      draft={{
        rule: { ...rule, enabled: state.autoTopUpOffer?.enabled ?? false },
        onApply(edited) {
          actions.setOfferedRule(edited);
          props.onBack();
        },
      }}
      onBack={() => {
        tracker.track({
          name: 'auto_top_up_offer',
          action: 'back',
          ...(autoTopUpDefault && { autoTopUpDefault }),
        });
        props.onBack();
      }}
    />
  );
}
