import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { ConnectorIcon } from '../card/ConnectorIcon.tsx';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { AccountSlots } from '../plugin-detail/AccountSlots.tsx';
import { DetailHero, DetailSection } from '../plugin-detail/frame.tsx';
import { ServerInstructions } from '../plugin-detail/ServerInstructions.tsx';
import { ServerTools } from '../plugin-detail/ServerTools.tsx';
import { useServerSubtitle } from './browse/ConnectorServers.tsx';
import { useMarketplace } from './marketplaceContext.ts';
import { text } from './messages.ts';
import { pluginEntryOfServer } from './model/gridRows.ts';
import { PluginDetailPane } from './PluginDetailPane.tsx';

/** A server of the user's own has no entry in any catalogue. */
const entryOfServer = ({ id, name, url }: McpServerSummary): CatalogEntry => ({
  id,
  name,
  displayName: name,
  description: url ?? '',
  category: '',
  connectors: [{ name }],
  skills: [],
});

/** The page of a server that the user has. */
export function ServerPane({ server }: { server: McpServerSummary }) {
  const { catalog } = useMarketplace().data;
  if (server.servedBy === 'orvo') return <OrvoServerPage server={server} />;
  return (
    <PluginDetailPane
      entry={pluginEntryOfServer(server, catalog) ?? entryOfServer(server)}
      cameFrom={server}
    />
  );
}

/** What the product serves can't be removed, only switched off. */
function OrvoServerPage({ server }: { server: McpServerSummary }) {
  const say = useTranslate();
  const { actions } = useMarketplace();
  const subtitleOf = useServerSubtitle();
  return (
    <article className="tamb-plugins-detail">
      <DetailHero
        icon={<ConnectorIcon name={server.name} iconUrl={server.logoUrl} size={64} />}
        title={server.name}
        description={subtitleOf(server)}
      />
      <DetailSection title={say(text.account)}>
        <AccountSlots
          pluginTitle={server.name}
          slots={[server]}
          isBusy={actions.busyServerIds.has(server.id) || actions.activities.has(server.id)}
          accountActions={actions.accountActionsFor()}
        />
      </DetailSection>
      <DetailSection title={say(text.instructions)}>
        <ServerInstructions server={server} />
      </DetailSection>
      {server.status === 'connected' && (
        <DetailSection title={say(text.toolsTitle)}>
          <ServerTools server={server} />
        </DetailSection>
      )}
    </article>
  );
}
