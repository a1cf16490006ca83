import { isSetupSlot, isSetupSlotAwaiting } from '../../../card-formats/teamSharedSetup.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { emptySnapshot, type TranscriptSnapshot } from '../../client/transcript/snapshot.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

export type Publishability = 'publishable' | 'not-publishable';

const nothingRead: CellView<TranscriptSnapshot> = { get: () => emptySnapshot, subscribe: () => () => {} };

/** Undefined until the Bot's conversation has been read in this run. */
export function useBotPublishability(bot: { id: string }, isReading: boolean): Publishability | undefined {
  const { transcript } = useClient();
  const agentId = isReading ? parseAgentId(bot.id) : null;
  return useStoreSelector(
    agentId === null ? nothingRead : transcript.conversationFor(agentId),
    ({ read, entries }) => {
      if (read.status !== 'ready' && read.status !== 'empty') return undefined;
      return isSetUp(entries) ? 'publishable' : 'not-publishable';
    },
  );
}

/** A Bot is ready for others once it has spoken, and its latest setup waits for nothing. */
function isSetUp(entries: readonly TranscriptEntry[]): boolean {
  const setup = entries.findLast((entry) => entry.kind === 'event' && entry.event.type === 'team-shared');
  const slots = setup?.kind === 'event' ? setup.event.slots : undefined;
  if (Array.isArray(slots) && slots.filter(isSetupSlot).some(isSetupSlotAwaiting)) return false;
  return entries.some(({ kind }) => kind === 'send-message');
}
