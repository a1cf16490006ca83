import { Select } from '@base-ui/react/select';
import type { SavedPaymentMethod } from '../../client/credits/prepaid.ts';
import { text as cardTexts } from '../card-entry/messages.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { SelectContent, SelectItem, SelectTrigger, SelectValue } from '../design/controls/Select.tsx';
import { CreditcardFrontIcon } from '../design/icons/icons.ts';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { Text } from '../design/Text.tsx';
import { paymentMethodDetail, paymentMethodLabel, paymentMethodUnusable } from '../payment-methods/labels.ts';
import { useTranslation } from '../texts/translation.tsx';
import { text } from './messages.ts';
import { PaymentMethodsDialog } from './PaymentMethodsDialog.tsx';
import { hasUsableMethod } from './submission.ts';
import { useTopUpForm } from './topUpForm.ts';

export interface PayWithSectionProps {
  paymentMethods: readonly SavedPaymentMethod[];
  adding: boolean;
  onAddingChange(adding: boolean): void;
}

export function PayWithSection({ paymentMethods, adding, onAddingChange }: PayWithSectionProps) {
  const { t } = useTranslation();
  const { state } = useTopUpForm();
  return (
    <div className="zell-credits-pay-with">
      <Text weight="medium">{t(text.payWith)}</Text>
      <Button variant="ghost" size="sm" disabled={state.submitting} onClick={() => onAddingChange(true)}>
        {t(text.addPaymentMethod)}
      </Button>
      {(state.paymentMethod || hasUsableMethod(paymentMethods)) && (
        <ChosenMethod chosen={state.paymentMethod} methods={paymentMethods} />
      )}
      <PaymentMethodsDialog open={adding} onClose={() => onAddingChange(false)} />
    </div>
  );
}

function ChosenMethod({
  chosen,
  methods,
}: {
  chosen: SavedPaymentMethod | undefined;
  methods: readonly SavedPaymentMethod[];
}) {
  const { t } = useTranslation();
  const { state, actions } = useTopUpForm();
  if (chosen && methods.length < 2) return <MethodBox method={chosen} />;
  const items = methods.map((method) => ({
    value: method.paymentMethodId,
    label: paymentMethodLabel(method, t),
  }));
  return (
    <Select.Root
      items={items}
      value={chosen?.paymentMethodId ?? null}
      onValueChange={(id, { reason }) => {
        // When the chosen card has left the list, the control would go back to the first one by itself.
        if (id !== null && (chosen || reason === 'item-press')) actions.setPaymentMethod(id);
      }}
      disabled={state.submitting}
    >
      <SelectTrigger aria-label={t(text.payWith)} className="zell-credits-method">
        <CreditcardFrontIcon aria-hidden />
        <SelectValue placeholder={t(cardTexts.chooseCard)} />
      </SelectTrigger>
      <InPlaceModalContainer>
        {(container) => (
          <SelectContent container={container}>
            {methods.map((method) => (
              <SelectItem
                key={method.paymentMethodId}
                value={method.paymentMethodId}
                disabled={paymentMethodUnusable(method)}
              >
                <PaymentMethodRow method={method} />
              </SelectItem>
            ))}
          </SelectContent>
        )}
      </InPlaceModalContainer>
    </Select.Root>
  );
}

/** Says what pays, where there is nothing to choose. */
export const MethodBox = ({ method }: { method: SavedPaymentMethod }) => (
  <span className="zellds-field zellds-field--outline zellds-field--trigger zell-credits-method">
    <CreditcardFrontIcon aria-hidden />
    <PaymentMethodRow method={method} />
  </span>
);

function PaymentMethodRow({ method }: { method: SavedPaymentMethod }) {
  const { t } = useTranslation();
  const { locale } = useCommerce();
  const detail = paymentMethodDetail(method, t, locale);
  return (
    <span className="zell-credits-method-row">
      <span>{paymentMethodLabel(method, t)}</span>
      {detail && (
        <Text as="span" size="subtext2" color={paymentMethodUnusable(method) ? 'destructive' : 'tertiary'}>
          {detail}
        </Text>
      )}
    </span>
  );
}
