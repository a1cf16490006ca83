import { Select } from '@base-ui/react/select';
import { createContext, type ReactNode, use, useEffect, useId, useMemo, useState } from 'react';
import { delayWith, realClock } from '../../../foundation/clock.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import {
  setupIntentOf,
  TEST_CARDS,
  TEST_CARDS_KEY,
  type TestCard,
  testCardOfToken,
  testTokenOf,
} from '../../../foundation/model/payments/testCards.ts';
import type { BillingAddress } from '../../client/credits/prepaid.ts';
import { SelectContent, SelectItem, SelectTrigger, SelectValue } from '../design/controls/Select.tsx';
import { CreditcardFrontIcon } from '../design/icons/icons.ts';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { Text } from '../design/Text.tsx';
import { useTranslation } from '../texts/translation.tsx';
import type { StripeAppearance } from './appearance.ts';
import { text } from './messages.ts';

// Takes the place of the card provider's own library. It has the same calls, but takes only test cards, by name: nobody
// can type the number of a real card into this app.

export interface ProviderError {
  type: 'validation_error' | 'card_error';
  message?: string;
}

export interface ProviderElements {
  readonly card: TestCard | null;
  readonly texts: { numberIsWrong: string };
  /** Says whether the entry can be used. The field itself shows what is wrong. */
  submit(): Promise<{ error?: ProviderError }>;
}

export interface Stripe {
  createPaymentMethod(request: {
    elements: ProviderElements;
    params: { billing_details?: { address: ProviderAddress } };
  }): Promise<{ paymentMethod: { id: string } } | { error: ProviderError }>;
  /** Asks the card's owner. */
  handleNextAction(request: { clientSecret: string }): Promise<{ error?: ProviderError }>;
}

export interface ProviderAddress {
  country: string;
  postal_code: string;
  state?: string;
  line1?: string;
  line2?: string;
  city?: string;
}

export const providerAddressOf = (address: BillingAddress): ProviderAddress => {
  const { regionCode, postalCode, administrativeAreaCode, addressLines = [], locality } = address;
  const [line1, line2] = addressLines;
  return {
    country: regionCode,
    postal_code: postalCode,
    ...(administrativeAreaCode && { state: administrativeAreaCode }),
    ...(line1 && { line1 }),
    ...(line2 && { line2 }),
    ...(locality && { city: locality }),
  };
};

const OWNER_MS = 1500;

const stripe: Stripe = {
  async createPaymentMethod({ elements: { card, texts } }) {
    if (card === null) return { error: { type: 'validation_error' } };
    if (card === 'wrong-number') return { error: { type: 'card_error', message: texts.numberIsWrong } };
    return { paymentMethod: { id: testTokenOf(card) } };
  },
  async handleNextAction({ clientSecret }) {
    await delayWith(realClock, OWNER_MS);
    const token = setupIntentOf(clientSecret)?.token ?? '';
    return testCardOfToken(token) === 'owner-refuses' ? { error: { type: 'card_error' } } : {};
  },
};

export async function loadStripe(publishableKey: string): Promise<Stripe> {
  if (publishableKey !== TEST_CARDS_KEY) throw new Error('This app takes only test cards');
  return stripe;
}

export interface ElementsOptions {
  mode: 'setup';
  paymentMethodCreation: 'manual';
  paymentMethodTypes: readonly string[];
  loader: 'never';
  appearance: StripeAppearance;
  locale: string;
  currency?: string;
}

interface Group {
  stripe: Stripe | null;
  elements: ProviderElements;
  options: ElementsOptions;
  isMissing: boolean;
  choose(card: TestCard): void;
}
const GroupContext = createContext<Group | null>(null);

