import { useMemo } from 'react';
import type { CellView } from '../../../foundation/resources/cell.ts';
import type { PromptContent } from '../../client/rich-text/promptDocument.ts';
import { useClient } from '../../client/useClient.tsx';
import { draftOf } from './intake/fillComposer.ts';

/** The text that a composer's field follows, whoever writes the draft. */
export function useLiveDraft(slotKey: string): CellView<PromptContent> {
  const client = useClient();
  return useMemo(
    () => ({
      subscribe: client.drafts.snapshotsFor(slotKey).subscribe,
      get: () => draftOf(client, slotKey),
    }),
    [client, slotKey],
  );
}
