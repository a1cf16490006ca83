import { AgentAvatar } from '../avatars/AgentAvatar.tsx';
import { useAgentRow } from '../client/roster/useAgentRow.ts';
import type { CallSnapshot } from '../client/speech/calls/callSnapshot.ts';
import { useClient } from '../client/useClient.tsx';
import { KitLevelMeter } from '../platform/app-kit/level-meter/KitLevelMeter.tsx';
import { SimulatedLevels } from '../platform/app-kit/level-meter/SimulatedLevels.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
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
        fallback={<SimulatedLevels count={6} height={14} />}
      />
    </span>
  );
}

interface VoiceCallChipProps {
  call: CallSnapshot;
  /** A question lies over the call and wants its answer first. */
  isBehindQuestion?: boolean;
  /** Runs before the chip leads to the call. */
  onPress?: () => void;
}

/** A call whose Bot's chat isn't in sight. It leads to the call. */
export function VoiceCallChip({ call, isBehindQuestion = false, onPress }: VoiceCallChipProps) {
  const say = useTranslate();
  const { desktopWindow } = useClient();
  const agent = useAgentRow(call.agentId);
  const label = say(text.inProgressWith, { name: call.agentName });
  const chip = {
    className: 'tamb-voice-call-chip',
    'data-voice-call-chip': true,
    'aria-label': label,
    title: label,
  };
  const content = (
    <>
      {agent && <AgentAvatar agent={agent} size="xs" />}
      <VoiceCallWaveform />
      {call.connectedAtMs !== null && <ElapsedTime sinceMs={call.connectedAtMs} />}
    </>
  );
  if (isBehindQuestion)
    return (
      <div {...chip} role="timer">
        {content}
      </div>
    );
  return (
    <button
      {...chip}
      type="button"
      // Whatever covers the chat goes away as well.
      onClick={() => {
        onPress?.();
        desktopWindow.ingestFocusAgent({ id: call.agentId });
      }}
    >
      {content}
    </button>
  );
}
