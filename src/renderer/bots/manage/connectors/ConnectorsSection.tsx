import { use, useEffect, useId } from 'react';
import type { BotPlugin } from '../../../../contracts/host/botContents.ts';
import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { botServersKey } from '../../../client/integrations/mcp/mcpStore.ts';
import { useAlert } from '../../../client/notices/useAlert.ts';
import { shownValueOf } from '../../../client/reads/readView.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useMainSessionId } from '../../../client/selection/useViewedSessionId.ts';
import { type TeamBotPluginsAccess, useTeamBotAccess } from '../../../client/sharing/useTeamBotAccess.ts';
import { ShellActionsContext, type TeamBotPanel } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { ConnectorIcon } from '../../../connectors/card/ConnectorIcon.tsx';
import { useOrvoBotAgentServers } from '../../../connectors/useConnectors.ts';
import { useSignInState } from '../../../connectors/sign-in/useSignInState.ts';
import { useSignOutOfBot } from '../../../connectors/signingOut.ts';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../../platform/app-kit/info-pane/sections.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { credentialActionLooks, credentialActionsOf, credentialLineOf } from './credentialActions.ts';
import { text } from './messages.ts';
import { useCredentialActions } from './useCredentialActions.ts';
import { useServiceAccountsShown } from './useServiceAccountsShown.ts';
import { ConnectAction } from './ConnectAction.tsx';

