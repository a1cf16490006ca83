import { useCallback } from 'react';
import { createCell } from '../../foundation/resources/cell.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';

/** How often each Bot was changed since the page began: a Bot is glad about every change. */
const counts = createCell<ReadonlyMap<string, number>>(new Map(), { name: 'avatars.bot-reactions' });

export const noteBotUpdated = (agentId: string): void =>
  counts.update((old) => new Map(old).set(agentId, (old.get(agentId) ?? 0) + 1));

export const useReactionCount = (agentId: string): number =>
  useStoreSelector(
    counts,
    useCallback((all) => all.get(agentId) ?? 0, [agentId]),
  );
