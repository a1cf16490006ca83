import type { VoiceUse } from '../../client/speech/voiceFloor.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

/** Why nothing can be played now. */
export function useHeldReason(): string | undefined {
  const say = useTranslate();
  const holder = useStore(useClient().voiceFloor.snapshots);
  const reasons: Record<VoiceUse, string | undefined> = {
    call: say(text.onCall),
    dictation: say(text.dictating),
    'reading-aloud': undefined,
  };
  return holder ? reasons[holder] : undefined;
}
