import { useEffect, useMemo } from 'react';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useLibraryPages } from '../../client/library/useLibraryPages.ts';
import { shownValueOf } from '../../client/reads/readView.tsx';
import type { PaletteItem } from './paletteItem.ts';

/** The user's pages, read when the first letter is typed. */
export function usePageItems(isWanted: boolean): PaletteItem[] {
  const isOn = useFeatureGate('orvo_bot_library_pages') && isWanted;
  const includeDocuments = useFeatureGate('orvo_bot_documents_ui');
  const { pages, load } = useLibraryPages({ includeDocuments });
  useEffect(() => {
    if (isOn) load();
  }, [isOn, load]);
  const listed = shownValueOf(pages);
  return useMemo(() => (isOn ? (listed ?? []) : []).map((page) => ({ kind: 'page', page })), [isOn, listed]);
}
