import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { type PhoneCall, phoneCallOf } from '../../../card-formats/phoneCall.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { CardFooter, CardFrame, CardHeader, CardSection } from '../../chat/cards/kit/CardFrame.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { EntryCardFrame, EntryRowShell } from '../../chat/entry-views/shell/EntryRowShell.tsx';
import { entryTimestampOf } from '../../chat/rows/entryTraits.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { KitTile } from '../../platform/app-kit/rows/KitTile.tsx';
import { playTimeText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { serviceClock } from '../../platform/timing/serviceClock.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { VoiceCallRelayLine } from '../call-record/VoiceCallRelayLine.tsx';
import '../call-record/callRecord.css';
import { ElapsedTime } from '../../platform/text/ElapsedTime.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import './phoneCall.css';
import { phoneCallStatusDetail, type StatusDetail, wasHandedOff } from './phoneCallStatus.ts';
import { PhoneRecording } from './PhoneRecording.tsx';
import { type PhoneCallControl, usePhoneCallControl } from './usePhoneCallControl.ts';

/** A phone call that a Bot has placed: how it goes, and the way into it. */
export function PhoneCallCard({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  const call = phoneCallOf(entry);
  if (!call) return <UnknownMessageRow entry={entry} />;
  return (
    <EntryRowShell entry={entry}>
      <EntryCardFrame className="tamb-call-entry" variant="widget" timestampMs={entryTimestampOf(entry)}>
        <PhoneCallContent call={call} agentId={agentId} startMs={entry.timestampMs ?? 0} />
      </EntryCardFrame>
    </EntryRowShell>
  );
}

function PhoneCallContent({ call, agentId, startMs }: { call: PhoneCall; agentId: string; startMs: number }) {
  const texts = useTexts();
  const { say } = texts;
  const { isReadOnly } = useTranscriptInteractions();
  const agent = useAgentRow(agentId);
  const control = usePhoneCallControl(agentId, call);
  const canControl = !isReadOnly && agent !== undefined && agent.viewerIsOwner !== false;
  const label = call.name?.trim() || call.toDisplay;
  const isOngoing = call.status !== 'ended' && !wasHandedOff(call);
  return (
    <CardFrame label={say(text.phoneCall)}>
      <PhoneCallSummary
        label={label}
        isOngoing={isOngoing}
        detail={phoneCallStatusDetail(call, control.pending, texts)}
      />
      <PhoneCallBody
        agentName={agent?.name.trim() || 'Bot'}
        {...{ call, label, startMs }}
        control={canControl ? control : null}
      />
      {canControl && isOngoing && <PhoneCallActions call={call} control={control} />}
    </CardFrame>
  );
}

const PhoneCallSummary = ({
  label,
  detail,
  isOngoing,
}: {
  label: string;
  detail: StatusDetail;
  isOngoing: boolean;
}) => (
  <div data-phone-call-summary>
    <CardHeader
      leading={<KitTile icon="phone" {...(isOngoing && { tone: 'accent' })} />}
      title={label}
      meta={
        <span className="tamb-phone-call__status">
          {/* A screen reader says each new text, and not each second. */}
          <span role="status">{detail.kind === 'text' && detail.text}</span>
          {detail.kind === 'live' && <ElapsedTime sinceMs={detail.sinceMs} clock={serviceClock} />}
        </span>
      }
    />
  </div>
);

function PhoneCallActions({ call, control }: { call: PhoneCall; control: PhoneCallControl }) {
  const { say } = useTexts();
  const { pending, outcome, send } = control;
  return (
    <div data-phone-call-footer>
      <CardFooter>
        {/* It stands there from the start: coming with the answer, it would take the place of "Hang up". */}
        <Button
          isPending={pending === 'transfer'}
          disabled={call.status !== 'in_progress' || pending === 'hang_up' || call.isTransferring === true}
          onClick={() => void send('transfer')}
        >
          {say(text.putMeThrough)}
        </Button>
        <Button tone="danger" isPending={pending === 'hang_up'} onClick={() => void send('hang_up')}>
          {say(sharedText.hangUp)}
        </Button>
        <span role="status" className="tamb-phone-call__outcome">
          {outcome && say(outcome === 'refused' ? text.controlRefused : text.controlFailed)}
        </span>
      </CardFooter>
    </div>
  );
}

function PhoneCallBody({
  agentName,
  call,
  control,
  label,
  startMs,
}: {
  agentName: string;
  call: PhoneCall;
  control: PhoneCallControl | null;
  label: string;
  startMs: number;
}) {
  const { say } = useTexts();
  const nowMs = useNowMs();
  const { transcript = [], recording, note, status, connectedAtMs } = call;
  const isLive = status !== 'ended';
  const hasLiveTranscript = call.transcript !== undefined;
  const notes = note && <PhoneCallNote {...note} />;

  const empty = (words: string, below: ReactNode = null) => (
    <CardSection>
      <p className="tamb-phone-call__empty">{words}</p>
      {below}
    </CardSection>
  );
  if (call.expiresAtMs !== undefined && call.expiresAtMs < nowMs) return empty(say(text.expired));
  if (isLive && !hasLiveTranscript) return empty(say(text.stillGoing), notes);
  if (isLive && transcript.length === 0 && connectedAtMs === undefined)
    return empty(say(text.transcriptToCome));
  if (!recording && transcript.length === 0) return notes && <CardSection>{notes}</CardSection>;
  return (
    <CardSection>
      {!isLive && recording && <Recording {...{ call, recording, control }} />}
      {transcript.length > 0 && (
        <PhoneTranscript
          {...{ transcript, agentName, label }}
          startMs={connectedAtMs ?? startMs}
          followsNewest={isLive}
        />
      )}
    </CardSection>
  );
}

function PhoneTranscript({
  transcript,
  agentName,
  label,
  startMs,
  followsNewest,
}: {
  transcript: NonNullable<PhoneCall['transcript']>;
  agentName: string;
  label: string;
  startMs: number;
  followsNewest: boolean;
}) {
  const { say, locale } = useTexts();
  const list = useRef<HTMLOListElement>(null);
  const isPinned = useRef(true);
  useLayoutEffect(() => {
    if (followsNewest && isPinned.current && list.current) list.current.scrollTop = list.current.scrollHeight;
  }, [transcript.length, followsNewest]);
  return (
    <ol
      ref={list}
      className="tamb-call-record"
      tabIndex={0}
      aria-label={say(text.phoneCall)}
      onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
        isPinned.current = scrollHeight - scrollTop - clientHeight < 24;
      }}
    >
      {transcript.map(({ speaker, text: words, atMs }, index) => (
        <VoiceCallRelayLine
          key={index}
          at={playTimeText(Math.max(0, atMs - startMs) / 1000, locale)}
          speaker={speaker === 'agent' ? 'assistant' : 'user'}
        >
          <span className="tamb-kit-visually-hidden">{speaker === 'agent' ? agentName : label}: </span>
          {words}
        </VoiceCallRelayLine>
      ))}
    </ol>
  );
}

