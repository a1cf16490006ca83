import { useEffect, useRef } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { scheduleTask } from '../../platform/timing/scheduleTask.ts';
import { codeBlockModule } from '../code/LazyCodeBlock.tsx';
import { typesetterModule } from './math/typesetterModule.ts';
import { markdownRenderer } from './renderers.ts';

/** Code that some texts need, and the sign by which such a text is known. */
const assets = [
  { sign: /\S/, module: markdownRenderer },
  { sign: /\$\$|\\[([]/, module: typesetterModule },
  { sign: /```|~~~/, module: codeBlockModule },
];

/** How many of the last entries are looked at: those within a short scroll of the end. */
const LOOKED_AT_ENTRIES = 30;

function markdownOf(entry: TranscriptEntry): string {
  if (entry.kind === 'message') return entry.isStreaming ? '' : entry.content;
  if (entry.kind !== 'send-message' || entry.streaming) return '';
  return typeof entry.message.content === 'string' ? entry.message.content : '';
}

/** Loads in quiet moments what the newest entries need, so that they don't change shape when they scroll in. */
export function useWarmEntryAssets(entries: readonly TranscriptEntry[]): void {
  const warmed = useRef(new Set<object>());
  useEffect(() => {
    const texts = entries.slice(-LOOKED_AT_ENTRIES).map(markdownOf);
    const cancels = assets
      .filter((asset) => !warmed.current.has(asset) && texts.some((text) => asset.sign.test(text)))
      .map((asset) =>
        scheduleTask('warm-up', () => {
          warmed.current.add(asset);
          reportOutcome('warm-up', asset.module.preload());
        }),
      );
    return () => cancels.forEach((cancel) => cancel());
  }, [entries]);
}
