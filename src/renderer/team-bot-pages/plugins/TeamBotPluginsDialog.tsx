import { use, useState } from 'react';
import type { BotPlugin } from '../../../contracts/host/botContents.ts';
import { skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { credentialLineOf } from '../../bots/manage/connectors/credentialActions.ts';
import { shownValueOf } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { type TeamBotPluginsAccess, useTeamBotAccess } from '../../client/sharing/useTeamBotAccess.ts';
import { canManageBot } from '../../client/team/teamBotTests.ts';
import type { CatalogEntry } from '../../connectors/catalog/catalogEntry.ts';
import { useCatalogWithServers } from '../../connectors/catalog/useCatalog.ts';
import { CustomConnectorForm } from '../../connectors/custom-server/CustomConnectorForm.tsx';
import {
  ConnectorTypeBadge,
  CustomTabs,
  PluginTile,
  SecretTile,
} from '../../connectors/custom-server/teamBotParts.tsx';
import {
  type BotPluginsPane,
  reconcilePluginsPane,
} from '../../connectors/marketplace/model/botPluginsPane.ts';
import { type PluginListItem, sortPluginList } from '../../connectors/marketplace/model/pluginList.ts';
import { useServerSecrets } from '../../connectors/useServerSecrets.ts';
import { KitDialogAction } from '../../platform/app-kit/dialog/actions.tsx';
import { InfoPaneEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { TextInput } from '../../platform/ui-kit/fields/TextInput.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import {
  SetupActions,
  SetupActionsHostContext,
  SetupBody,
  SetupDialog,
  SetupHeader,
  SetupPageHeader,
} from '../setup/dialogShell.tsx';
import { SetupAddToggle } from '../setup/SetupAddToggle.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { text } from './messages.ts';
import { NewSecretPane, SecretsList, sortedSecrets } from './secrets.tsx';
import { useAskToRemove } from './useAskToRemove.ts';

interface PaneProps {
  agent: AgentRow;
  access: TeamBotPluginsAccess;
  catalog: readonly CatalogEntry[] | undefined;
  secrets: ReturnType<typeof useServerSecrets>;
  pane: BotPluginsPane;
  go(pane: BotPluginsPane): void;
}

const titleOf = ({ displayName, name }: BotPlugin, entry?: CatalogEntry) =>
  displayName.trim() || entry?.displayName || name;

const report = (write: Promise<unknown>) =>
  void write.catch((error: unknown) => captureError(error, { area: 'bot-plugins', level: 'warning' }));

/** A server that the team has described itself. With the plugin, that description is gone. */
const isOwnServer = ({ ownedByMarketplace, mcpConfigJson }: BotPlugin) =>
  !ownedByMarketplace && mcpConfigJson !== undefined;

/** What the marketplace has can be added again at a press, so nobody is asked. */
function useRemovePlugin({ agent, access }: PaneProps) {
  const askToRemove = useAskToRemove(agent);
  return async (plugin: BotPlugin, title: string) => {
    if (!isOwnServer(plugin) || (await askToRemove(title))) await access.remove(plugin.pluginId);
  };
}

/** What a team Bot works with: plugins of the marketplace, servers of the team's own, and secrets. */
export function TeamBotPluginsDialog({ agent, onClose }: { agent: AgentRow; onClose(): void }) {
  const say = useTranslate();
  const { pluginsAccess: access } = useTeamBotAccess(agent.id);
  const catalog = useCatalogWithServers()?.catalog.filter(({ native }) => !native);
  const secrets = useServerSecrets(agent.serverId);
  const [chosen, setChosen] = useState<BotPluginsPane>({ kind: 'list' });
  const secretNames = (secrets && shownValueOf(secrets.secrets))?.map(({ name }) => name) ?? [];
  const pane = reconcilePluginsPane(chosen, access.known?.plugins ?? [], catalog ?? [], secretNames);
  return (
    <SetupDialog label={say(text.title)} onClose={onClose}>
      <Pane {...{ agent, access, catalog, secrets, pane }} go={setChosen} />
    </SetupDialog>
  );
}

function Pane(props: PaneProps) {
  const { pane } = props;
  switch (pane.kind) {
    case 'list':
      return <ListPane {...props} />;
    case 'connected':
      return <ConnectedPane {...props} />;
    case 'custom':
      return <CustomPane {...props} />;
    case 'plugin':
      return pane.plugin && <PluginPane {...props} plugin={pane.plugin} from={pane.from} />;
    case 'catalog':
      return pane.entry && <EntryPane {...props} entry={pane.entry} isAdded={pane.isAdded === true} />;
    case 'plugin-skills':
    case 'catalog-skills':
      return <SkillsPane {...props} />;
    case 'secret':
      return <SecretPane {...props} name={pane.name} />;
  }
}

function ListPane(props: PaneProps) {
  const { agent, access, catalog, secrets, go } = props;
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
    return (
      <InfoPaneRow
        key={id}
        lead={<PluginTile name={title} iconUrl={plugin?.logoUrl ?? entry?.iconUrl} />}
        title={title}
        meta={plugin?.description || entry?.description}
        paneKey={`plugin:${id}`}
        onOpen={() =>
          go(
            plugin
              ? { kind: 'plugin', pluginId: id, from: 'list' }
              : { kind: 'catalog', entryId: id, from: 'list' },
          )
        }
        trailing={
          canManage && (
            <SetupAddToggle
              title={title}
              addedLabel={say(text.added)}
              isAdded={plugin !== undefined}
              isDisabled={isHeld}
              onChange={() => report(plugin ? removePlugin(plugin, title) : access.add(id))}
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
                emptyLabel={say(text.noMatches, { query: query.trim() })}
                rows={found.map(rowOf)}
              />
            ) : (
              <InfoPaneEmptyCopy>{say(text.loading)}</InfoPaneEmptyCopy>
            ),
        })}
      </SetupBody>
    </>
  );
}

