import { useCallback } from 'react';
import type { Skill } from '../../../contracts/coordinator/skill.ts';
import { type ReadView, shownValueOf } from '../reads/readView.tsx';
import { useKeyedStoreRead, useReadValue, useStoreRead } from '../reads/useStoreRead.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';
import { useSkillsRefresh } from './useSkillsRefresh.ts';

const LIBRARY = { name: 'skill-library', copy: text.libraryFailed };
const BOT_SKILLS = { name: 'bot-skills', copy: text.skillsFailed };

/** The user's own skills. If the box holds them, it is asked through the given Bot. */
export function useSkillLibrary(agentId: string | null): ReadView<Skill[]> {
  const { userSkillLibrarySnapshots: listed, refreshUserSkillLibrary, onBox } = useClient().workflows;
  const isHeldOnBox = useReadValue(LIBRARY, listed, ({ heldOnBox }) => heldOnBox) === true;
  const refreshBoth = useCallback(() => {
    if (agentId) onBox.refresh(agentId);
    refreshUserSkillLibrary();
  }, [agentId, onBox, refreshUserSkillLibrary]);
  const fromBox = useStoreRead(
    LIBRARY,
    isHeldOnBox && agentId ? onBox.snapshotsFor(agentId) : null,
    refreshBoth,
  );
  useSkillsRefresh(isHeldOnBox && shownValueOf(fromBox) === undefined ? agentId : null);
  const fromServer = useStoreRead(LIBRARY, listed, refreshUserSkillLibrary);
  return (isHeldOnBox ? fromBox : fromServer.map(({ skills }) => skills)).emptyAs([]);
}

/** What a Bot on the server carries for all its users. */
export const useBotSkills = (agentId: string): ReadView<Skill[]> =>
  useKeyedStoreRead(BOT_SKILLS, agentId, useClient().workflows.botSkills).emptyAs([]);