/** The services that a team Bot works with, and whose accounts it uses there. */
export function ConnectorsSection({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  const openTeamBot = use(ShellActionsContext)?.openTeamBot;
  const { pluginsAccess: access } = useTeamBotAccess(agent.id);
  const sessionId = useMainSessionId(agent.id);
  const servers = shownValueOf(useOrvoBotAgentServers(agent.id, sessionId))?.servers ?? [];
  const open = (panel: TeamBotPanel, pluginId?: string) =>
    openTeamBot?.({ agentId: agent.id, panel, pluginId });
  const hasServiceAccounts = useServiceAccountsShown(true);
  const { mcp } = useClient();
  const linkedIds = access.known?.plugins.map(({ pluginId }) => pluginId).join();
  // A plugin that has just been added brings servers.
  useEffect(() => {
    if (linkedIds) mcp.refreshOrvoBotAgentServers(botServersKey(agent.id, sessionId));
  }, [mcp, agent.id, sessionId, linkedIds]);
  const credentials = useCredentialActions(agent, ({ pluginId }) => open('service-accounts', pluginId));
  return (
    <InfoPaneSection
      heading={say(text.connectors)}
      headingId={headingId}
      headingTrailing={
        openTeamBot && <AddButton label={say(text.addConnector)} onAdd={() => open('plugins')} />
      }
    >
      {access.listing.row({
        value({ plugins }) {
          const shown = plugins.filter(({ isBotSkills }) => !isBotSkills);
          if (shown.length === 0)
            return (
              <EmptyCard
                icon="plug"
                title={say(text.noConnectors)}
                meta={say(text.noConnectorsMeta, { name: agent.name })}
              />
            );
          return (
            <InfoPaneCardList labelledBy={headingId}>
              {shown.map((plugin) => (
                <ConnectorRow
                  key={plugin.pluginId}
                  {...{ agent, plugin, access, credentials, hasServiceAccounts }}
                  servers={servers.filter(({ pluginId }) => pluginId === plugin.pluginId)}
                />
              ))}
            </InfoPaneCardList>
          );
        },
      })}
    </InfoPaneSection>
  );
}

interface ConnectorRowProps {
  agent: AgentRow;
  plugin: BotPlugin;
  access: TeamBotPluginsAccess;
  credentials: ReturnType<typeof useCredentialActions>;
  hasServiceAccounts: boolean;
  /** The Bot's servers, as they are for the viewer. */
  servers: readonly McpServerSummary[];
}

function ConnectorRow(props: ConnectorRowProps) {
  const { agent, plugin, access, credentials, hasServiceAccounts, servers } = props;
  const texts = useTexts();
  const { say } = texts;
  const { openCustomize, openTeamBot } = use(ShellActionsContext) ?? {};
  const alerts = useAlert();
  const name = plugin.displayName.trim() || plugin.name;
  // The marketplace has no page for a server of the team's own.
  const openPage = plugin.ownedByMarketplace
    ? openCustomize && (() => openCustomize({ kind: 'plugin', id: plugin.pluginId }))
    : openTeamBot && (() => openTeamBot({ agentId: agent.id, panel: 'plugins', pluginId: plugin.pluginId }));
  const { running, canOpenPluginPage, run } = credentials;
  const isRunning = running?.pluginId === plugin.pluginId;
  const offered = credentialActionsOf(plugin, { canOpenPluginPage }).filter(
    (action) => hasServiceAccounts || action !== 'switch-to-service-account',
  );
  const waiting = servers.find(({ status }) => status === 'needsAuth');
  const ownServer = plugin.credential?.source === 'per_user' ? waiting : undefined;
  const signIn = useSignInState(ownServer);
  const sessionId = useMainSessionId(agent.id);
  const signOut = useSignOutOfBot({ agentId: agent.id, botName: agent.name, sessionId }, servers);

  const askToDisconnect = () =>
    alerts.raise({
      kind: 'confirm',
      title: say(text.disconnectTitle, { name }),
      description: say(text.disconnectDetail, { botName: agent.name }),
      confirmLabel: say(text.disconnect),
      destructive: true,
      perform: () =>
        access.remove(plugin.pluginId).then(
          () => null,
          (error: unknown) => {
            captureError(error, { area: 'bot-accounts', level: 'warning' });
            return say(text.removeFailed);
          },
        ),
    });
  return (
    <InfoPaneRow
      lead={<ConnectorIcon name={name} iconUrl={plugin.logoUrl ?? undefined} size={24} />}
      title={name}
      meta={
        isRunning && running.cancel
          ? say(text.waitingForSignIn, { name })
          : (signIn?.text ?? credentialLineOf(texts, plugin))
      }
      wrap="meta"
      paneKey={`connector:${plugin.pluginId}`}
      {...(openPage && { label: say(text.openNamed, { name }), onOpen: openPage })}
      trailing={
        isRunning && running.cancel ? (
          <Button size="sm" onClick={running.cancel}>
            {say(text.cancel)}
          </Button>
        ) : (
          ownServer && <ConnectAction agentId={agent.id} server={ownServer} name={name} />
        )
      }
      actions={
        <>
          {offered.map((action) => (
            <KitMenu.Item
              key={action}
              tone={action === 'remove' ? 'danger' : undefined}
              leading={<Icon name={credentialActionLooks[action].icon} />}
              disabled={running !== null}
              onSelect={() => run(plugin, action)}
            >
              {say(credentialActionLooks[action].label)}
            </KitMenu.Item>
          ))}
          {signOut && (
            <KitMenu.Item tone="danger" leading={<Icon name="person" />} onSelect={signOut}>
              {say(text.disconnectOwn)}
            </KitMenu.Item>
          )}
          <KitMenu.Item
            tone="danger"
            leading={<Icon name="plug-slash" />}
            disabled={access.isPending}
            onSelect={() => void askToDisconnect()}
          >
            {say(text.disconnect)}
          </KitMenu.Item>
        </>
      }
    />
  );
}

export function AddButton({ label, onAdd }: { label: string; onAdd(): void }) {
  const say = useTranslate();
  return (
    <Button size="sm" variant="secondary" leadingIcon="plus" aria-label={label} onClick={onAdd}>
      {say(text.add)}
    </Button>
  );
}

export const EmptyCard = ({ icon, title, meta }: { icon: IconName; title: string; meta: string }) => (
  <InfoPaneCardList>
    <InfoPaneRow lead={<Icon name={icon} />} title={title} meta={meta} wrap="meta" />
  </InfoPaneCardList>
);