function ConnectedPane(props: PaneProps) {
  const { agent, access, catalog = [], secrets, go } = props;
  const removePlugin = useRemovePlugin(props);
  const texts = useTexts();
  const { say, locale } = texts;
  const isHeld = access.isPending || !access.known;
  const shared = sortedSecrets((secrets && shownValueOf(secrets.secrets)) ?? [], locale);
  return (
    <>
      <SetupHeader title={say(text.connected)} back={{ onBack: () => go({ kind: 'list' }) }} />
      <SetupBody>
        <WriteFailureNotice failure={access.writeFailed} />
        {access.listing.panel({
          value: ({ plugins }) => (
            <SetupSection
              label={say(text.connected)}
              emptyLabel={say(text.nothingConnected)}
              rows={[
                ...plugins
                  .filter(({ isBotSkills }) => !isBotSkills)
                  .map((plugin) => {
                    const { pluginId } = plugin;
                    const entry = catalog.find(({ id }) => id === pluginId);
                    const title = titleOf(plugin, entry);
                    return (
                      <InfoPaneRow
                        key={pluginId}
                        lead={<PluginTile name={title} iconUrl={plugin.logoUrl ?? entry?.iconUrl} />}
                        title={title}
                        meta={credentialLineOf(texts, plugin) ?? (plugin.description || entry?.description)}
                        paneKey={`plugin:${pluginId}`}
                        isDisabled={isHeld}
                        onOpen={() => go({ kind: 'plugin', pluginId, from: 'connected' })}
                        trailing={
                          canManageBot(agent) && (
                            <SetupAddToggle
                              title={title}
                              addedLabel={say(text.added)}
                              isAdded
                              isDisabled={isHeld}
                              onChange={() => report(removePlugin(plugin, title))}
                            />
                          )
                        }
                      />
                    );
                  }),
                ...shared.map(({ name, description }) => (
                  <InfoPaneRow
                    key={`secret ${name}`}
                    lead={<SecretTile name={name} />}
                    title={name}
                    meta={description}
                    end="chevron"
                    paneKey={`secret:${name}`}
                    onOpen={() => go({ kind: 'secret', name, from: 'connected' })}
                  />
                )),
              ]}
            />
          ),
        })}
      </SetupBody>
    </>
  );
}

