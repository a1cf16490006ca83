import { use, useEffect, useMemo, useRef } from 'react';
import { skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';
import { useClient } from '../../client/useClient.tsx';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { ComposerFeaturesContext } from './composerFeatures.ts';
import type { PromptEditorOptions } from './editor/editorOptions.ts';
import type { MentionRoster } from './menus/menuOptions.ts';

/** In a group its members are addressed. With one Bot, the user's other Bots can be pointed to. */
function mentionRosterOf({ agents, agentsById }: RosterSnapshot, agentId: string): MentionRoster {
  const room = agentsById.get(agentId);
  const people = room?.people?.filter(({ isViewer }) => !isViewer) ?? [];
  if (room?.isGroup)
    return {
      agents: room.memberIds.flatMap((id) => agentsById.get(id) ?? []),
      people,
      canMentionEveryone: true,
    };
  return { agents: agents.rows.filter(({ id }) => id !== agentId), people, canMentionEveryone: false };
}

export type MenuOptions = Pick<PromptEditorOptions, 'mention' | 'skill' | 'emoji' | 'replacesEmoticons'>;

/** The editor keeps the first that it is given, so they look up the Bot of the moment at each key. */
export function useMenuOptions(agentId: string): MenuOptions {
  const { roster, uiState, workflows } = useClient();
  const { menuSourcesFor } = use(ComposerFeaturesContext);
  const latest = useRef({ agentId, menuSourcesFor });
  useEffect(() => {
    latest.current = { agentId, menuSourcesFor };
  });

  return useMemo(() => {
    const sources = () => latest.current.menuSourcesFor?.(latest.current.agentId);
    const skill: NonNullable<MenuOptions['skill']> = {
      loadSkills: () => workflows.firstRead(latest.current.agentId),
      getSkills: () =>
        workflows
          .latestSkills(latest.current.agentId)
          .map((one) => ({ ...one, displayLabel: skillTitleOf(one.name, texts.get().locale) })),
      resolveSkillIcon: (one) => sources()?.resolveSkillIcon?.(one),
      getActions: () => sources()?.getActions?.() ?? [],
    };
    return {
      skill,
      mention: {
        ...skill,
        getRoster: () => mentionRosterOf(roster.snapshots.get(), latest.current.agentId),
        getMcpSection: () => sources()?.getMcpSection?.() ?? [],
        getRecents: () => uiState.mentionRecents.get(),
        onChosen: uiState.noteMention,
      },
      emoji: { getRecentIds: () => uiState.emojiRecents.get(), onChosen: uiState.noteEmoji },
      replacesEmoticons: true,
    };
  }, [roster, uiState, workflows]);
}
