import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { StagedSources } from '../send/outboxTranscript.ts';
import { attachmentsUnder } from './echoes.ts';

const pathsOf = (entries: readonly TranscriptEntry[]) =>
  entries.flatMap((entry) => (entry.kind === 'user-attachment' ? [entry.file_path] : []));

export function createStagedSources(): StagedSources {
  const committedByStaged = new Map<string, string>();
  const stagedByEchoed = new Map<string, string>();
  return {
    noteCommitted(stagedPaths, committedPaths) {
      for (const [index, staged] of stagedPaths.entries()) {
        const committed = committedPaths[index];
        if (committed === undefined) continue;
        committedByStaged.set(staged, committed);
        // A file's echo shows before the whole send has arrived, and mostly has this path.
        if (committed !== staged) stagedByEchoed.set(committed, staged);
      }
    },
    note(own, nonce, entries) {
      const stagedPaths = pathsOf(own);
      const echoedPaths = pathsOf(attachmentsUnder(nonce, entries));
      // The paths are paired by their order alone, which says nothing once one is missing.
      if (stagedPaths.length !== echoedPaths.length) return;
      for (const [index, staged] of stagedPaths.entries()) {
        const echoed = echoedPaths[index];
        if (staged && echoed && staged !== echoed && (committedByStaged.get(staged) ?? echoed) === echoed)
          stagedByEchoed.set(echoed, staged);
      }
    },
    stagedSourceFor: (path) => stagedByEchoed.get(path),
    release: (path) => void stagedByEchoed.delete(path),
    clear() {
      committedByStaged.clear();
      stagedByEchoed.clear();
    },
  };
}
