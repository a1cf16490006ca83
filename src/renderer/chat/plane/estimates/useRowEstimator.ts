import { useEffect, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { realClock } from '../../../../foundation/clock.ts';
import { rowKeyOf, type TranscriptRow } from '../../rows/transcriptRow.ts';
import type { WidthEnvironment } from '../viewport/widthEnvironment.ts';
import { baseEntryHeight } from './entryHeights.ts';
import { TranscriptEstimateWarmer } from './estimateWarmer.ts';
import { pageProseMeasurer } from './pageProse.ts';
import type { ProseMeasurer } from './proseMeasurer.ts';
import { buildTranscriptEstimator, type EstimatorOptions, type RowEstimator } from './transcriptEstimator.ts';

interface EstimatorFacts extends Omit<EstimatorOptions, 'measuredProse'> {
  environment: WidthEnvironment;
  rows: readonly TranscriptRow[];
  /** Changes when the rows are other ones, not when they grow. */
  rowsSignature: string;
  scrollElement: HTMLElement | null;
}

function useFontLoads(): number {
  const [count, setCount] = useState(0);
  useEffect(() => {
    const onLoad = () => setCount((before) => before + 1);
    document.fonts?.addEventListener('loadingdone', onLoad);
    return () => document.fonts?.removeEventListener('loadingdone', onLoad);
  }, []);
  return count;
}

/** The estimator of the present width, or that of the last one until the new one's estimates are warm. */
export function useRowEstimator(facts: EstimatorFacts): { estimate: RowEstimator; widthPx: number } {
  const { environment, rows, rowsSignature, scrollElement, staleWidgetIds, canAnswerCards } = facts;
  const fontLoads = useFontLoads();
  const { candidate } = useMemo(
    () => ({
      fontLoads,
      candidate: pageProseMeasurer(environment),
    }),
    [environment, fontLoads],
  );
  const [warmer] = useState(() => new TranscriptEstimateWarmer<TranscriptRow>(realClock));
  const warmed = useSyncExternalStore(warmer.warmed.subscribe, warmer.warmed.get);
  const target = candidate?.key ?? null;
  const [last, setLast] = useState<ProseMeasurer | null>(candidate);
  const measuredProse = warmer.choose(target, warmed, rowsSignature) === target ? candidate : last;
  if (measuredProse !== last) setLast(measuredProse);
  useLayoutEffect(() => warmer.commit(measuredProse?.key ?? null, rowsSignature, rows));

  const options = { cardFacts: facts.cardFacts, staleWidgetIds, canAnswerCards };
  const warmRow = buildTranscriptEstimator(baseEntryHeight, { ...options, measuredProse: candidate });
  useEffect(
    () => warmer.armFor({ target, warmRow, rowKey: rowKeyOf, scrollElement })(),
    [warmer, target, warmRow, scrollElement, measuredProse],
  );
  return {
    estimate: buildTranscriptEstimator(baseEntryHeight, { ...options, measuredProse }),
    widthPx: measuredProse?.rowWidthPx ?? 0,
  };
}