export function Elements(props: { stripe: Stripe | null; options: ElementsOptions; children: ReactNode }) {
  const { options, children } = props;
  const { t } = useTranslation();
  const [card, setCard] = useState<TestCard | null>(null);
  const [isMissing, setIsMissing] = useState(false);
  const elements = useMemo<ProviderElements>(
    () => ({
      card,
      texts: { numberIsWrong: t(text.numberIsWrong) },
      async submit() {
        setIsMissing(card === null);
        return card === null ? { error: { type: 'validation_error' } } : {};
      },
    }),
    [card, t],
  );
  const choose = (next: TestCard) => {
    setCard(next);
    setIsMissing(false);
  };
  return (
    <GroupContext value={{ stripe: props.stripe, elements, options, isMissing, choose }}>
      {children}
    </GroupContext>
  );
}

export const useStripe = (): Stripe | null => use(GroupContext)?.stripe ?? null;
export const useElements = (): ProviderElements | null => use(GroupContext)?.elements ?? null;

const cardNames: Record<TestCard, MessageId> = {
  good: text.testCard,
  'no-funds': text.withoutFunds,
  'wrong-number': text.wrongNumber,
  'asks-owner': text.asksOwner,
  'owner-refuses': text.ownerRefuses,
  'asks-each-time': text.asksEachTime,
  'slow-bank': text.slowBank,
  'lost-answer': text.lostAnswer,
};

export interface PaymentElementOptions {
  wallets: { applePay: 'never'; link: 'never' };
  /** What the page around the field asks for by itself. */
  fields?: { billingDetails: { address: { country: 'never'; postalCode: 'never' } } };
  readOnly: boolean;
}

interface PaymentElementProps {
  options: PaymentElementOptions;
  onReady(): void;
  onChange(): void;
  /** Never called: unlike the provider's own field, this one isn't loaded from a server. */
  onLoadError(): void;
}

export function PaymentElement(props: PaymentElementProps) {
  const { onReady, onChange, options: own } = props;
  const { t } = useTranslation();
  const id = useId();
  const group = use(GroupContext);
  useEffect(onReady, [onReady]);
  if (!group) return null;
  const { elements, options, isMissing, choose } = group;
  const { variables, rules, labels } = options.appearance;
  const change = (card: TestCard | null) => {
    if (!card) return;
    choose(card);
    onChange();
  };
  const { colorText: color, colorDanger, borderRadius, fontFamily } = variables;
  const items = TEST_CARDS.map((value) => ({ value, label: t(cardNames[value]) }));
  return (
    <div className="zell-credits-field" lang={options.locale}>
      {labels === 'above' && (
        <Text as="label" size="subtext1" color="secondary" htmlFor={id}>
          {t(text.card)}
        </Text>
      )}
      <div className="zell-field-control">
        <Select.Root items={items} value={elements.card} onValueChange={change} disabled={own.readOnly}>
          <SelectTrigger
            id={id}
            {...(labels === 'none' && { 'aria-label': t(text.card) })}
            style={{
              ...rules['.Input'],
              color,
              borderRadius,
              fontFamily,
              ...(isMissing && { borderColor: colorDanger }),
            }}
            {...(isMissing && { 'aria-invalid': true, 'aria-describedby': `${id}-problem` })}
          >
            <CreditcardFrontIcon aria-hidden />
            <SelectValue placeholder={t(text.chooseCard)} />
          </SelectTrigger>
          <InPlaceModalContainer>
            {(container) => (
              <SelectContent container={container}>
                {items.map(({ value, label }) => (
                  <SelectItem key={value} value={value} icon={<CreditcardFrontIcon aria-hidden />}>
                    {label}
                  </SelectItem>
                ))}
              </SelectContent>
            )}
          </InPlaceModalContainer>
        </Select.Root>
      </div>
      {isMissing && (
        <Text size="subtext2" color="destructive" role="alert" id={`${id}-problem`}>
          {t(text.chooseCard)}
        </Text>
      )}
    </div>
  );
}

/** The wallets of phones and browsers. This app's browser has none, which the element says once it is there. */
export function ExpressCheckoutElement({
  onReady,
}: {
  onReady(wallets: { availablePaymentMethods: undefined }): void;
}): ReactNode {
  useEffect(() => onReady({ availablePaymentMethods: undefined }), [onReady]);
  return null;
}