const namesOf = ({ known }: TeamBotPluginsAccess) => known?.plugins.map(({ name }) => name) ?? [];

function CustomPane({ agent, access, secrets, go }: PaneProps) {
  const say = useTranslate();
  const actionsHost = use(SetupActionsHostContext);
  const [isAdding, setAdding] = useState(false);
  const showList = () => go({ kind: 'list' });
  if (isAdding && secrets)
    return <NewSecretPane agent={agent} secrets={secrets} onBack={() => setAdding(false)} />;
  return (
    <>
      <SetupHeader title={say(text.customTitle)} back={{ onBack: showList }} />
      <SetupBody>
        <CustomTabs
          actionsHost={actionsHost}
          secrets={<SecretsList agent={agent} secrets={secrets} onAdd={() => setAdding(true)} />}
          onBack={showList}
          renderServer={(host) => (
            <CustomConnectorForm
              kind="create"
              existingServerNames={namesOf(access)}
              pinnedActionsHost={host}
              addServer={access.createCustom}
              onCreated={() => go({ kind: 'connected' })}
              onDone={showList}
            />
          )}
        />
      </SetupBody>
    </>
  );
}

function PluginPane(props: PaneProps & { plugin: BotPlugin; from: 'list' | 'connected' }) {
  const { agent, access, catalog = [], plugin, from, go } = props;
  const texts = useTexts();
  const { say } = texts;
  const askToRemove = useAskToRemove(agent);
  const actionsHost = use(SetupActionsHostContext);
  const { pluginId, connectorType, skills } = plugin;
  const entry = catalog.find(({ id }) => id === pluginId);
  const title = titleOf(plugin, entry);
  const credentialLine = credentialLineOf(texts, plugin);
  const goBack = () => go({ kind: from });
  const isCustom = isOwnServer(plugin);
  const remove = async () => {
    if (await askToRemove(title)) await access.remove(pluginId);
  };
  const removal = (
    <KitDialogAction variant="ghost" destructive disabled={access.isPending} onClick={() => report(remove())}>
      {say(text.removeFrom, { botName: agent.name })}
    </KitDialogAction>
  );
  return (
    <>
      <SetupHeader back={{ onBack: goBack }} />
      <SetupBody>
        <SetupPageHeader
          mark={<PluginTile name={title} iconUrl={plugin.logoUrl ?? entry?.iconUrl} />}
          title={title}
          description={plugin.description || entry?.description}
        />
        {credentialLine ? (
          <KitText level="label" color="secondary">
            {credentialLine}
          </KitText>
        ) : (
          <ConnectorTypeBadge type={connectorType} />
        )}
        <SkillsRow count={skills.length} onOpen={() => go({ kind: 'plugin-skills', pluginId, from })} />
        {isCustom && canManageBot(agent) ? (
          <>
            <div>{removal}</div>
            <CustomConnectorForm
              kind="edit"
              plugin={{ name: plugin.name, mcpConfigJson: plugin.mcpConfigJson ?? '' }}
              existingServerNames={namesOf(access)}
              pinnedActionsHost={actionsHost}
              failure={null}
              isPending={access.isPending}
              updateServer={async (name, config) => {
                await access.updateCustom(plugin, { name, config });
                goBack();
              }}
              onDone={goBack}
            />
          </>
        ) : (
          <WriteFailureNotice failure={access.writeFailed} />
        )}
      </SetupBody>
      {!isCustom && canManageBot(agent) && <SetupActions>{removal}</SetupActions>}
    </>
  );
}

