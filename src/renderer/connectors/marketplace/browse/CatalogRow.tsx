import { type ReactNode, useEffect } from 'react';
import { accountKeyOf } from '../../../client/integrations/mcp/connectorKeys.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { ConnectorIcon } from '../../card/ConnectorIcon.tsx';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import {
  type CatalogRowInstallState,
  catalogRowInstallState,
  serversByName,
} from '../../catalog/installState.ts';
import {
  PluginAccountUnavailableChip,
  PluginAddedChip,
  PluginAdminDisabledChip,
  PluginTeamBadge,
} from '../grid/chips.tsx';
import { text as nativeText } from '../../native/messages.ts';
import { ServerSignInAction } from '../../plugin-detail/signIn.tsx';
import { useSignInState } from '../../sign-in/useSignInState.ts';
import { type Marketplace, useMarketplace } from '../marketplaceContext.ts';
import { text } from './messages.ts';
import { text as statusText } from '../grid/messages.ts';
import { PluginsRow, ROW_ICON_PX } from './PluginsRow.tsx';

/** Names the marketplace that lists the plugin. Under the team's own heading, that would only be said twice. */
export function MarketplaceBadge({ entry }: { entry: CatalogEntry }) {
  const say = useTranslate();
  const name = entry.fromPrivateMarketplace && entry.marketplace?.displayName;
  return name ? <PluginTeamBadge title={say(text.fromMarketplace, { name })}>{name}</PluginTeamBadge> : null;
}

interface CatalogRowProps {
  entry: CatalogEntry;
  showsMarketplace?: boolean;
}

/** One entry of the catalogue, with the next thing to do about it. */
export function CatalogRow({ entry, showsMarketplace = false }: CatalogRowProps) {
  const marketplace = useMarketplace();
  const { servers, effectivePlugins } = marketplace.data;
  const state = catalogRowInstallState(entry, servers, serversByName(servers), effectivePlugins);
  const signIn = useSignInState(state.server);
  const isOff = !state.isInstalled && Boolean(state.catalogBlocked || state.accountUnavailable);
  return (
    <PluginsRow
      icon={
        <ConnectorIcon
          name={entry.displayName}
          iconId={entry.iconId}
          iconUrl={entry.iconUrl}
          size={ROW_ICON_PX}
        />
      }
      name={entry.displayName}
      badge={showsMarketplace && <MarketplaceBadge entry={entry} />}
      subtitle={signIn?.text ?? entry.description}
      isOff={isOff}
      {...endOf({ entry, state, marketplace })}
      onOpen={() => marketplace.open({ kind: 'plugin', entryId: entry.id })}
    />
  );
}

interface EndProps {
  entry: CatalogEntry;
  state: CatalogRowInstallState;
  marketplace: Marketplace;
}

function endOf({ entry, state, marketplace }: EndProps): { status?: ReactNode; action?: ReactNode } {
  const { data, actions } = marketplace;
  if (entry.native)
    return data.connectedNatives.has(entry.native)
      ? { status: <AddedMark isConnected mode={undefined} /> }
      : { action: <SetUpButton {...{ entry, marketplace }} /> };
  if (data.isInstallStatePending) return {};
  const { server, plugin, isInstalled } = state;
  if (!isInstalled && state.catalogBlocked) return { status: <BlockedMark entryId={entry.id} /> };
  if (!isInstalled && state.accountUnavailable) return { status: <PluginAccountUnavailableChip /> };
  if (server?.status === 'needsAuth' && (isInstalled || server.mivrenScmProvider))
    return {
      action: (
        <ServerSignInAction
          isListed
          server={server}
          isBusy={actions.busyServerIds.has(server.id)}
          onSignIn={(serverId) =>
            void actions.signInServer(serverId, {
              accountKey: accountKeyOf(server),
              entryPoint: 'marketplace',
            })
          }
        />
      ),
    };
  if (isInstalled)
    return { status: <AddedMark isConnected={server?.status === 'connected'} mode={plugin?.installMode} /> };
  return { action: <AddButton {...{ entry, marketplace }} /> };
}

/** There is nothing to install. */
function SetUpButton({ entry, marketplace: { open } }: Omit<EndProps, 'state'>) {
  const say = useTranslate();
  return (
    <Button
      size="sm"
      variant="secondary"
      aria-label={say(text.setUp, { name: entry.displayName })}
      onClick={() => open({ kind: 'plugin', entryId: entry.id })}
    >
      {say(nativeText.setUp)}
    </Button>
  );
}

function AddButton({ entry, marketplace: { actions } }: Omit<EndProps, 'state'>) {
  const say = useTranslate();
  return (
    <Button
      size="sm"
      variant="secondary"
      isPending={actions.activities.get(entry.id) === 'adding'}
      pendingLabel={say(text.adding)}
      aria-label={say(text.addNamed, { name: entry.displayName })}
      onClick={() => void actions.add(entry, { entryPoint: 'marketplace' })}
    >
      {say(text.add)}
    </Button>
  );
}

function AddedMark({ isConnected, mode }: { isConnected: boolean; mode: string | undefined }) {
  const say = useTranslate();
  const isOfTeam = mode === 'team-required';
  return (
    <PluginAddedChip>
      {say(isOfTeam ? statusText.addedByTeam : isConnected ? statusText.connected : statusText.added)}
    </PluginAddedChip>
  );
}

/** The team's administrator learns how many would like to use what they block. */
function BlockedMark({ entryId }: { entryId: string }) {
  const { blockedPlugins } = useClient().mcp;
  useEffect(() => blockedPlugins.showBlocked(entryId), [blockedPlugins, entryId]);
  return <PluginAdminDisabledChip />;
}
