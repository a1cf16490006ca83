import { use, useEffect, useMemo, useRef } from 'react';
import { skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';
import { useClient } from '../../client/useClient.tsx';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { routineReferenceOf } from '../chips/promptReferences.ts';
import { ComposerFeaturesContext } from './composerFeatures.ts';
import type { PromptEditorOptions } from './editor/editorOptions.ts';
import type { MentionRoster, MenuSkill } from './menus/menuOptions.ts';

/** In a group its members are addressed. With one Bot, the user's other Bots can be pointed to. */
function mentionRosterOf({ agents, agentsById }: RosterSnapshot, agentId: string | null): MentionRoster {
  const room = agentsById.get(agentId ?? '');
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

/**
 * The editor keeps the first options that it is given, so they look up the current Bot at each key press. Null stands
 * for a chat whose Bot isn't known yet.
 */
export function useMenuOptions(agentId: string | null): MenuOptions {
  const { automations, roster, uiState, workflows } = useClient();
  const features = use(ComposerFeaturesContext);
  const latest = useRef({ agentId, features });
  useEffect(() => {
    latest.current = { agentId, features };
  });

  return useMemo(() => {
    const sources = () => latest.current.features.menuSourcesFor?.(latest.current.agentId);
    /** Id of the Bot whose routines can be named. A group has none. */
    const routineOwner = () => {
      const bot = roster.agentNow(latest.current.agentId ?? '');
      return bot && !bot.isGroup ? bot.id : null;
    };
    const loadRoutines = () => {
      const owner = routineOwner();
      return owner === null ? null : automations.firstRead(owner);
    };
    const getRoutines = (): MenuSkill[] => {
      const owner = routineOwner();
      if (owner === null) return [];
      const known = shownValue(automations.snapshotsFor(owner).get()) ?? [];
      const { describeRoutine = (_, { triggerDescription }) => triggerDescription } = latest.current.features;
      return known.map((routine) => ({
        id: routineReferenceOf({ agentId: owner, automationId: routine.id }),
        name: routine.name,
        displayLabel: routine.name,
        description: '',
        trigger: { scheduleDescription: describeRoutine(owner, routine) },
      }));
    };
    const skill: NonNullable<MenuOptions['skill']> = {
      loadSkills() {
        const reads = [workflows.firstRead(latest.current.agentId), loadRoutines()].filter(
          (read) => read !== null,
        );
        return reads.length > 0 ? Promise.all(reads) : null;
      },
      getSkills: () => [
        ...workflows
          .latestSkills(latest.current.agentId)
          .map((one) => ({ ...one, displayLabel: skillTitleOf(one.name, texts.get().locale) })),
        ...getRoutines(),
      ],
      resolveSkillIcon: (one) => sources()?.resolveSkillIcon?.(one),
      getActions: () => sources()?.getActions?.() ?? [],
    };
    return {
      skill,
      mention: {
        ...skill,
        loadRoutines,
        getRoster: () => mentionRosterOf(roster.snapshots.get(), latest.current.agentId),
        getMcpSection: () => sources()?.getMcpSection?.() ?? [],
        loadTools: (query) => sources()?.loadTools?.(query) ?? null,
        getRecents: () => uiState.mentionRecents.get(),
        onChosen: uiState.noteMention,
      },
      emoji: { getRecentIds: () => uiState.emojiRecents.get(), onChosen: uiState.noteEmoji },
      replacesEmoticons: true,
    };
  }, [automations, roster, uiState, workflows]);
}
