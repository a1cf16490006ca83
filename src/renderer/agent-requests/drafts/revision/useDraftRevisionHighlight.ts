import { type RefCallback, useCallback, useMemo } from 'react';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { useSessionScopedKey } from '../../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useClient } from '../../../client/useClient.tsx';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { createHighlightPhases } from './highlightPhases.ts';
import { draftEditAlignmentOf } from './revisedDraft.ts';
import type { Segment } from './segments.ts';
import { watchSeen } from './watchSeen.ts';

export interface RevisionHighlight {
  highlight: readonly Segment[];
  phase: 'unseen' | 'showing' | 'fading';
  /** For the body's element. Absent once it has been seen. */
  attach?: RefCallback<Element>;
  end(): void;
}

const phases = createHighlightPhases({ clock: realClock, prefersReducedMotion });

/** The words that this draft added to its earlier version. They are marked once, when the card is first seen. */
export function useDraftRevisionHighlight(
  entry: SendMessageEntry,
  { isEditable }: { isEditable: boolean },
): RevisionHighlight | null {
  const { transcript } = useClient();
  const { agentId, sessionId } = useTranscriptInteractions();
  const key = useSessionScopedKey(agentId, agentId, entry.id);
  const phase = useStoreSelector(phases.store, (all) => all.get(key) ?? 'unseen');
  const isActive = isEditable && phase !== 'done';
  // Entries before a draft were there before it, so they needn't be followed.
  const highlight = useMemo(
    () =>
      isActive
        ? draftEditAlignmentOf(transcript.snapshotsFor(agentId, { sessionId }).get().entries, entry)
        : null,
    [isActive, transcript, agentId, sessionId, entry],
  );
  const attach = useCallback(
    (element: Element | null) => (element ? watchSeen(element, () => phases.see(key)) : undefined),
    [key],
  );
  if (!highlight || phase === 'done') return null;
  return { highlight, phase, attach: phase === 'unseen' ? attach : undefined, end: () => phases.end(key) };
}