function Recording({
  call,
  recording,
  control,
}: {
  call: PhoneCall;
  recording: NonNullable<PhoneCall['recording']>;
  control: PhoneCallControl | null;
}) {
  const { say } = useTexts();
  if (recording.status === 'ready' && recording.url)
    return (
      <PhoneRecording
        callId={call.callId}
        url={recording.url}
        peaks={recording.peaks}
        durationMs={call.durationMs ?? 0}
      />
    );
  if (recording.status === 'processing')
    return (
      <p role="status" className="tamb-phone-call__empty">
        {say(text.recordingProcessing)}
      </p>
    );
  return (
    <div className="tamb-phone-call__missing">
      {say(text.recordingFailed)}
      {control && (
        <>
          <Button
            size="sm"
            isPending={control.pending === 'retry_recording'}
            onClick={() => void control.send('retry_recording')}
          >
            {say(text.getRecording)}
          </Button>
          <span role="status" className="tamb-phone-call__outcome">
            {control.outcome && say(text.recordingNotSent)}
          </span>
        </>
      )}
    </div>
  );
}

const PhoneCallNote = ({ title, detail }: { title: string; detail?: string | undefined }) => (
  <div data-phone-call-note>
    <p dir="auto" data-speaker={detail === undefined ? undefined : ''}>
      {title}
    </p>
    {detail !== undefined && <p dir="auto">{detail}</p>}
  </div>
);
