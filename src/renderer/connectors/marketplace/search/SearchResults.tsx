import { useEffect, useMemo } from 'react';
import { marketplaceSearchRecordOf } from '../../../../contracts/host/telemetry/reports/connectors.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { searchCatalog } from '../../catalog/searchCatalog.ts';
import { useConnectedMacApps, useVisibleMacApps } from '../../mac-apps/visibleApps.ts';
import { BotSkillsList, useFoundSkills } from '../browse/BotSkillsList.tsx';
import { MarketplaceCatalogSection } from '../browse/CatalogSection.tsx';
import { ConnectorServersSection } from '../browse/ConnectorServers.tsx';
import { InstalledItems } from '../browse/InstalledItems.tsx';
import { searchServers } from './searchSuggestions.ts';
import { ThisMacSearchSection } from '../browse/ThisMac.tsx';
import { EmptyPage } from '../EmptyPage.tsx';
import { useMarketplace } from '../marketplaceContext.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { pluginGridRows, rankRowsByMatchedServers } from '../model/gridRows.ts';

/** All that a search finds: first what the user has. */
export function SearchResults({ query }: { query: string }) {
  const { say, locale } = useTexts();
  const { reports } = useClient();
  const { data, agentId, open } = useMarketplace();
  const { servers, orvoServers, catalog, offered, effectivePlugins, isCatalogPending } = data;
  const installed = useMemo(
    () =>
      rankRowsByMatchedServers(pluginGridRows(servers, catalog, effectivePlugins), {
        matchedServers: searchServers(servers, query),
        trimmedQuery: query,
        locale,
      }),
    [servers, catalog, effectivePlugins, query, locale],
  );
  const found = useMemo(() => {
    const known = new Set(installed.flatMap((row) => (row.kind === 'plugin' ? [row.entry.id] : [])));
    return searchCatalog(offered, query, locale)
      .map(({ entry }) => entry)
      .filter(({ id }) => !known.has(id));
  }, [offered, installed, query, locale]);
  /** The product's own servers are there for everybody, even while they are turned off. */
  const served = useMemo(() => {
    const known = new Set(installed.flatMap((row) => (row.kind === 'connector' ? [row.server.id] : [])));
    return searchServers(orvoServers, query).filter(({ id }) => !known.has(id));
  }, [orvoServers, installed, query]);
  const skills = useFoundSkills(agentId, query);
  const hasMacApps = useConnectedMacApps(useVisibleMacApps(query)).length > 0;

  const foundIds = isCatalogPending ? null : found.map(({ id }) => id).join('\n');
  useEffect(() => {
    if (foundIds === null) return;
    const search = {
      searchId: crypto.randomUUID(),
      query,
      pluginIds: foundIds === '' ? [] : foundIds.split('\n'),
      ...(agentId !== null && { agentId }),
    };
    const record = marketplaceSearchRecordOf(search);
    if (record) reports.reportMarketplaceSearch(record);
  }, [reports, query, foundIds, agentId]);

  const hasFound = [installed, found, served, skills].some(({ length }) => length > 0) || hasMacApps;
  if (!hasFound && !isCatalogPending)
    return (
      <EmptyPage title={say(text.nothingFound, { query })} hint={say(text.nothingFoundHint)}>
        {!data.isOrvoConnectorsOnly && (
          <Button onClick={() => open({ kind: 'custom-plugin' })}>{say(sharedText.addYourOwn)}</Button>
        )}
      </EmptyPage>
    );
  return (
    <>
      <h1 tabIndex={-1}>{say(text.resultsFor, { query })}</h1>
      {installed.length > 0 && <InstalledItems title={say(sharedText.installed)} rows={installed} />}
      <ThisMacSearchSection query={query} onOpenApp={(app) => open({ kind: 'mac-app', app })} />
      {found.length > 0 && (
        <MarketplaceCatalogSection title={say(sharedText.marketplace)} items={found} showsMarketplace />
      )}
      <BotSkillsList skills={skills} />
      <ConnectorServersSection servers={served} />
    </>
  );
}
