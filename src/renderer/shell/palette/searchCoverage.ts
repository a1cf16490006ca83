import type { ScanCoverage } from '../../client/lookups/transcriptSearch.ts';

export const SCANS = ['messages', 'media'] as const;

export type ScanName = (typeof SCANS)[number];

/** Tells how far back the search has looked. */
export type CoverageNote = { isMiss: boolean } & (
  | { coverage: 'recent' }
  | { coverage: 'resumable'; scans: ScanName[]; isSearchingOlder: boolean }
);

export function paletteSearchCoverage({
  isFiltered,
  sources,
  scans,
  matchCounts,
}: {
  isFiltered: boolean;
  sources: readonly ScanName[];
  scans: Record<ScanName, ScanCoverage>;
  matchCounts: Record<ScanName, number>;
}): CoverageNote | null {
  if (!isFiltered) return null;
  const kept = SCANS.filter((name) => sources.includes(name));
  const isMiss = kept.every((name) => scans[name].kind !== 'stale' && matchCounts[name] === 0);
  const resumable = kept.filter((name) => scans[name].kind === 'resumable');
  const isSearchingOlder = kept
    .map((name) => scans[name])
    .some((scan) => scan.kind === 'resumable' && scan.isSearchingOlder);
  if (resumable.length > 0) return { coverage: 'resumable', isMiss, scans: resumable, isSearchingOlder };
  return kept.some((name) => scans[name].kind === 'recent') ? { coverage: 'recent', isMiss } : null;
}
