import { useEffect, useState } from 'react';
import { useMainAgent } from '../../client/roster/useMainAgent.ts';
import { hasContent, noContent } from '../../client/send/drafts/composerDraft.ts';
import { NEW_TASK_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { canHaveThreads } from '../board-rows/useSidebarThreadRows.ts';
import type { ComposerTarget } from './BotPicker.tsx';

/** The picker draws all of its options. Any other Bot is the target when the view is opened from its chat. */
const MOST_OFFERED = 50;

/**
 * The Bot that the user picked, else the main one, else the one whose chat was open. It never changes by itself, and a
 * task that is half written finds its Bot again. If that is gone, the user picks another: the words were meant for it.
 */
export function useTasksComposerTarget(): ComposerTarget | null {
  const { drafts, roster, selection, taskAddressee } = useClient();
  const main = useMainAgent();
  const [cameFromId] = useState(selection.readCurrentAgentId);
  const isBegun = useStoreSelector(drafts.snapshotsFor(NEW_TASK_SLOT_KEY), ({ draft }) =>
    hasContent(draft ?? noContent),
  );
  const [pickedId, setPickedId] = useState(isBegun ? taskAddressee.snapshots.get() : null);
  const mainId = main.kind === 'known' ? main.agentId : null;
  const bots = useStoreSelector(roster.snapshots, ({ agents, agentsById }) => {
    const first = [mainId, cameFromId].flatMap((id) => agentsById.get(id ?? '') ?? []);
    const recent = agents.rows.values().filter(canHaveThreads).take(MOST_OFFERED);
    const picked = agentsById.get(pickedId ?? '');
    return [...new Set([...first, ...recent, ...(picked ? [picked] : [])])].filter(canHaveThreads);
  });
  const picked = bots.find(({ id }) => id === pickedId);
  const bot = picked ?? bots[0];
  const isGone = isBegun && pickedId !== null && !picked;
  if (bot && !picked && !isGone) {
    // The most recent Bot changes as soon as another one speaks.
    const isSteady = !isBegun && (bot.id === mainId || bot.id === cameFromId);
    const nextId = isSteady ? null : bot.id;
    if (nextId !== pickedId) setPickedId(nextId);
  }
  const addresseeId = isGone ? undefined : bot?.id;
  useEffect(() => {
    if (isBegun && addresseeId) taskAddressee.change(() => addresseeId);
  }, [isBegun, addresseeId, taskAddressee]);
  return bot ? { bots, bot, isGone, onPickBot: setPickedId } : null;
}
