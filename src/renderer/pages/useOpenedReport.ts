import { useEffect, useEffectEvent } from 'react';
import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { shownValue } from '../../foundation/resources/readState.ts';
import { useClient } from '../client/useClient.tsx';

type Opened = Extract<ArgsOf<'reportArtifactEngagement'>, { action: 'opened' }>;

/** Reports that somebody looks at a page, once for each time that it opens. */
export function useOpenedReport(opened: Pick<Opened, 'ref' | 'surface' | 'inGroupChat'>): void {
  const { reports, libraryPagesFor, clock } = useClient();
  const { ref } = opened;
  const report = useEffectEvent(() => {
    const listed = shownValue(libraryPagesFor({ includeDocuments: true }).index.snapshots.get())?.pages;
    const createdAtMs = listed?.find((page) =>
      page.kind === 'canvas'
        ? ref.artifactType === 'canvas' && page.canvasId === ref.canvasId
        : ref.artifactType === 'document' &&
          page.documentId === ref.documentId &&
          page.storeId === ref.storeId,
    )?.createdAtMs;
    const ageMinutes = createdAtMs ? Math.max(0, Math.round((clock.now() - createdAtMs) / MINUTE_MS)) : null;
    reports.reportArtifactEngagement({ action: 'opened', ...opened, ageMinutes });
  });
  const id = ref.artifactType === 'canvas' ? ref.canvasId : ref.documentId;
  useEffect(() => report(), [id]);
}
