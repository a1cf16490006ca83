import { use, useEffect } from 'react';
import { WALLET_METHODS } from '../../../../card-formats/orders/payment.ts';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitSelect } from '../../../platform/app-kit/fields/KitSelect.tsx';
import { KitRow } from '../../../platform/app-kit/rows/KitRow.tsx';
import { KitList } from '../../../platform/app-kit/surface/KitList.tsx';
import { KitSurface } from '../../../platform/app-kit/surface/KitSurface.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { paymentMethodIdOf } from '../paymentMethodId.ts';
import { type VaultRow, vaultListModelOf } from '../list/listModel.ts';
import { text } from './messages.ts';
import { usePayingWallets, type Wallets } from './useWallets.ts';
import { WalletTile } from './VaultRows.tsx';

const METHOD_READ = { name: 'default-payment-method', copy: text.methodUnread };

interface PaymentSectionProps {
  items: readonly VaultCredential[];
  showCards: boolean;
  wallets: Wallets;
}

/** What Bots pay with, and the wallets that could be connected. */
export function PaymentSection({ items, showCards, wallets }: PaymentSectionProps) {
  const { say, locale } = useTexts();
  const openPlugin = use(ShellActionsContext)?.openCustomize;
  const { rows } = vaultListModelOf(showCards ? items : [], {
    query: '',
    tab: 'card',
    locale,
    wallets: wallets.connected,
    cardLabel: say(text.cardLabel),
    orvoBotEmailTitle: say(text.orvoBotEmail),
  });
  const toConnect = openPlugin ? wallets.toConnect : [];
  if (rows.length === 0 && toConnect.length === 0) return null;
  return (
    <section className="tamb-vault-paying" aria-label={say(text.paying)}>
      <h2>{say(text.paying)}</h2>
      <KitSurface surface="elevated">
        <KitList divided>
          {rows.length > 0 && <DefaultMethodRow key="default" rows={rows} />}
          {toConnect.map((wallet) => (
            <KitRow
              key={wallet.wallet}
              isListed
              icon={<WalletTile wallet={wallet} />}
              title={wallet.name}
              detail={say(text.payWith, { name: wallet.name })}
              trailing={
                <Button
                  aria-label={say(text.connectNamed, { name: wallet.name })}
                  onClick={() => openPlugin?.({ kind: 'plugin', id: wallet.pluginId })}
                >
                  {say(text.connect)}
                </Button>
              }
            />
          ))}
        </KitList>
      </KitSurface>
    </section>
  );
}

function DefaultMethodRow({ rows }: { rows: readonly VaultRow[] }) {
  const { say } = useTexts();
  const { defaultPayment } = useClient().orvoBotVault;
  useEffect(() => void defaultPayment.load(), [defaultPayment]);
  const read = useStoreRead(METHOD_READ, defaultPayment.snapshots, defaultPayment.refresh);
  const stored = useStoreSelector(defaultPayment.snapshots, (state) => shownValue(state));
  const saving = useAction(defaultPayment.set);
  const method = saving.pendingArgs?.[0] ?? stored;
  const methodId = method ? paymentMethodIdOf(method) : undefined;
  const { wallets } = usePayingWallets(methodId);
  const options = [
    ...rows.flatMap(({ credential, title }) => {
      const last4 = credential?.card?.last4;
      const label = last4 ? say(text.endingIn, { title, last4 }) : title;
      return credential ? [{ value: credential.id, label }] : [];
    }),
    ...wallets.map(({ wallet, name }) => ({ value: wallet, label: name })),
  ];
  const picker = (
    <KitSelect<string>
      ariaLabel={say(text.defaultMethod)}
      placeholder={say(text.noDefault)}
      options={options}
      readOnly={saving.isPending}
      value={options.find(({ value }) => value === methodId)?.value ?? null}
      onValueChange={(id) => {
        if (isOneOf(WALLET_METHODS, id)) saving.dispatch({ kind: id });
        else if (id) saving.dispatch({ kind: 'vault_card', credentialId: id });
      }}
    />
  );
  return (
    <KitRow
      isListed
      title={say(text.defaultMethod)}
      detail={
        saving.failure !== null && (
          <KitText role="alert" level="label" color="red">
            {say(text.methodNotSaved)}
          </KitText>
        )
      }
      trailing={read.inline({ value: () => picker, empty: picker })}
    />
  );
}
