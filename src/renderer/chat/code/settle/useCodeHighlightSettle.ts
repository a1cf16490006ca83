import { type RefCallback, useMemo, useState } from 'react';
import { realClock } from '../../../../foundation/clock.ts';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { highlightsModule } from '../tokenizers/highlightsModule.ts';
import { watchLongTasks } from './longTasks.ts';
import { sampledMount, type TrackedBlock } from './settleMount.ts';
import { trackCodeHighlightSettle } from './settleTracking.ts';

function onLexed({ code, language }: TrackedBlock, listener: () => void): () => void {
  const listen = () => highlightsModule.peek()?.onHighlightsLexed(code, language, listener);
  let stopListening = listen();
  const stopWaiting = highlightsModule.subscribe(() => (stopListening ??= listen()));
  return () => {
    stopWaiting();
    stopListening?.();
  };
}

const untracked = () => {};

/** Times the colouring of a sample of blocks. Only the block of the first render counts. */
export function useCodeHighlightSettle(block: TrackedBlock | null): RefCallback<Element> {
  const { desktop } = useClient();
  const [mount, setMount] = useState(() => block && sampledMount(block, realClock.monotonicNow()));
  return useMemo(() => {
    if (!mount) return untracked;
    return trackCodeHighlightSettle(mount, {
      clock: realClock,
      watchLongTasks,
      colorsAny: () => highlightsModule.peek()?.highlightsColorsAny(mount.block.code, mount.block.language),
      onLexed: (listener) => onLexed(mount.block, listener),
      report: (report) => reportOutcome('code-highlight', desktop.reportCodeHighlight(report)),
      onColored: (coloredAt) => setMount({ ...mount, coloredAt }),
      onDone: () => setMount(null),
    });
  }, [mount, desktop]);
}
