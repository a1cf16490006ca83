import { useState } from 'react';
import type { EntryOfKind } from '../../../card-formats/transcriptEntry.ts';
import type { VoiceCallRecord } from '../../../foundation/voice-call/callRecord.ts';
import { CardFrame, CardHeader, CardSection } from '../../chat/cards/kit/CardFrame.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { EntryCardFrame } from '../../chat/entry-views/shell/EntryRowShell.tsx';
import { entryTimestampOf } from '../../chat/rows/entryTraits.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitTile } from '../../platform/app-kit/rows/KitTile.tsx';
import { dateText, talkLengthText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import './callRecord.css';
import { useVoiceCallRecord } from './useVoiceCallRecord.ts';
import { useIsVeltamordUser, VoiceCallMenu } from './VoiceCallMenu.tsx';
import { VoiceCallRelayLine } from './VoiceCallRelayLine.tsx';

/** A call that has ended, as the chat shows it. Opened, it has all that was said. */
export function VoiceCallCard({ entry, agentId }: CardViewProps<EntryOfKind<'voice-call'>>) {
  const texts = useTexts();
  const { say } = texts;
  const { holdEntry } = useTranscriptInteractions();
  const [isOpen, setOpen] = useState(false);
  const [showsNudges, setShowsNudges] = useState(true);
  const isVeltamordUser = useIsVeltamordUser();
  const { callId, durationMs, ending } = entry.call;
  const read = useVoiceCallRecord(agentId, callId, isOpen);
  const record = read?.status === 'read' ? read.record : null;

  const isBroken = ending === 'disconnected' || ending === 'failed';
  const length = durationMs === undefined ? undefined : talkLengthText(durationMs, texts);
  const outcome =
    length === undefined
      ? say(isBroken ? text.brokenOff : sharedText.ended)
      : say(isBroken ? text.brokenOffAfter : sharedText.endedAfter, { length });
  const toggleLabel = say(isOpen ? text.hideTranscript : text.showTranscript);
  return (
    <EntryCardFrame className="tamb-call-entry" variant="widget" timestampMs={entryTimestampOf(entry)}>
      <CardFrame label={say(text.voiceCall)}>
        <CardHeader
          leading={<KitTile icon="phone" />}
          title={say(text.voiceCall)}
          subtitle={outcome}
          trailing={
            <>
              {isOpen && (
                <VoiceCallMenu
                  conversationId={record?.realtimeConversationId}
                  requestId={record?.agentRequestId}
                  {...{ isVeltamordUser, showsNudges }}
                  onChangeShowsNudges={setShowsNudges}
                />
              )}
              <IconButton
                icon={isOpen ? 'chevron-up' : 'chevron-down'}
                rounded
                aria-label={toggleLabel}
                title={toggleLabel}
                aria-expanded={isOpen}
                onClick={() => {
                  holdEntry?.(entry.id, 'unless-pinned');
                  setOpen(!isOpen);
                }}
              />
            </>
          }
        />
        {isOpen && (
          <CardSection>
            {record ? (
              <RecordLines {...{ record, showsNudges }} />
            ) : (
              <RecordState status={read?.status ?? 'loading'} {...{ agentId, callId }} />
            )}
          </CardSection>
        )}
      </CardFrame>
    </EntryCardFrame>
  );
}

function RecordState({ status, agentId, callId }: { status: string; agentId: string; callId: string }) {
  const { say } = useTexts();
  const { records } = useClient().voiceCalls;
  if (status === 'loading') return <p role="status">{say(text.readingRecord)}</p>;
  return (
    <p role="status" className="tamb-call-record__failure">
      {say(text.recordFailed)}
      <Button size="sm" onClick={() => void records.readVoiceCallRecord(agentId, callId)}>
        {say(text.tryAgain)}
      </Button>
    </p>
  );
}

interface RecordLine {
  id: string;
  atMs: number;
  speaker?: 'user' | 'assistant';
  text: string;
}

function RecordLines({ record, showsNudges }: { record: VoiceCallRecord; showsNudges: boolean }) {
  const { say, locale } = useTexts();
  const lines: RecordLine[] = [
    ...record.turns,
    ...(showsNudges ? record.nudges : []).map(({ id, atMs, direction, request, answer }) => ({
      id,
      atMs,
      text:
        direction === 'to-main'
          ? say(text.handedOver, { request })
          : say(text.cameBack, { answer: answer ?? '' }),
    })),
  ];
  if (lines.length === 0) return <p>{say(text.nothingSaid)}</p>;
  return (
    <ol className="tamb-call-record" tabIndex={0} aria-label={say(text.voiceCall)}>
      {lines
        .toSorted((one, other) => one.atMs - other.atMs)
        .map(({ id, atMs, speaker, text: words }) => (
          <VoiceCallRelayLine
            key={id}
            at={dateText(atMs, 'time', locale)}
            {...(speaker ? { speaker } : { isMeta: true })}
          >
            {words}
          </VoiceCallRelayLine>
        ))}
    </ol>
  );
}
