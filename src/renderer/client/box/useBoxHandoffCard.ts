import { use } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { HandBackTrigger } from '../../../contracts/coordinator/foreverBox.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useRunningSubagents } from '../activity/useRunningSubagents.ts';
import { ShellActionsContext } from '../shellActions.ts';
import { useClient } from '../useClient.tsx';
import { useForeverBox, useForeverBoxStatuses } from './forever-box/useForeverBox.ts';
import { type BoxHandoffCard, boxHandoffCardsOf } from './handoffCards.ts';

export interface BoxHandoffBinding {
  card: BoxHandoffCard;
  /** Absent in a window that can't show the computer. */
  openBox?(): void;
  handBack(): void;
  dismiss(): void;
}

/** Each row asks for its own card, so a streamed word elsewhere in the chat costs nothing here. */
export function useBoxHandoffCard(agentId: string, entry: SendMessageEntry): BoxHandoffBinding | null {
  const { foreverBox } = useClient();
  const openComputer = use(ShellActionsContext)?.openComputer;
  const isOpen = Boolean(entry.boxRequestId) && !entry.boxResolution;
  const subagentIds = useRunningSubagents(isOpen ? agentId : null);
  const own = useForeverBox(agentId);
  const ofSubagents = useForeverBoxStatuses(subagentIds.join());
  // The request may be that of a subagent, which has a box of its own.
  const at = ofSubagents.findIndex(({ handoff }) => handoff && handoff.requestId === entry.boxRequestId);
  const [box, boxId] = [ofSubagents[at] ?? own, subagentIds[at] ?? agentId];
  // Until the box has said how it stands, a request without an outcome isn't called over.
  const handoff = box.handoff ?? (box.readState === 'known' ? null : { requestId: entry.boxRequestId ?? '' });
  const card = boxHandoffCardsOf({
    handoffs: handoff ? [{ ...handoff, subagentId: boxId, isScreenStarting: box.isEnsureStarting }] : [],
    entries: [entry],
    localResolution: box.localHandoffResolution,
    handBackAttempt: box.handBackAttempt,
  }).get(entry.id);
  if (!card) return null;
  const subagentId = boxId === agentId ? undefined : boxId;
  const endBy = (trigger: HandBackTrigger) => () =>
    reportOutcome('forever-box', foreverBox.handBack(boxId, trigger));
  return {
    card,
    handBack: endBy('button'),
    dismiss: endBy('dismissed'),
    ...(openComputer && {
      openBox: () => openComputer(subagentId, { trigger: 'handoff', takesControl: true }),
    }),
  };
}
