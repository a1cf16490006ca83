import { useEffect } from 'react';
import { callRecordKeyOf, type RecordRead } from '../../client/speech/calls/callRecords.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** What was said on a call. Read once somebody wants to see it, and again while the Bot is still busy with it. */
export function useVoiceCallRecord(agentId: string, callId: string, isWanted: boolean): RecordRead | null {
  const { records } = useClient().voiceCalls;
  useEffect(() => {
    if (isWanted && agentId !== '') void records.readVoiceCallRecord(agentId, callId);
  }, [records, agentId, callId, isWanted]);
  return useStoreSelector(records.snapshots, (known) => known.get(callRecordKeyOf(agentId, callId)) ?? null);
}
