import { useEffect, useState } from 'react';
import type { CredentialsState, OnePasswordConnection } from '../../../../contracts/host/onePassword.ts';
import type { ReadState } from '../../../../foundation/resources/readState.ts';
import { useCredentialConnection } from '../../../client/integrations/credentials/useCredentialConnection.ts';
import { useCredentialMint } from '../../../client/integrations/credentials/useCredentialMint.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useToastOnceClosed } from '../../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { formatRelativeTime } from '../../../platform/messages/relativeTime.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { DetailSection } from '../../plugin-detail/frame.tsx';
import { AccountRemoval } from '../../plugin-detail/RemoveAccountButton.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { attemptText } from './attemptText.ts';
import { IntegrationSwitchLink, type PluginNotice, PluginNoticeLine } from './IntegrationSwitchLink.tsx';
import { LoginButton } from './LoginButton.tsx';
import { PreviousVaultNotes } from './PreviousVaultNotes.tsx';
import { refusalTextOf } from './refusalText.ts';
import { ServiceAccountForm } from './ServiceAccountForm.tsx';
import { VaultItemsPanel } from './VaultItemsPanel.tsx';

const credentialsRead = { name: 'credentials', copy: text.unread };

/** The 1Password account, and what Bots may ask of it. */
export function OnePasswordSection({ autoFocus = false }: { autoFocus?: boolean }) {
  const { credentials } = useClient();
  useEffect(() => void credentials.load(), [credentials]);
  const read = useStoreRead(credentialsRead, credentials.snapshots, () => void credentials.refresh());
  return read.row({ value: (state) => <Account state={state} autoFocus={autoFocus} /> });
}

function Account({ state, autoFocus }: { state: CredentialsState; autoFocus: boolean }) {
  const say = useTranslate();
  const { connections, items, usesPreviousIntegration } = state;
  const connection = useCredentialConnection();
  const mint = useCredentialMint();
  const [notice, setNotice] = useState<PluginNotice | null>(null);
  const sharedBy = (connectionId: string): ReadState<CredentialsState['items']> => ({
    status: 'ready',
    value: items.filter((item) => item.connectionId === connectionId),
  });
  const isConnected = connections.length > 0;
  const renewed = connections.find(needsRenewal);
  return (
    <>
      <DetailSection title={say(text.account)}>
        <div className="tamb-native">
          {(isConnected || !usesPreviousIntegration) && (
            <div className="tamb-settings-section__card">
              {connections.map((one) => (
                <ConnectionLine
                  key={one.connectionId}
                  {...{ connection, autoFocus }}
                  account={one}
                  onNotice={setNotice}
                />
              ))}
              {!isConnected && (
                <SettingLine
                  label={say(text.notConnected)}
                  description={attemptText(say, connection.attempt) ?? say(text.notConnectedHint)}
                >
                  <LoginButton size="sm" {...{ connection, autoFocus }} />
                </SettingLine>
              )}
            </div>
          )}
          {usesPreviousIntegration && (!isConnected || mint.isMinting || renewed) && (
            <ServiceAccountForm {...{ mint, renewed }} />
          )}
          <PreviousVaultNotes />
          <PluginNoticeLine notice={notice} />
          <IntegrationSwitchLink
            usePreviousIntegration={!usesPreviousIntegration}
            mutations={connection}
            onNotice={setNotice}
          />
        </div>
      </DetailSection>
      {isConnected && (
        <DetailSection title={say(text.shared)}>
          {connections.map((account) => (
            <VaultItemsPanel
              key={account.connectionId}
              account={account}
              items={sharedBy(account.connectionId)}
              isSyncing={connection.sync.isPending}
            />
          ))}
        </DetailSection>
      )}
    </>
  );
}

const needsRenewal = ({ kind, lifecycle }: OnePasswordConnection): boolean =>
  kind === 'service-account' && lifecycle !== 'active';

interface ConnectionLineProps {
  account: OnePasswordConnection;
  connection: ReturnType<typeof useCredentialConnection>;
  autoFocus: boolean;
  onNotice(notice: PluginNotice | null): void;
}

function ConnectionLine({ account, connection, autoFocus, onNotice }: ConnectionLineProps) {
  const texts = useTexts();
  const { say } = texts;
  const { connectionId, accountEmail, accountUrl, lastSyncedAtMs, syncError, needsReconnect } = account;
  const { sync, disconnect, isPending, attempt } = connection;
  const toastOnceClosed = useToastOnceClosed();
  const telling =
    <Args extends unknown[]>(run: (...args: Args) => Promise<unknown>) =>
    async (...args: Args) => {
      onNotice(null);
      await run(...args).catch((error: unknown) => {
        const problem = refusalTextOf(error) ?? say(sharedText.actionFailed);
        onNotice({ kind: 'error', text: problem });
        toastOnceClosed(problem, '1Password');
      });
    };
  const ago = formatRelativeTime(texts, lastSyncedAtMs, { includeAgo: true, nowMs: useNowMs() });
  // How the last login ended says nothing about a connected account, which may have been connected since, or elsewhere.
  const standing = needsReconnect
    ? (attemptText(say, attempt) ?? say(text.needsReconnect))
    : needsRenewal(account)
      ? say(text.runsOut)
      : syncError
        ? say(text.syncFailed)
        : lastSyncedAtMs > 0 && say(text.synced, { ago });
  return (
    <SettingLine label={<bdi>{accountEmail || accountUrl || account.vaultName}</bdi>} description={standing}>
      {needsReconnect ? (
        <LoginButton size="sm" {...{ connection, connectionId, autoFocus }} />
      ) : (
        <Button
          size="sm"
          isPending={sync.isPending}
          disabled={isPending}
          onClick={() => void telling(sync.run)()}
        >
          {say(text.sync)}
        </Button>
      )}
      <AccountRemoval
        pluginTitle="1Password"
        accountLabel={accountEmail}
        kind="disconnect"
        isBusy={isPending}
        remove={() => telling(disconnect.run)(connectionId)}
      />
    </SettingLine>
  );
}
