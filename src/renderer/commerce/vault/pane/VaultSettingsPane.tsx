import { useDeferredValue, useEffect, useState } from 'react';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { findListed } from '../../../client/reads/findListed.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitTile } from '../../../platform/app-kit/rows/KitTile.tsx';
import { KitSurface } from '../../../platform/app-kit/surface/KitSurface.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { isComposingKey } from '../../../platform/input/composingKey.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { SegmentedControl } from '../../../platform/ui-kit/choices/SegmentedControl.tsx';
import { KitSearchInput } from '../../../platform/app-kit/fields/KitSearchInput.tsx';
import { SettingsFocusFrame } from '../../../settings-rows/SettingsFocusFrame.tsx';
import { VAULT_TABS, vaultListModelOf, type VaultTab } from '../list/listModel.ts';
import { text } from './messages.ts';
import { NewItemMenu } from './NewItemMenu.tsx';
import { PaymentSection } from './PaymentSection.tsx';
import { useWallets } from './useWallets.ts';
import { type OpenVaultDialog, VaultItemDialog } from './VaultItemDialog.tsx';
import './vaultPane.css';
import type { VaultPaneParams } from './vaultPaneParams.ts';
import { VaultRows } from './VaultRows.tsx';

const VAULT_READ = { name: 'vault', copy: text.unread };

const TAB_TEXTS: Record<VaultTab, MessageId> = {
  all: text.all,
  login: text.logins,
  card: text.cards,
  contact: text.contacts,
};
const EMPTY_TEXTS: Record<VaultTab, MessageId> = {
  all: text.empty,
  login: text.noLogins,
  card: text.noCards,
  contact: text.noContacts,
};

interface VaultSettingsPaneProps {
  params: VaultPaneParams;
  /** Puts another tab into the pane's route, without a step back to this one. */
  onTabChange(tab: VaultTab): void;
}

/** What Bots may use for the user, and what they pay with. */
export function VaultSettingsPane(props: VaultSettingsPaneProps) {
  // Nothing that was typed or opened under one account stays for the next.
  return <AccountPane key={useStore(useClient().accountSlot)} {...props} />;
}

function AccountPane({ params, onTabChange }: VaultSettingsPaneProps) {
  const say = useTranslate();
  const { orvoBotVault } = useClient();
  const hasCards = useFeatureGate('orvo_bot_vault');
  const wallets = useWallets();
  const [dialog, setDialog] = useState<OpenVaultDialog>();
  useEffect(() => void orvoBotVault.load(), [orvoBotVault]);
  const read = useStoreRead(VAULT_READ, orvoBotVault.snapshots, () => void orvoBotVault.refresh());
  const state = useStore(orvoBotVault.snapshots);

  const known = shownValue(state);
  const asked = params.vaultItem;
  useEffect(() => {
    if (!asked) return undefined;
    let isAwaited = true;
    void findListed(orvoBotVault, (items) => items.find(({ id }) => id === asked.id)).then((credential) => {
      if (!isAwaited || !credential || credential.managedBy) return;
      setDialog({ kind: 'saved', credential, ...(asked.isUnasked && { isUnasked: true }) });
    });
    return () => {
      isAwaited = false;
    };
  }, [asked, orvoBotVault]);
  const view = (items: readonly VaultCredential[]) => (
    <>
      <VaultList
        items={hasCards ? items : items.filter(({ card }) => !card)}
        tab={params.vaultTab ?? 'all'}
        wallets={wallets.connected}
        onTabChange={onTabChange}
        onOpen={(credential) => setDialog({ kind: 'saved', credential })}
      />
      <PaymentSection items={items} showCards={hasCards} wallets={wallets} />
    </>
  );
  return (
    <SettingsFocusFrame focus={params.focusSetting ?? null}>
      <div className="tamb-vault">
        <div className="tamb-vault__new">
          <NewItemMenu
            hasCards={hasCards}
            disabled={known === undefined && state.status !== 'empty'}
            onPick={(item) => setDialog({ kind: 'new', item })}
            onImport={() => setDialog({ kind: 'import' })}
          />
        </div>
        <KitText as="p" color="secondary" className="tamb-vault__promise">
          {say(text.promise)}
        </KitText>
        {read.panel({ value: view, empty: view([]), loading: <LoadingRows /> })}
      </div>
      {dialog && (
        <VaultItemDialog
          // One item's form never becomes another's.
          key={dialog.kind === 'saved' ? dialog.credential.id : dialog.kind}
          open={dialog}
          // A link may have opened another one meanwhile.
          onClose={() => setDialog((shown) => (shown === dialog ? undefined : shown))}
        />
      )}
    </SettingsFocusFrame>
  );
}

interface VaultListProps {
  items: readonly VaultCredential[];
  tab: VaultTab;
  wallets: ReturnType<typeof useWallets>['connected'];
  onTabChange(tab: VaultTab): void;
  onOpen(credential: VaultCredential): void;
}

function VaultList({ items, tab, wallets, onTabChange, onOpen }: VaultListProps) {
  const { say, locale } = useTexts();
  const [typed, setTyped] = useState('');
  const query = useDeferredValue(typed);
  const { rows, counts } = vaultListModelOf(items, {
    query,
    tab,
    locale,
    wallets,
    cardLabel: say(text.cardLabel),
    orvoBotEmailTitle: say(text.orvoBotEmail),
  });
  const isSearching = query.trim() !== '';
  return (
    <>
      <div className="tamb-vault__find">
        <KitSearchInput
          label={say(text.search)}
          query={typed}
          onQueryChange={setTyped}
          onKeyDown={(event) => {
            if (event.key !== 'Escape' || typed === '' || isComposingKey(event.nativeEvent)) return;
            // The next Escape closes the settings.
            event.stopPropagation();
            setTyped('');
          }}
        />
        <SegmentedControl
          size="lg"
          aria-label={say(text.kinds)}
          value={tab}
          onValueChange={(picked) => onTabChange(VAULT_TABS.find((one) => one === picked) ?? 'all')}
        >
          {VAULT_TABS.map((one) => (
            <SegmentedControl.Item key={one} value={one}>
              {say(TAB_TEXTS[one])} <small>{counts[one]}</small>
            </SegmentedControl.Item>
          ))}
        </SegmentedControl>
      </div>
      <KitSurface surface="elevated" aria-label={say(text.items)} className="tamb-vault__items">
        {rows.length > 0 ? (
          <VaultRows
            rows={rows}
            query={query}
            showGroups={isSearching && tab === 'all'}
            kindLabel={(kind) => say(TAB_TEXTS[kind])}
            onOpen={onOpen}
          />
        ) : (
          <div className="tamb-vault__empty" role="status">
            <KitTile icon={isSearching ? 'search' : 'lock'} />
            {say(isSearching ? text.nothingFound : EMPTY_TEXTS[tab])}
          </div>
        )}
      </KitSurface>
    </>
  );
}

function LoadingRows() {
  return (
    <KitSurface surface="elevated" aria-busy className="tamb-vault__items" data-loading="">
      {[168, 120, 144].map((width) => (
        <div key={width} className="tamb-vault-row" aria-hidden>
          <i style={{ width: 28, height: 28 }} />
          <span className="tamb-vault-row__text">
            <i style={{ width, height: 10 }} />
            <i style={{ width: width * 0.7, height: 8 }} />
          </span>
        </div>
      ))}
    </KitSurface>
  );
}
