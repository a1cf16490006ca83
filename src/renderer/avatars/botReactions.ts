import { useCallback } from 'react';
import { createCell } from '../../foundation/resources/cell.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';

/** How often each Bot was changed since the page began: a Bot is glad about every change. */
const counts = createCell<ReadonlyMap<string, number>>(new Map(), { name: 'avatars.bot-reactions' });

export const noteBotUpdated = (agentId: string): void =>
  counts.update((old) => new Map(old).set(agentId, (old.get(agentId) ?? 0) + 1));

const answered = new Map<string, number>();

/** Whether the Bot still has to react to its last change. Once asked, it counts as having reacted. */
export function takeReaction(agentId: string, count: number): boolean {
  if (count === (answered.get(agentId) ?? 0)) return false;
  answered.set(agentId, count);
  return true;
}

export const useReactionCount = (agentId: string): number =>
  useStoreSelector(
    counts,
    useCallback((all) => all.get(agentId) ?? 0, [agentId]),
  );
