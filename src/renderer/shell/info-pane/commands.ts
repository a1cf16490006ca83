import { use, useMemo } from 'react';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import type { PaletteCommand, UseCommands } from '../../client/paletteCommand.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

export const useCommands: UseCommands = function useInfoPaneCommands() {
  const say = useTranslate();
  const openPane = use(ShellActionsContext)?.openPane;
  const { selection, roster } = useClient();
  const isSimplified = useFeatureGate('tamb_simplified_right_pane');
  const agentId = useStoreSelector(selection.snapshots, ({ currentAgentId }) => currentAgentId);
  const agent = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const row = agentsById.get(agentId ?? '');
    return row && { isGroup: row.isGroup, isOwn: row.viewerIsOwner !== false };
  });
  return useMemo(() => {
    if (agentId === null || !agent) return [];
    const detail = say(text.details);
    const members: PaletteCommand = {
      id: 'info:members',
      label: say(text.members),
      icon: 'people',
      keywords: ['people', 'group', 'participants'],
      detail,
      run: () => openPane?.({ agentId, overviewTab: 'members' }),
    };
    const settings: PaletteCommand = {
      id: 'info:settings',
      label: say(agent.isGroup ? text.groupSettings : text.settings),
      icon: 'cog',
      keywords: ['details', 'notifications'],
      detail,
      run: () => openPane?.({ agentId, section: 'settings' }),
    };
    const overview: PaletteCommand = {
      id: 'info:overview',
      label: say(text.showDetails),
      icon: 'layout-sidebar-right',
      keywords: ['info', 'about', 'avatar'],
      shortcut: { hotkey: 'mod+shift+d', group: 'chats' },
      run: () => openPane?.({ agentId }),
    };
    return [
      ...(agent.isGroup ? [members] : []),
      ...(agent.isOwn && !isSimplified ? [settings] : []),
      overview,
    ];
  }, [agentId, agent, isSimplified, openPane, say]);
};
