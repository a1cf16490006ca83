import { useEffect, useState } from 'react';
import { createByteBudgetLru } from '../../../../foundation/byteBudgetLru.ts';

const KEPT_PICTURES = 500;

/** What was found out about each picture, so that one shown again is drawn right at once. */
export interface PictureAnalyses<Fit> {
  fitOf(url: string): Promise<Fit>;
  settledFitOf(url: string): Fit | undefined;
}

/** `analyse` must not reject. */
export function createPictureAnalyses<Fit>(analyse: (url: string) => Promise<Fit>): PictureAnalyses<Fit> {
  const known = createByteBudgetLru<{ pending: Promise<Fit>; settled?: Fit }>(KEPT_PICTURES, () => 1);
  return {
    fitOf(url) {
      const earlier = known.get(url);
      if (earlier) return earlier.pending;
      const pending = analyse(url);
      known.set(url, { pending });
      void pending.then((settled) => known.set(url, { pending, settled }));
      return pending;
    },
    settledFitOf: (url) => known.get(url)?.settled,
  };
}

export function usePictureAnalysis<Fit>(analyses: PictureAnalyses<Fit>, url: string): Fit | undefined {
  const [answer, setAnswer] = useState<{ url: string; fit: Fit }>();
  useEffect(() => {
    let isWanted = true;
    void analyses.fitOf(url).then((fit) => isWanted && setAnswer({ url, fit }));
    return () => {
      isWanted = false;
    };
  }, [analyses, url]);
  return answer?.url === url ? answer.fit : analyses.settledFitOf(url);
}
