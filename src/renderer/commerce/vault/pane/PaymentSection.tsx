import { use, useEffect } from 'react';
import type { PaymentMethod } from '../../../../contracts/host/methods/vault.ts';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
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
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { paymentMethodIdOf } from '../paymentMethodId.ts';
import { type VaultRow, vaultListModelOf } from '../list/listModel.ts';
import { text } from './messages.ts';
import type { Wallets } from './useWallets.ts';
import { WalletTile } from './VaultRows.tsx';

const METHOD_READ = { name: 'default-payment-method', copy: text.methodUnread };

interface PaymentSectionProps {
  items: readonly VaultCredential[];
  showCards: boolean;
  wallets: Wallets;
}

/** What Bots pay with, and the wallets that they could. */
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

const methodOf = ({ credential, wallet }: VaultRow): PaymentMethod =>
  credential ? { kind: 'vault_card', credentialId: credential.id } : { kind: wallet.wallet };

function DefaultMethodRow({ rows }: { rows: readonly VaultRow[] }) {
  const { say } = useTexts();
  const { defaultPayment } = useClient().orvoBotVault;
  useEffect(() => void defaultPayment.load(), [defaultPayment]);
  const read = useStoreRead(METHOD_READ, defaultPayment.snapshots, defaultPayment.refresh);
  const saving = useAction(defaultPayment.set);
  const options = rows.map((row) => {
    const last4 = row.credential?.card?.last4;
    return {
      value: paymentMethodIdOf(methodOf(row)),
      label: last4 ? say(text.endingIn, { title: row.title, last4 }) : row.title,
    };
  });
  const picker = (method: PaymentMethod | null) => (
    <KitSelect
      ariaLabel={say(text.defaultMethod)}
      placeholder={say(text.noDefault)}
      options={options}
      readOnly={saving.isPending}
      value={
        method && options.some(({ value }) => value === paymentMethodIdOf(method))
          ? paymentMethodIdOf(method)
          : null
      }
      onValueChange={(id) => {
        const row = rows.find((one) => paymentMethodIdOf(methodOf(one)) === id);
        if (row) saving.dispatch(methodOf(row));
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
      trailing={read.inline({
        value: (method) => picker(saving.pendingArgs?.[0] ?? method),
        empty: picker(saving.pendingArgs?.[0] ?? null),
      })}
    />
  );
}
