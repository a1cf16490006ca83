import type { CallSnapshot } from '../client/speech/calls/callSnapshot.ts';
import { useClient } from '../client/useClient.tsx';
import { KitLevelMeter } from '../platform/app-kit/level-meter/KitLevelMeter.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useNavigation } from '../platform/navigation/views/NavigationProvider.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { ElapsedTime } from '../platform/text/ElapsedTime.tsx';
import { text } from './messages.ts';
import './voiceCallChip.css';

/** Bars that move with the Bot's voice. */
function VoiceCallWaveform() {
  const devices = useStore(useClient().voiceCalls.devices);
  return (
    <span className="tamb-voice-call-waveform" data-voice-call-waveform aria-hidden>
      <KitLevelMeter
        stream={devices?.speaker ?? null}
        sensitivity={0.8}
        barColor="currentColor"
        barWidth={2}
        barGap={2}
        height={14}
        fallback={<span className="tamb-voice-call-waveform__rest" />}
      />
    </span>
  );
}

/** A call with another Bot than the one whose chat is open. It leads to the call. */
export function VoiceCallChip({ call }: { call: CallSnapshot }) {
  const say = useTranslate();
  const { selection } = useClient();
  const navigation = useNavigation();
  return (
    <button
      type="button"
      className="tamb-voice-call-chip"
      data-voice-call-chip
      aria-label={say(text.inProgressWith, { name: call.agentName })}
      title={say(text.inProgressWith, { name: call.agentName })}
      onClick={() => {
        navigation.pop('overlay');
        selection.select(call.agentId);
      }}
    >
      <VoiceCallWaveform />
      {call.connectedAtMs !== null && <ElapsedTime sinceMs={call.connectedAtMs} />}
    </button>
  );
}