function EntryPane(props: PaneProps & { entry: CatalogEntry; isAdded: boolean }) {
  const { agent, access, entry, isAdded, go } = props;
  const say = useTranslate();
  const { id: entryId, displayName, description, iconUrl, skills } = entry;
  return (
    <>
      <SetupHeader back={{ onBack: () => go({ kind: 'list' }) }} />
      <SetupBody>
        <SetupPageHeader
          mark={<PluginTile name={displayName} iconUrl={iconUrl} />}
          title={displayName}
          description={description}
        />
        <SkillsRow
          count={skills.length}
          onOpen={() => go({ kind: 'catalog-skills', entryId, from: 'list' })}
        />
        <WriteFailureNotice failure={access.writeFailed} />
      </SetupBody>
      {canManageBot(agent) && (
        <SetupActions>
          <KitDialogAction
            variant="primary"
            disabled={isAdded || !access.known}
            isPending={access.isPending}
            onClick={() => report(access.add(entryId))}
          >
            {say(isAdded ? text.added : text.addTo, { botName: agent.name })}
          </KitDialogAction>
        </SetupActions>
      )}
    </>
  );
}

function SkillsRow({ count, onOpen }: { count: number; onOpen(): void }) {
  const say = useTranslate();
  if (count === 0) return null;
  const row = (
    <InfoPaneRow
      key="skills"
      lead={<Icon name="book" />}
      title={say(text.skills)}
      meta={say(text.skillCount, { count })}
      end="chevron"
      paneKey="skills"
      onOpen={onOpen}
    />
  );
  return <SetupSection label={say(text.skills)} rows={[row]} />;
}

const SkillsList = ({ skills }: { skills: readonly { name: string; description?: string }[] }) => {
  const { say, locale } = useTexts();
  return (
    <SetupSection
      label={say(text.skills)}
      rows={skills.map(({ name, description }) => (
        <InfoPaneRow
          key={name}
          lead={<Icon name="book" />}
          title={skillTitleOf(name, locale)}
          meta={description}
          wrap="meta"
        />
      ))}
    />
  );
};

function SkillsPane({ pane, go }: PaneProps) {
  const say = useTranslate();
  if (pane.kind === 'plugin-skills' && pane.plugin) {
    const { plugin, pluginId, from } = pane;
    return (
      <>
        <SetupHeader
          title={say(text.skillsOf, { name: titleOf(plugin) })}
          back={{ onBack: () => go({ kind: 'plugin', pluginId, from }) }}
        />
        <SetupBody>
          <SkillsList skills={plugin.skills} />
        </SetupBody>
      </>
    );
  }
  if (pane.kind !== 'catalog-skills' || !pane.entry) return null;
  const { entry, entryId, from } = pane;
  return (
    <>
      <SetupHeader
        title={say(text.skillsOf, { name: entry.displayName })}
        back={{ onBack: () => go({ kind: 'catalog', entryId, from }) }}
      />
      <SetupBody>
        <SkillsList skills={entry.skills} />
      </SetupBody>
    </>
  );
}

function SecretPane({ agent, secrets, go, name }: PaneProps & { name: string }) {
  const say = useTranslate();
  const askToRemove = useAskToRemove(agent);
  const secret = (secrets && shownValueOf(secrets.secrets))?.find((one) => one.name === name);
  const remove = async () => {
    if (await askToRemove(name)) secrets?.remove(name);
  };
  return (
    <>
      <SetupHeader back={{ onBack: () => go({ kind: 'connected' }) }} />
      <SetupBody>
        <SetupPageHeader mark={<SecretTile name={name} />} title={name} description={secret?.description} />
        <WriteFailureNotice failure={secrets?.removeFailure} />
      </SetupBody>
      {canManageBot(agent) && secrets && (
        <SetupActions>
          <KitDialogAction
            variant="ghost"
            destructive
            isPending={secrets.isPending}
            onClick={() => void remove()}
          >
            {say(text.remove)}
          </KitDialogAction>
        </SetupActions>
      )}
    </>
  );
}
