import { useEffect } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { logicalNonceOf } from '../../../client/transcript/nonces.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { sendNonceOf } from '../../rows/entryTraits.ts';

/** A new send stands at the end. A request that is meant for another chat must not cost a walk through this one. */
const SEARCHED_ENTRIES = 50;

/** Follows a send as soon as its message is among the entries. */
export function useFollowRequests(
  planeKey: string,
  entries: readonly TranscriptEntry[],
  follow: () => void,
): void {
  const { transcriptFollow } = useClient();
  const request = useStore(transcriptFollow.snapshots);
  useEffect(() => {
    const isClaimed = transcriptFollow.claim(planeKey, ({ nonce }) =>
      entries.slice(-SEARCHED_ENTRIES).some((entry) => sendNonceOf(entry) === logicalNonceOf(nonce)),
    );
    if (isClaimed) follow();
  }, [transcriptFollow, planeKey, request, entries, follow]);
}
