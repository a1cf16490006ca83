import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { CallActivity } from '../../client/speech/calls/callPhases.ts';
import { offersVoiceSettings } from '../../client/speech/calls/callees.ts';
import type { OngoingCall } from '../../client/speech/calls/callSnapshot.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { AvatarMark } from '../../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { KitLevelMeter } from '../../platform/app-kit/level-meter/KitLevelMeter.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStatusText } from '../../platform/overlays/announcements.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { heldMarks } from '../../platform/ui-kit/state/held.tsx';
import { ProgressRing } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { VoiceCallMenu } from '../call-record/VoiceCallMenu.tsx';
import { ElapsedTime } from '../../platform/text/ElapsedTime.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import './callPopover.css';
import { VoiceCallSettingsPanel } from './SettingsPanel.tsx';
import { startCallWith } from './startCallWith.ts';
import { VoiceCallTranscript } from './CallTranscript.tsx';
import { VoiceCallFeedbackCard } from './FeedbackCard.tsx';
import { VoiceCallFailureCard } from './failureCards.tsx';
import { VoiceCallFaultStatus, VoiceCallMissingMicrophoneStatus } from './statusLines.tsx';

const MASCOT_PX = 68;

/** The window's call, or the question how the last one was, right above the composer of the Bot's chat. */
export function CallPopover({ focusPrompt }: { focusPrompt(): void }) {
  const client = useClient();
  const texts = useTexts();
  const { voiceCalls } = client;
  const call = useStore(voiceCalls.snapshots);
  const ended = useStore(voiceCalls.feedback.ended);
  if (!call) return ended && <VoiceCallFeedbackCard key={ended.callId} call={ended} onGone={focusPrompt} />;
  if (call.phase !== 'failed') return <CallPanel key={call.callId} {...{ call, focusPrompt }} />;
  const putAway = () => {
    voiceCalls.dismiss();
    focusPrompt();
  };
  return (
    <VoiceCallFailureCard
      call={call}
      onBackToChat={putAway}
      onCallAgain={() => void startCallWith(client, texts, { id: call.agentId, name: call.agentName })}
    />
  );
}

const moods: Record<CallActivity, string> = {
  quiet: 'idle',
  'caller-speaking': 'idle',
  'agent-thinking': 'thinking',
  'agent-speaking': 'happy',
};

function CallPanel({ call, focusPrompt }: { call: OngoingCall; focusPrompt(): void }) {
  const say = useTranslate();
  const { voiceCalls, experiments } = useClient();
  const row = useAgentRow(call.agentId);
  const hasSettings = row !== undefined && offersVoiceSettings(row, experiments);
  const agent = row ?? { id: call.agentId };
  const [showsSettings, setShowsSettings] = useState(false);
  const settingsButton = useRef<HTMLButtonElement>(null);
  const { agentName: name, phase, isMuted, hasMicrophone } = call;
  const isLive = phase === 'live';
  // The pressed call button has gone, and the hang-up button will go too. A user who is writing isn't disturbed.
  const keepFocus = useEffectEvent(() => {
    if (document.activeElement === document.body) focusPrompt();
  });
  useEffect(() => keepFocus(), []);
  const closeSettings = (event: KeyboardEvent<HTMLElement>) => {
    // Keys of a menu that was opened from here bubble through too.
    const isOwn = event.target instanceof Node && event.currentTarget.contains(event.target);
    if (event.key !== 'Escape' || event.defaultPrevented || !isOwn || !showsSettings) return;
    event.preventDefault();
    setShowsSettings(false);
    settingsButton.current?.focus();
  };
  const waiting = waitingTextOf(call, say);
  const muteLabel = say(isMuted || !hasMicrophone ? text.unmute : text.mute);
  const hangUpLabel = say(sharedText.hangUp);
  return (
    <section className="tamb-voice-call" aria-label={say(text.callWith, { name })}>
      <span className="tamb-voice-call__bot" aria-hidden>
        <AvatarMark
          avatarKey={call.agentId}
          shape={avatarShapeOf(agent)}
          color={avatarColorOf(agent)}
          fillPx={MASCOT_PX}
          state={phase === 'reconnecting' ? 'sleeping' : moods[call.activity]}
        />
      </span>
      <div role="presentation" className="tamb-voice-call__panel" onKeyDown={closeSettings}>
        {showsSettings && hasSettings ? (
          <VoiceCallSettingsPanel agent={row} />
        ) : (
          ((isLive && hasMicrophone) || call.turns.length > 0) && <VoiceCallTranscript call={call} />
        )}
        <VoiceCallFaultStatus fault={call.fault} name={name} />
        {!hasMicrophone && <VoiceCallMissingMicrophoneStatus name={name} />}
        <div className="tamb-voice-call__bar">
          <CallState call={call} />
          <IconButton
            icon={isMuted || !hasMicrophone ? 'microphone-slash' : 'microphone'}
            rounded
            size="lg"
            variant={isMuted || !hasMicrophone ? 'secondary' : 'ghost'}
            aria-pressed={isMuted}
            disabled={!hasMicrophone}
            // Disabled, it would lose the focus of whoever has just pressed it.
            {...heldMarks(waiting)}
            aria-label={muteLabel}
            title={muteLabel}
            onClick={() => waiting === undefined && voiceCalls.setMuted(!isMuted)}
          />
          {hasSettings && (
            <IconButton
              ref={settingsButton}
              icon="sliders"
              rounded
              size="lg"
              isSelected={showsSettings}
              aria-label={say(text.voiceSettings)}
              title={say(text.voiceSettings)}
              onClick={() => setShowsSettings(!showsSettings)}
            />
          )}
          <VoiceCallMenu
            conversationId={call.conversationId}
            isVeltamordUser={false}
            showsNudges={false}
            onChangeShowsNudges={() => {}}
          />
          <IconButton
            icon="phone-off"
            rounded
            size="lg"
            variant="primary"
            tone="danger"
            aria-label={hangUpLabel}
            title={hangUpLabel}
            onClick={() => {
              voiceCalls.endVoiceCall();
              focusPrompt();
            }}
          />
        </div>
      </div>
    </section>
  );
}

/** What a call waits for while nobody can speak on it. */
const waitingTextOf = ({ phase, agentName: name }: OngoingCall, say: ReturnType<typeof useTranslate>) =>
  ({
    connecting: say(text.calling, { name }),
    reconnecting: say(text.reconnecting),
    ending: say(text.ending),
  })[phase as string];

/** What goes on, in a word or by the sound of it. */
function CallState({ call }: { call: OngoingCall }) {
  const say = useTranslate();
  const devices = useStore(useClient().voiceCalls.devices);
  const { connectedAtMs, isMuted, hasMicrophone, activity } = call;
  const waiting = waitingTextOf(call, say);
  const remark = !hasMicrophone ? say(text.canWrite) : isMuted ? say(text.muted) : null;
  // A missing microphone has a line of its own, which says more.
  useStatusText(waiting ?? (hasMicrophone ? remark : null));
  if (waiting !== undefined || connectedAtMs === null)
    return (
      <span className="tamb-voice-call__state">
        <ProgressRing decorative indeterminate size={14} />
        {waiting}
      </span>
    );
  const heard = activity === 'caller-speaking' ? devices?.microphone : devices?.speaker;
  return (
    <span className="tamb-voice-call__state">
      <ElapsedTime sinceMs={connectedAtMs} />
      {remark ?? (
        <span className="tamb-voice-call__meter" aria-hidden>
          <KitLevelMeter stream={heard ?? null} barWidth={2} barGap={2} height={16} />
        </span>
      )}
    </span>
  );
}
