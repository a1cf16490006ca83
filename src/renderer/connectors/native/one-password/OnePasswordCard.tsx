import { use, useEffect } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { connectionStatusOf } from '../../../client/integrations/credentials/credentialsStore.ts';
import { useCredentialConnection } from '../../../client/integrations/credentials/useCredentialConnection.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { nativePluginIdOf } from '../../../../foundation/model/connectors/nativePlugins.ts';
import { ConnectorCardFace } from '../../chat-card/ConnectorCardFace.tsx';
import { AccountRemoval } from '../../plugin-detail/RemoveAccountButton.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { attemptText } from './attemptText.ts';
import { LoginButton } from './LoginButton.tsx';
import { PreviousVaultNotes } from './PreviousVaultNotes.tsx';

interface OnePasswordCardProps {
  reason?: string | undefined;
  isReadOnly: boolean;
  /** The card is about 1Password itself, and not about what it would be used for. */
  offersDisconnect?: boolean | undefined;
}

/** A Bot asks for 1Password. The official integration is connected right here, a service account on its page. */
export function OnePasswordCard({ reason, isReadOnly, offersDisconnect = false }: OnePasswordCardProps) {
  const say = useTranslate();
  const { credentials } = useClient();
  const openPlugin = use(ShellActionsContext)?.openCustomize;
  useEffect(() => void credentials.load(), [credentials]);
  const state = useStoreSelector(credentials.snapshots, shownValue);
  const hasFailed = useStoreSelector(credentials.snapshots, ({ status }) => status === 'failed') && !state;
  const connection = useCredentialConnection();
  const status = state && connectionStatusOf(state);
  const account = state?.connections[0];
  const face = { name: '1Password', icon: {} };
  const wish = reason ?? say(text.wantsOnePassword);

  if (hasFailed)
    return (
      <ConnectorCardFace
        {...face}
        subtitle={say(text.unread)}
        actions={<Button onClick={() => void credentials.refresh()}>{say(text.retry)}</Button>}
      />
    );
  if (!state) return <ConnectorCardFace {...face} subtitle={wish} isPending />;
  const isBrokered = !state.usesPreviousIntegration;
  const setUp = () =>
    openPlugin?.({ kind: 'plugin', id: nativePluginIdOf('onepassword'), isToConnect: true });
  const isConnected = status === 'connected';
  return (
    <ConnectorCardFace
      {...face}
      isConnected={isConnected}
      isBusy={connection.isPending}
      subtitle={
        isConnected
          ? account?.accountEmail || wish
          : (attemptText(say, connection.attempt) ??
            (status === 'needs-reconnect' ? say(text.needsReconnect) : wish))
      }
      note={isBrokered && state.previousVaults.length > 0 && !isReadOnly && <PreviousVaultNotes />}
      actions={
        !isReadOnly &&
        (isConnected ? (
          offersDisconnect &&
          isBrokered &&
          account && (
            <AccountRemoval
              pluginTitle="1Password"
              accountLabel={account.accountEmail}
              kind="disconnect"
              isBusy={connection.isPending}
              remove={() => connection.disconnect.attempt(account.connectionId)}
            />
          )
        ) : isBrokered ? (
          <LoginButton connection={connection} connectionId={account?.connectionId} />
        ) : (
          openPlugin && (
            <Button variant="primary" onClick={setUp}>
              {say(sharedText.setUp)}
            </Button>
          )
        ))
      }
    />
  );
}
