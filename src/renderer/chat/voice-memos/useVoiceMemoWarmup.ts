import { memoKeyOf } from '../../client/speech/playback/readAloud.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** Whether the beginning of a message has been spoken ahead. */
export const useVoiceMemoWarmup = (
  agentId: string | null | undefined,
  entryId: string,
): 'idle' | 'ready' | 'failed' =>
  useStoreSelector(useClient().voiceMemoPlayer.warmup, (states) =>
    agentId ? (states.get(memoKeyOf(agentId, entryId)) ?? 'idle') : 'idle',
  );
