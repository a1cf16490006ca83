import { useEffect, useRef, useState } from 'react';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { useClient } from '../../client/useClient.tsx';

type Report = ArgsOf<'reportArtifactEngagement'>;
type Attempt = Extract<Report, { action: 'edit_attempted' }>;

export type ArtifactRef = Attempt['ref'];
export type EditTrigger = Attempt['trigger'];
export type EngagementContext = Pick<Attempt, 'ref' | 'surface' | 'inGroupChat'>;

const keyOf = (ref: ArtifactRef) => `${ref.storeId}/${ref.documentId}`;

/** Reports the first attempt to edit a page, and the first save: not every key. */
export function createEditEngagement(report: (report: Report) => void) {
  let attempted: string | null = null;
  const saved = new Set<string>();
  return {
    attempt(context: EngagementContext, trigger: EditTrigger, canEdit: boolean): void {
      const key = keyOf(context.ref);
      if (attempted === key) return;
      attempted = key;
      report({ action: 'edit_attempted', ...context, canEdit, trigger });
    },
    saved(context: EngagementContext, ref: ArtifactRef): void {
      const key = keyOf(ref);
      if (saved.has(key)) return;
      saved.add(key);
      report({ action: 'edit_saved', ...context, ref });
    },
    reset(): void {
      attempted = null;
      saved.clear();
    },
  };
}

export interface EditEngagement {
  attempt(trigger: EditTrigger, canEdit: boolean): void;
  saved(ref: ArtifactRef): void;
  reset(): void;
}

export function useEditEngagement(context: EngagementContext): EditEngagement {
  const { reports } = useClient();
  const [tracker] = useState(() =>
    createEditEngagement((report) => reports.reportArtifactEngagement(report)),
  );
  const latest = useRef(context);
  useEffect(() => {
    latest.current = context;
  });
  const [bound] = useState<EditEngagement>(() => ({
    attempt: (trigger, canEdit) => tracker.attempt(latest.current, trigger, canEdit),
    saved: (ref) => tracker.saved(latest.current, ref),
    reset: tracker.reset,
  }));
  return bound;
}
