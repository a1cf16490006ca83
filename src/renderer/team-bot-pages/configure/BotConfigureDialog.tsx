import { type ComponentType, use, useId, useMemo, useState } from 'react';
import { BotSettings } from '../../bots/manage/BotSettings.tsx';
import { RoutinesSection } from '../../bots/manage/routines/RoutinesSection.tsx';
import { SkillsSection } from '../../bots/manage/skills/SkillsSection.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { type ShellActions, ShellActionsContext, type TeamBotPlace } from '../../client/shellActions.ts';
import { InfoPaneTabs } from '../../platform/app-kit/info-pane/InfoPaneTabs.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { MemoriesTab, SharedMemories } from '../memories/MemoriesTab.tsx';
import { text as memoriesText } from '../memories/messages.ts';
import type { TeamBotPanelProps } from '../panels.ts';
import { SetupBody, SetupDialog, SetupHeader } from '../setup/dialogShell.tsx';
import { VaultPane } from '../vault/VaultPane.tsx';
import { text as vaultText } from '../vault/messages.ts';
import { AnalyticsTab } from './AnalyticsTab.tsx';
import './configure.css';
import { text } from './messages.ts';
import {
  CONFIGURE_TABS,
  type ConfigureTab,
  configureRouteOf,
  type RequestedPanel,
  type ToolPanel,
} from './route.ts';
import { ToolsTab } from './ToolsTab.tsx';

interface ConfigureDialogProps {
  agent: AgentRow;
  /** What opens over this dialog. */
  panels: Readonly<Record<ToolPanel, ComponentType<TeamBotPanelProps>>>;
  /** What it begins with. */
  panel?: RequestedPanel;
  onClose(): void;
}

/** All that a team Bot's managers set up. */
export function BotConfigureDialog({ agent, panels, panel = null, onClose }: ConfigureDialogProps) {
  const say = useTranslate();
  const id = useId();
  const { name } = useAgentLabel(agent);
  const [route] = useState(() => configureRouteOf(panel));
  const [tab, setTab] = useState(route.tab);
  const [pane, setPane] = useState<'vault' | 'shared-memories' | null>(null);
  const [opened, setOpened] = useState<
    (Omit<TeamBotPlace, 'agentId' | 'panel'> & { panel: ToolPanel }) | null
  >(route.detail ? { panel: route.detail } : null);
  const shell = use(ShellActionsContext);
  // Rows that lead to another panel open it over this dialog, and come back to it.
  const shellAbove = useMemo(
    (): ShellActions | null =>
      shell && {
        ...shell,
        openTeamBot: ({ panel, pluginId, secretName }) =>
          panel !== 'details' && setOpened({ panel, pluginId, secretName }),
        // The prompt stands in the chat beneath.
        seedPrompt(...seed) {
          onClose();
          shell.seedPrompt(...seed);
        },
      },
    [shell, onClose],
  );
  const Panel = opened && panels[opened.panel];
  const closePane = { onBack: () => setPane(null) };
  return (
    <SetupDialog onClose={onClose}>
      {pane === 'vault' && (
        <>
          <SetupHeader title={say(vaultText.vault)} back={closePane} />
          <SetupBody>
            <VaultPane agent={agent} />
          </SetupBody>
        </>
      )}
      {pane === 'shared-memories' && (
        <>
          <SetupHeader title={say(memoriesText.teamMemories)} back={closePane} />
          <SetupBody>
            <SharedMemories agent={agent} />
          </SetupBody>
        </>
      )}
      {pane === null && (
        <>
          <SetupHeader title={name} description={say(text.lead, { name })} />
          <SetupBody>
            <InfoPaneTabs<ConfigureTab>
              label={say(text.tabs)}
              activeFill="hover"
              size="md"
              tabs={CONFIGURE_TABS.map((value) => ({
                value,
                label: say(text[value]),
                tabId: `${id}-${value}-tab`,
                panelId: `${id}-panel`,
              }))}
              value={tab}
              onSelect={setTab}
            />
            <div
              key={tab}
              id={`${id}-panel`}
              role="tabpanel"
              aria-labelledby={`${id}-${tab}-tab`}
              className="tamb-configure__panel"
            >
              {tab === 'tools' && (
                <ShellActionsContext value={shellAbove}>
                  <ToolsTab
                    agent={agent}
                    onOpen={(panel) => setOpened({ panel })}
                    onOpenVault={() => setPane('vault')}
                  />
                </ShellActionsContext>
              )}
              {tab === 'skills' && <SkillsSection agentId={agent.id} />}
              {tab === 'memories' && (
                <MemoriesTab agent={agent} onOpenShared={() => setPane('shared-memories')} />
              )}
              {tab === 'automations' && (
                <ShellActionsContext value={shellAbove}>
                  <RoutinesSection agent={agent} />
                  <BotSettings agent={agent} />
                </ShellActionsContext>
              )}
              {tab === 'analytics' && <AnalyticsTab agent={agent} />}
            </div>
          </SetupBody>
        </>
      )}
      {Panel && (
        <Panel
          agentId={agent.id}
          pluginId={opened.pluginId}
          secretName={opened.secretName}
          onClose={() => setOpened(null)}
        />
      )}
    </SetupDialog>
  );
}
