import { useState } from 'react';
import { shownValueOf } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useTeamBotAccess } from '../../client/sharing/useTeamBotAccess.ts';
import { useCatalogWithServers } from '../../connectors/catalog/useCatalog.ts';
import {
  type BotPluginsPane,
  reconcilePluginsPane,
} from '../../connectors/marketplace/model/botPluginsPane.ts';
import { needsSetup } from '../../connectors/plugin-setup/setupValues.ts';
import { useServerSecrets } from './useServerSecrets.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SetupDialog } from '../setup/dialogShell.tsx';
import { ConnectedPane } from './ConnectedPane.tsx';
import { CustomPane } from './CustomPane.tsx';
import { EntryPane } from './EntryPane.tsx';
import { ListPane } from './ListPane.tsx';
import { text } from './messages.ts';
import type { PaneProps } from './pane.ts';
import { PluginPane } from './PluginPane.tsx';
import { SecretPane } from './SecretPane.tsx';
import { SkillsPane } from './SkillsPane.tsx';

interface DialogProps {
  agent: AgentRow;
  /** Begins with the page of this plugin, which the Bot has. Leaving that page closes the dialog. */
  pluginId?: string | undefined;
  /** Begins with the page of this secret. Leaving that page closes the dialog. */
  secretName?: string | undefined;
  onClose(): void;
}

/** What a team Bot works with: plugins of the marketplace, servers of the team's own, and secrets. */
export function TeamBotPluginsDialog({ agent, pluginId, secretName, onClose }: DialogProps) {
  const say = useTranslate();
  const { pluginsAccess: access } = useTeamBotAccess(agent.id);
  const listed = useCatalogWithServers();
  const catalog = listed?.catalog.filter(({ native }) => !native);
  const secrets = useServerSecrets(agent.serverId);
  const [chosen, setChosen] = useState<BotPluginsPane>(() => {
    if (secretName !== undefined) return { kind: 'secret', name: secretName, from: 'close' };
    return pluginId === undefined ? { kind: 'list' } : { kind: 'plugin', pluginId, from: 'close' };
  });
  const secretNames = (secrets && shownValueOf(secrets.secrets))?.map(({ name }) => name) ?? [];
  const pane = reconcilePluginsPane(chosen, access.known?.plugins ?? [], catalog ?? [], secretNames);
  return (
    <SetupDialog label={say(text.title)} onClose={onClose}>
      <Pane
        {...{ agent, access, catalog, secrets, pane, onClose }}
        needsSetup={(entry) => needsSetup(entry, listed?.effectivePlugins.get(entry.id))}
        go={setChosen}
      />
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
      return <SecretPane {...props} name={pane.name} from={pane.from} />;
  }
}
