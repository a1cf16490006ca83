import { type ReactNode, useEffect, useState } from 'react';
import type { WalletPaymentMethod } from '../../../../contracts/coordinator/virtualCards.ts';
import { outsideAddresses } from '../../../../foundation/model/addresses/outsideAddresses.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { CardLinkButton } from '../../../chat/cards/kit/CardLinkButton.tsx';
import type { ChosenWalletMethod } from '../../../client/answers/answerKinds.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { CardMark } from '../marks.tsx';
import { text as shared } from '../messages.ts';
import { Last4 } from '../PaymentMethodItem.tsx';
import { PickerRow } from '../PickerRow.tsx';
import { text } from './messages.ts';
import { type MethodsView, methodsViewOf, selectedMethodOf } from './methodsView.ts';

/** What funds a purchase. The wallet is read when the first open approval card is shown. */
export function useWalletMethods(key: string, chosen: ChosenWalletMethod | undefined) {
  const { stripeLinkPaymentMethods } = useClient();
  useEffect(() => stripeLinkPaymentMethods.armLoad(key), [stripeLinkPaymentMethods, key]);
  const state = useStore(stripeLinkPaymentMethods.snapshots);
  const answer = shownValue(state);
  const view = answer && methodsViewOf(answer);
  const isLoading = !answer && state.status === 'loading';
  const selected = isLoading ? undefined : selectedMethodOf(view, chosen);
  const isChoiceGone = view?.kind === 'ready' && !selected;
  return {
    view,
    isLoading,
    isRereading: answer !== undefined && state.status === 'loading',
    /** The last attempt to read the wallet failed. What is known still serves. */
    isStale: state.status === 'failed',
    refresh: stripeLinkPaymentMethods.requestRefresh,
    selected,
    /** What the user chose can't pay any more, so that they have to choose again. */
    gone: isChoiceGone ? chosen : undefined,
    /** Without a way to pay, an approval would only fail. */
    canPay: view === undefined || view.kind === 'needs-auth' || (view.kind === 'ready' && !isChoiceGone),
  };
}

interface MethodPickerProps {
  wallet: ReturnType<typeof useWalletMethods>;
  /** Formatted. */
  amount: string;
  disabled: boolean;
  onChoose(method: WalletPaymentMethod): void;
}

export function MethodPicker(props: MethodPickerProps) {
  const say = useTranslate();
  const { view, isStale, isLoading, isRereading, refresh } = props.wallet;
  const isReading = isLoading || isRereading;
  // The note stays while the user tries again, since its button has the focus.
  const [hasFailed, setHasFailed] = useState(false);
  if (!isReading && hasFailed !== isStale) setHasFailed(isStale);
  return (
    <>
      <KnownMethods {...props} />
      {(isStale || hasFailed) && (
        <div className="tamb-checkout__notice" role="status">
          <KitText as="p" level="label" color="secondary">
            {say(view ? text.staleMethods : text.unreadMethods)}{' '}
            <Button variant="ghost" size="xs" isPending={isReading} onClick={refresh}>
              {say(text.retry)}
            </Button>
          </KitText>
        </div>
      )}
    </>
  );
}

function KnownMethods({ wallet, amount, disabled, onChoose }: MethodPickerProps) {
  const say = useTranslate();
  const { view, selected, gone, isLoading } = wallet;
  const shown = selected ?? gone;
  if (view?.kind === 'ready' && shown) {
    return (
      <PickerRow
        label={say(shared.payWith)}
        disabled={disabled}
        menu={
          <MethodMenu
            methods={view.paymentMethods}
            selectedId={shown.id}
            unavailableCount={view.unavailableCount}
            onChoose={onChoose}
          />
        }
      >
        <MethodName method={shown} />
      </PickerRow>
    );
  }
  if (!view)
    return (
      <PickerRow label={say(shared.payWith)}>
        {selected ? (
          <MethodName method={selected} />
        ) : (
          say(isLoading ? text.loadingMethods : text.walletDefault)
        )}
      </PickerRow>
    );
  return <MethodsNote view={view} amount={amount} />;
}

const MethodName = ({ method: { name, brand, last4 } }: { method: ChosenWalletMethod }) => (
  <span className="tamb-payment-method">
    {brand && <CardMark brand={brand} />}
    <bdi>{name}</bdi> {last4 && <Last4 digits={last4} />}
  </span>
);

interface MethodMenuProps {
  methods: readonly WalletPaymentMethod[];
  selectedId: string;
  unavailableCount: number;
  onChoose(method: WalletPaymentMethod): void;
}

function MethodMenu({ methods, selectedId, unavailableCount, onChoose }: MethodMenuProps) {
  const say = useTranslate();
  return (
    <KitMenu.Section>
      <KitMenu.RadioGroup
        value={selectedId}
        onValueChange={(id: string) => {
          const chosen = methods.find((method) => method.id === id);
          if (chosen && id !== selectedId) onChoose(chosen);
        }}
      >
        {methods.map((method) => (
          <KitMenu.RadioItem
            key={method.id}
            value={method.id}
            disabled={Boolean(method.ineligibleReason)}
            description={descriptionOf(method, say)}
            closeOnSelect
          >
            <MethodName method={method} />
          </KitMenu.RadioItem>
        ))}
      </KitMenu.RadioGroup>
      {unavailableCount > 0 && (
        <KitMenu.Item disabled>{say(text.moreInLink, { count: unavailableCount })}</KitMenu.Item>
      )}
    </KitMenu.Section>
  );
}

const reasonTextOf = (code: string) => (/amex|american/i.test(code) ? text.amexNotTaken : text.notTaken);

function descriptionOf(method: WalletPaymentMethod, say: ReturnType<typeof useTranslate>) {
  const { ineligibleReason, expMonth, expYear } = method;
  if (ineligibleReason) return say(reasonTextOf(ineligibleReason));
  if (!expMonth || !expYear) return undefined;
  return say(text.expires, { month: String(expMonth).padStart(2, '0'), year: String(expYear % 100) });
}

function MethodsNote({ view, amount }: { view: MethodsView; amount: string }): ReactNode {
  const say = useTranslate();
  const note = (words: string, more?: ReactNode) => (
    <div className="tamb-checkout__notice">
      <KitText as="p" color="secondary">
        {words}
      </KitText>
      {more}
    </div>
  );
  switch (view.kind) {
    case 'needs-auth':
      return note(say(text.reconnect));
    case 'account-closed':
      return note(say(text.accountClosed));
    case 'empty':
      return note(say(text.noMethods));
    case 'none-eligible':
      return note(
        say(text.noneEligible, { amount }),
        <>
          <KitText as="p" level="label" color="tertiary">
            {say(reasonTextOf(view.reasonCode))}
          </KitText>
          <div>
            <CardLinkButton url={outsideAddresses.linkWallet}>{say(text.addCard)}</CardLinkButton>
          </div>
        </>,
      );
    case 'ready':
      return null;
  }
}
