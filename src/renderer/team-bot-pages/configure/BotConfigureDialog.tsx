import { type ComponentType, use, useId, useMemo, useState } from 'react';
import { BotSettings } from '../../bots/manage/BotSettings.tsx';
import { RoutinesSection } from '../../bots/manage/routines/RoutinesSection.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { type ShellActions, ShellActionsContext } from '../../client/shellActions.ts';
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
import { type ToolPanel, ToolsTab } from './ToolsTab.tsx';

const TABS = ['tools', 'memories', 'automations', 'analytics'] as const;
type Tab = (typeof TABS)[number];

interface ConfigureDialogProps {
  agent: AgentRow;
  /** What opens over this dialog. */
  panels: Readonly<Record<ToolPanel, ComponentType<TeamBotPanelProps>>>;
  onClose(): void;
}

/** All that a team Bot's managers set up. */
export function BotConfigureDialog({ agent, panels, onClose }: ConfigureDialogProps) {
  const say = useTranslate();
  const id = useId();
  const { name } = useAgentLabel(agent);
  const [tab, setTab] = useState<Tab>('tools');
  const [pane, setPane] = useState<'vault' | 'shared-memories' | null>(null);
  const [opened, setOpened] = useState<{ panel: ToolPanel; pluginId?: string | undefined } | null>(null);
  const shell = use(ShellActionsContext);
  // Rows that lead to another panel open it over this dialog, and come back to it.
  const shellAbove = useMemo(
    (): ShellActions | null =>
      shell && {
        ...shell,
        openTeamBot: ({ panel, pluginId }) => panel !== 'details' && setOpened({ panel, pluginId }),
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
            <InfoPaneTabs<Tab>
              label={say(text.tabs)}
              className="tamb-configure__tabs"
              activeFill="hover"
              size="md"
              tabs={TABS.map((value) => ({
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
      {Panel && <Panel agentId={agent.id} pluginId={opened.pluginId} onClose={() => setOpened(null)} />}
    </SetupDialog>
  );
}
