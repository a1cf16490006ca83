import { type ComponentProps, type ReactElement, type ReactNode, useCallback, useDeferredValue } from 'react';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import type { Money } from '../../client/credits/prepaid.ts';
import { amountIssueText, shortAmount } from '../amounts/issueText.ts';
import { useAmountInput } from '../amounts/useAmountInput.ts';
import type { TopUpField } from '../amounts/validate.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { Button, type ButtonProps } from '../design/Button.tsx';
import { useLabelRoll } from '../design/number-flow/useLabelRoll.ts';
import { Text } from '../design/Text.tsx';
import { moneyEqual } from '../money.ts';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';
import { amountOf } from './TopUpFormProvider.tsx';
import { useTopUpForm } from './topUpForm.ts';

interface TopUpFieldInputProps {
  field: TopUpField;
  className?: string;
  /** Draws another field than the browser’s own. */
  render?(props: Omit<ComponentProps<'input'>, 'size'>): ReactElement;
}

export function TopUpFieldInput({
  field,
  className,
  render = (props) => <input type="text" {...props} />,
}: TopUpFieldInputProps) {
  const { state, actions, meta } = useTopUpForm();
  const { refuseInput } = actions;
  const typing = useAmountInput({
    value: state.values[field],
    onValueChange: (value) => actions.setValue(field, value),
    onRefuse: useCallback(() => refuseInput(field), [refuseInput, field]),
  });
  const id = meta.fieldId(field);
  const hasIssue = state.issues[field] !== undefined;
  return render({
    id,
    name: field,
    value: state.values[field],
    inputMode: 'decimal',
    autoComplete: 'off',
    disabled: state.submitting,
    className,
    ...typing,
    ...(hasIssue && { 'aria-invalid': true, 'aria-describedby': `${id}-issue` }),
  });
}

export function FieldIssue({ field }: { field: TopUpField }) {
  const { state, meta } = useTopUpForm();
  const { locale } = useCommerce();
  const { t } = useTranslation();
  const issue = state.issues[field];
  return (
    issue && (
      <Text as="p" size="subtext2" color="destructive" role="alert" id={`${meta.fieldId(field)}-issue`}>
        {amountIssueText(issue, t, locale, meta.currencyCode)}
      </Text>
    )
  );
}

export interface Preset {
  amount: Money;
  label: string;
  selected: boolean;
  disabled: boolean;
  select(): void;
}

export function TopUpPresets({ children }: { children(preset: Preset): ReactNode }) {
  const form = useTopUpForm();
  const { state, actions } = form;
  const { locale } = useCommerce();
  if (state.wallet.kind !== 'ready') return null;
  const chosen = amountOf(form);
  return state.wallet.wallet.limits.presets.map((amount) =>
    children({
      amount,
      label: shortAmount(amount, locale),
      selected: chosen !== undefined && moneyEqual(chosen, amount),
      disabled: state.submitting,
      select: () => actions.setPresetAmount(amount),
    }),
  );
}

export interface TopUpSubmitButtonProps {
  fullWidth?: boolean;
  /** While an amount is bought. */
  checkoutLabel?: string;
  /** While only the rule changes. */
  saveLabel?: string;
  /** Draws another button than the kit’s own. */
  render?(props: ButtonProps): ReactElement;
}

export function TopUpSubmitButton({
  fullWidth = false,
  checkoutLabel,
  saveLabel,
  render = (props) => <Button {...props} />,
}: TopUpSubmitButtonProps) {
  const { buying, wallet, submitting, ruleChanged, paymentMethod } = useTopUpForm().state;
  const { t } = useTranslation();
  const label = buying ? (checkoutLabel ?? t(text.checkout)) : (saveLabel ?? t(text.save));
  const rolls = useLabelRoll(label);
  // A second press on what opens the dialog must not buy, neither by pointer nor by Enter. So the dialog counts as new
  // content; later, a wallet that is read again may bring another card.
  const age = useDeferredValue('shown', 'new');
  const stillness = usePressGuard({ about: [age, paymentMethod?.paymentMethodId] });
  const canPay = wallet.kind === 'ready' && wallet.wallet.availability.kind === 'available';
  return render({
    type: 'submit',
    ref: stillness.ref,
    onClick: (press) => buying && stillness.accepts(press),
    variant: 'primary',
    fullWidth,
    loading: submitting,
    disabled: !canPay || (!buying && !ruleChanged),
    children: (
      <span key={label} className="zell-credits-label" data-rolls={rolls || undefined}>
        {label}
      </span>
    ),
  });
}
