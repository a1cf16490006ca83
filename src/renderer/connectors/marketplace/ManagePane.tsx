import { useMemo } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { BotSkillsList } from './browse/BotSkillsList.tsx';
import { InstalledItems } from './browse/InstalledItems.tsx';
import { EmptyPage } from './EmptyPage.tsx';
import { useMarketplace } from './marketplaceContext.ts';
import { text } from './messages.ts';
import { pluginGridRows } from './model/gridRows.ts';

/** All that the user has. */
export function ManagePane() {
  const say = useTranslate();
  const { data, agentId } = useMarketplace();
  const { servers, catalog, effectivePlugins } = data;
  const rows = useMemo(
    () => pluginGridRows(servers, catalog, effectivePlugins),
    [servers, catalog, effectivePlugins],
  );
  const isEmpty = rows.length === 0 && !data.isInstallStatePending && !data.haveServersFailed;
  return (
    <>
      <h1>{say(text.installed)}</h1>
      {isEmpty ? (
        <EmptyPage title={say(text.nothingInstalled)} hint={say(text.nothingInstalledHint)} />
      ) : (
        <InstalledItems title={say(text.pluginsAndConnectors)} rows={rows} />
      )}
      {agentId !== null && <BotSkillsList agentId={agentId} />}
    </>
  );
}
