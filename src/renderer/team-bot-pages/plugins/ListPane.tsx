import { useState } from 'react';
import { shownValueOf } from '../../client/reads/readView.tsx';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { PluginTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { type PluginListItem, sortPluginList } from '../../connectors/marketplace/model/pluginList.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { TextInput } from '../../platform/ui-kit/fields/TextInput.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import { SetupAddToggle } from '../setup/SetupAddToggle.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { CatalogWait } from './CatalogWait.tsx';
import { text } from './messages.ts';
import { type PaneProps, titleOf, report, useRemovePlugin } from './pane.ts';

export function ListPane(props: PaneProps) {
  const { agent, access, catalog, secrets, needsSetup, go } = props;
  const removePlugin = useRemovePlugin(props);
  const { say, locale } = useTexts();
  const [query, setQuery] = useState('');
  const canManage = canManageBot(agent);
  const isHeld = access.isPending || !access.known;
  const own = access.known?.plugins.filter(({ isBotSkills }) => !isBotSkills) ?? [];
  const secretCount = (secrets && shownValueOf(secrets.secrets))?.length ?? 0;
  const rowOf = (item: PluginListItem) => {
    const { entry } = item;
    const plugin = item.kind === 'installed' ? item.plugin : undefined;
    const id = plugin?.pluginId ?? entry?.id ?? '';
    const title = plugin ? titleOf(plugin, entry) : (entry?.displayName ?? '');
    const open = () =>
      go(
        plugin
          ? { kind: 'plugin', pluginId: id, from: 'list' }
          : { kind: 'catalog', entryId: id, from: 'list' },
      );
    const toggle = () => {
      if (plugin) report(removePlugin(plugin, title));
      else if (entry && needsSetup(entry)) open();
      else report(access.add(id));
    };
    return (
      <InfoPaneRow
        key={id}
        lead={<PluginTile name={title} iconUrl={plugin?.logoUrl ?? entry?.iconUrl} />}
        title={title}
        meta={plugin?.description || entry?.description}
        paneKey={`plugin:${id}`}
        onOpen={open}
        trailing={
          canManage && (
            <SetupAddToggle
              title={title}
              addedLabel={say(text.added)}
              isAdded={plugin !== undefined}
              isDisabled={isHeld}
              onChange={toggle}
            />
          )
        }
      />
    );
  };
  const found = catalog && sortPluginList({ catalog, listing: { plugins: own } }, { query, locale });
  return (
    <>
      <SetupHeader title={say(text.title)} description={say(text.lead, { botName: agent.name })} />
      <SetupBody>
        <TextInput
          size="lg"
          startIcon="search"
          aria-label={say(text.search)}
          placeholder={say(text.search)}
          value={query}
          onChange={({ currentTarget }) => setQuery(currentTarget.value)}
        />
        <WriteFailureNotice failure={access.writeFailed} />
        {query.trim() === '' && (
          <SetupSection
            label={say(text.connected)}
            rows={[
              <InfoPaneRow
                key="connected"
                lead={<Icon name="plug" />}
                title={say(text.connected)}
                meta={access.known && say(text.connectedCount, { count: own.length + secretCount })}
                end="chevron"
                paneKey="connected"
                onOpen={() => go({ kind: 'connected' })}
              />,
              canManage && (
                <InfoPaneRow
                  key="custom"
                  lead={<Icon name="plus" />}
                  title={say(text.customTitle)}
                  meta={say(text.customLead)}
                  end="chevron"
                  paneKey="custom"
                  onOpen={() => go({ kind: 'custom' })}
                />
              ),
            ]}
          />
        )}
        {access.listing.row({
          value: () =>
            found ? (
              <SetupSection
                key={query.trim()}
                title={say(text.allPlugins)}
                emptyLabel={query.trim() && say(text.noMatches, { query: query.trim() })}
                rows={found.map(rowOf)}
              />
            ) : (
              <CatalogWait />
            ),
        })}
      </SetupBody>
    </>
  );
}
