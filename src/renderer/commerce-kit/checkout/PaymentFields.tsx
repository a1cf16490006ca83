import { Select } from '@base-ui/react/select';
import { useCallback, useState } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import {
  TEST_ZELL_ACCOUNTS,
  type TestZellAccount,
  testTokenOf,
} from '../../../foundation/model/payments/testCards.ts';
import { Field } from '../address/Field.tsx';
import { ExpressCheckoutElement } from '../card-entry/cardProvider.tsx';
import { SelectContent, SelectItem, SelectTrigger } from '../design/controls/Select.tsx';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { Text } from '../design/Text.tsx';
import { paymentMethodLabel } from '../payment-methods/labels.ts';
import { usePaymentMethodsState } from '../payment-methods/state.ts';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';

export const NEW_CARD = 'new-card';

interface ChoiceProps<Value extends string> {
  label: string;
  items: readonly { value: Value; label: string }[];
  value: Value;
  disabled: boolean;
  onChange(value: Value): void;
}

const Choice = <Value extends string>({ label, items, value, disabled, onChange }: ChoiceProps<Value>) => (
  <Field label={label} problem={undefined}>
    {(control) => (
      <Select.Root
        items={items}
        value={value}
        onValueChange={(next) => next && onChange(next)}
        disabled={disabled}
      >
        <SelectTrigger {...control} />
        <InPlaceModalContainer>
          {(container) => (
            <SelectContent container={container}>
              {items.map((item) => (
                <SelectItem key={item.value} value={item.value}>
                  {item.label}
                </SelectItem>
              ))}
            </SelectContent>
          )}
        </InPlaceModalContainer>
      </Select.Root>
    )}
  </Field>
);

/** A saved payment method, or a card that is entered here. */
export function PayWith(props: Omit<ChoiceProps<string>, 'label' | 'items'>) {
  const { paymentMethods, canAdd } = usePaymentMethodsState();
  const { t } = useTranslation();
  const isListed =
    props.value === NEW_CARD || paymentMethods.some((method) => method.paymentMethodId === props.value);
  // A card that was just saved still pays, even if the list couldn't be read since.
  const unlisted = { paymentMethodId: props.value, paymentType: 'card', isDefault: false };
  const saved = (isListed ? paymentMethods : [...paymentMethods, unlisted]).map((method) => ({
    value: method.paymentMethodId,
    label: paymentMethodLabel(method, t),
  }));
  const items = canAdd ? [...saved, { value: NEW_CARD, label: t(text.newCard) }] : saved;
  return <Choice {...props} label={t(text.payWith)} items={items} />;
}

const accountNames: Record<TestZellAccount, MessageId> = {
  approves: text.approves,
  'is-linked': text.isLinked,
  'never-approves': text.neverApproves,
  'no-answer': text.noAnswer,
};

/** As with cards, nobody can enter an account of their own here. */
export function ZellMoneyAccount(props: { disabled: boolean; onChange(token: string): void }) {
  const { t } = useTranslation();
  const [kind, setKind] = useState<TestZellAccount>('approves');
  return (
    <Choice
      label={t(text.zellAccount)}
      items={TEST_ZELL_ACCOUNTS.map((value) => ({ value, label: t(accountNames[value]) }))}
      value={kind}
      disabled={props.disabled}
      onChange={(next) => {
        setKind(next);
        props.onChange(testTokenOf(next));
      }}
    />
  );
}

export function PhoneWallets() {
  const { t } = useTranslation();
  const [isMissing, setIsMissing] = useState(false);
  const noteWallets = useCallback(
    ({ availablePaymentMethods }: { availablePaymentMethods: undefined }) =>
      setIsMissing(!availablePaymentMethods),
    [],
  );
  return (
    <>
      <ExpressCheckoutElement onReady={noteWallets} />
      {isMissing && (
        <Text size="subtext2" color="tertiary" align="center">
          {t(text.noWallets)}
        </Text>
      )}
    </>
  );
}
