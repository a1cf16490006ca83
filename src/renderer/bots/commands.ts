import { useMemo } from 'react';
import type { PaletteCommand, UseCommands } from '../client/paletteCommand.ts';
import { useClient } from '../client/useClient.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { botManageEntryOf, useManageEntryFacts } from './manage/manageEntry.ts';
import { text } from './manage/messages.ts';
import { useProfileAutomationsOpener } from './manage/lazyManageScreen.ts';

export const useCommands: UseCommands = function useManageCommands() {
  const say = useTranslate();
  const { roster, selection, manageStage } = useClient();
  const agentId = useStoreSelector(selection.snapshots, ({ currentAgentId }) => currentAgentId);
  const facts = useManageEntryFacts();
  const isShown = useStoreSelector(
    roster.snapshots,
    ({ agentsById }) => botManageEntryOf(agentsById.get(agentId ?? ''), facts).isShown,
  );
  const openProfile = useProfileAutomationsOpener(agentId);
  return useMemo(() => {
    if (agentId === null) return [];
    const manage: PaletteCommand = {
      id: 'bot:manage',
      label: say(text.manageBot),
      icon: 'sliders',
      keywords: ['analytics', 'usage', 'skills', 'files', 'memories', 'learnings', 'knowledge'],
      run: () => manageStage.open(agentId, 'general'),
    };
    const routines: PaletteCommand = {
      id: 'bot:team-routines',
      label: say(text.teamRoutines),
      icon: 'clock',
      keywords: ['automations', 'schedule'],
      run: () => openProfile?.('routines'),
    };
    return [...(isShown ? [manage] : []), ...(openProfile ? [routines] : [])];
  }, [agentId, isShown, manageStage, openProfile, say]);
};
