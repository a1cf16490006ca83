import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Visualization } from '../../../card-formats/visualization.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import { loadRuntimeSources } from '../frames/runtimeSources.ts';
import { USUAL_HEIGHT_PX } from './bounds.ts';
import { buildVisualizationDocument } from './buildDocument.ts';
import { loadFrameTypography, readThemeVariables } from './frameLook.ts';
import type { VisualizationOutcome } from './loadState.ts';
import { type OpenVisualization, openVisualization } from './openVisualization.ts';

export type VisualizationShown =
  | { kind: 'loading' }
  | { kind: 'shown' }
  | { kind: 'failed'; reason: 'unavailable' | 'ended' | 'start-timeout' | 'no-3d' }
  | { kind: 'failed'; reason: 'script-error'; detail: string };

const shownAs = (outcome: VisualizationOutcome, lacksWebGl: boolean): VisualizationShown => {
  if (outcome.kind === 'rendered') return { kind: 'shown' };
  if (lacksWebGl) return { kind: 'failed', reason: 'no-3d' };
  return outcome.reason === 'script-error'
    ? { kind: 'failed', reason: outcome.reason, detail: outcome.error.message }
    : { kind: 'failed', reason: outcome.reason };
};

/**
 * Runs the visualization of an entry while `isLive`. Its frame belongs to no view: the view that shows it puts it in
 * place.
 */
export function useVisualization(entryId: string, visualization: Visualization, isLive: boolean) {
  const { visualizations } = useClient();
  const theme = useResolvedTheme();
  const [attempt, setAttempt] = useState(0);
  const [open, setOpen] = useState<OpenVisualization | null>(null);
  const [shown, setShown] = useState<VisualizationShown>({ kind: 'loading' });
  const [isEngaged, setIsEngaged] = useState(false);
  const [contentHeightPx, setContentHeightPx] = useState(
    () => visualizations.recall(entryId).contentHeightPx ?? USUAL_HEIGHT_PX,
  );

  const isEnlarged = useRef(false);
  /** The card keeps its own height while the large view gives the drawing another. */
  const noteEnlarged = useCallback((enlarged: boolean) => void (isEnlarged.current = enlarged), []);

  const stage = useEffectEvent(async () => {
    const { title, fragment } = visualization;
    const [typography, runtimeSources] = await Promise.all([
      loadFrameTypography(),
      loadRuntimeSources(fragment.runtimes),
    ]);
    const seen = visualizations.recall(entryId);
    const html = buildVisualizationDocument({
      title,
      theme,
      themeVariables: readThemeVariables(),
      typography,
      fragment,
      runtimeSources,
      contentHeightPx: seen.contentHeightPx ?? USUAL_HEIGHT_PX,
      state: seen.state ?? null,
    });
    return { address: await visualizations.stage(html), title };
  });

  useEffect(() => {
    if (!isLive) return undefined;
    let opened: OpenVisualization | null = null;
    let hasLeft = false;
    let lacksWebGl = false;
    const fail = () => setShown({ kind: 'failed', reason: 'unavailable' });
    const begin = async () => {
      const staged = await stage();
      if (hasLeft) return;
      opened = openVisualization(staged, {
        onLoad: (load) => load.kind === 'settled' && setShown(shownAs(load.outcome, lacksWebGl)),
        onWebGlMissing: () => void (lacksWebGl = true),
        onHeight(next) {
          if (next === 0 || isEnlarged.current) return;
          setContentHeightPx(next);
          visualizations.remember(entryId, { contentHeightPx: next });
        },
        onState: (state) => visualizations.remember(entryId, { state }),
        onEngaged: setIsEngaged,
        onLost: () => setShown({ kind: 'failed', reason: 'ended' }),
      });
      setOpen(opened);
    };
    reportOutcome(
      'visualization',
      begin().catch((error: unknown) => {
        if (!hasLeft) fail();
        throw error;
      }),
    );
    return () => {
      hasLeft = true;
      opened?.close();
      setOpen(null);
      setIsEngaged(false);
      setShown({ kind: 'loading' });
    };
  }, [visualizations, entryId, visualization, theme, isLive, attempt]);

  const retry = () => setAttempt((before) => before + 1);
  return { open, shown, isEngaged, contentHeightPx, noteEnlarged, retry };
}
