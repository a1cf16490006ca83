import { useId } from 'react';
import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { mcpStatusText } from '../../../client/integrations/mcp/connectorTexts.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ConnectorIcon } from '../../card/ConnectorIcon.tsx';
import { PluginAddedChip } from '../grid/chips.tsx';
import { PluginsGrid, PluginsGroup } from '../grid/PluginsGroup.tsx';
import { useMarketplace } from '../marketplaceContext.ts';
import { text } from './messages.ts';
import { text as statusText } from '../grid/messages.ts';
import { PluginsRow, ROW_ICON_PX } from './PluginsRow.tsx';

/** What the product itself serves, with nothing to install. */
export function ConnectorServersSection({ servers }: { servers: readonly McpServerSummary[] }) {
  const say = useTranslate();
  const titleId = useId();
  if (servers.length === 0) return null;
  return (
    <PluginsGroup title={say(text.comesWithBots)} titleId={titleId}>
      <PluginsGrid labelledBy={titleId}>
        {servers.map((server) => (
          <ConnectorServerRow key={server.id} server={server} />
        ))}
      </PluginsGrid>
    </PluginsGroup>
  );
}

/** How many tools a server has, or why there are none. */
export function useServerSubtitle(): (server: McpServerSummary) => string {
  const texts = useTexts();
  return ({ status, statusDetail, toolCount }) => {
    const problem = status === 'connected' ? null : mcpStatusText(statusDetail, texts);
    return problem ?? (toolCount > 0 ? texts.say(text.tools, { count: toolCount }) : '');
  };
}

function ConnectorServerRow({ server }: { server: McpServerSummary }) {
  const say = useTranslate();
  const { open } = useMarketplace();
  const subtitleOf = useServerSubtitle();
  const { id, name, logoUrl, status } = server;
  return (
    <PluginsRow
      icon={<ConnectorIcon name={name} iconUrl={logoUrl} size={ROW_ICON_PX} />}
      name={name}
      subtitle={subtitleOf(server)}
      status={status === 'connected' && <PluginAddedChip>{say(statusText.connected)}</PluginAddedChip>}
      onOpen={() => open({ kind: 'installed', serverId: id })}
    />
  );
}
