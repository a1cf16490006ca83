import { randomUUID } from 'node:crypto';
import { type PhoneCall, phoneCallOf } from '../../card-formats/phoneCall.ts';
import type { Clock } from '../../foundation/clock.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { speakAloud } from '../speech/speakingVoice.ts';
import { wavOf } from '../speech/wavFile.ts';
import type { CloudAccount } from '../world/accounts.ts';

type Line = Pick<NonNullable<PhoneCall['transcript']>[number], 'speaker' | 'text'>;

const TALK: readonly Line[] = [
  { speaker: 'callee', text: 'The Harbour Table, good evening.' },
  { speaker: 'agent', text: 'Hello, I’m calling for a guest. Is there a table for two on Friday at eight?' },
  { speaker: 'callee', text: 'Friday at eight, let me see. By the window, would that be all right?' },
  { speaker: 'agent', text: 'That would be lovely. Please put it down under {name}.' },
  { speaker: 'callee', text: 'It’s yours. See you on Friday!' },
];

const RINGS_MS = 3_000;
const LINE_MS = 4_000;
const PROCESSING_MS = 2_000;
const KEPT_MS = 30 * 24 * 60 * MINUTE_MS;
const SAMPLE_RATE = 16_000;
/** The recording pauses as the call did, so that its lines stand at the transcript's times. */
const LINE_SAMPLES = (LINE_MS / 1000) * SAMPLE_RATE;
const PEAKS = 44;

interface KeptPhoneCall {
  callId: string;
  agentId: string;
  sessionId: string;
  entryId: string;
}

/** Phone calls of Bots. Nobody is really called. */
export function createOutboundCalls({ clock }: { clock: Clock }) {
  const callsOf = (account: CloudAccount) => account.keep<KeptPhoneCall[]>('phone calls', () => []);

  /** Changes what the card shows, unless the call is gone. */
  const change = (
    account: CloudAccount,
    callId: string,
    fields: (call: PhoneCall) => Partial<PhoneCall> | null,
  ) => {
    const kept = callsOf(account).find((one) => one.callId === callId);
    const transcript = kept && account.transcript(kept.agentId, kept.sessionId);
    const message = transcript?.find(kept?.entryId ?? '')?.message;
    const call = isUnknownRecord(message) ? phoneCallOf({ message }) : undefined;
    const changed = call && fields(call);
    if (!kept || !transcript || !call || !changed) return false;
    transcript.update(kept.entryId, { message: { ...(message as object), call: { ...call, ...changed } } });
    return true;
  };

  const keepRecording = async (account: CloudAccount, callId: string) => {
    const kept = callsOf(account).find((one) => one.callId === callId);
    let lines: readonly Line[] = [];
    change(account, callId, ({ transcript = [] }) => {
      lines = transcript;
      return { recording: { status: 'processing' } };
    });
    const spoken = await Promise.all(
      lines.map(({ text, speaker }) => speakAloud(text, { sampleRate: SAMPLE_RATE, voiceId: speaker })),
    );
    let length = 0;
    const samples = Int16Array.from(
      spoken.flatMap((sound, at) => {
        const pause = Math.max(0, at * LINE_SAMPLES - length);
        length += pause + sound.samples.length;
        return [...new Int16Array(pause), ...sound.samples];
      }),
    );
    const bytes = wavOf({ samples, sampleRate: SAMPLE_RATE });
    clock.schedule(PROCESSING_MS, () => {
      if (!kept) return;
      const url = account.files.put({ name: `call-${callId.slice(-6)}.wav`, bytes, agentId: kept.agentId });
      change(account, callId, () => ({
        recording: { status: 'ready', url, peaks: peaksOf(samples) },
        expiresAtMs: Math.round(clock.now()) + KEPT_MS,
      }));
    });
  };

  const end = (account: CloudAccount, callId: string, how: Partial<PhoneCall>, keepsRecording = true) => {
    let wasConnected = false;
    const didEnd = change(account, callId, (call) => {
      if (call.status === 'ended') return null;
      const { connectedAtMs } = call;
      wasConnected = connectedAtMs !== undefined;
      return {
        status: 'ended',
        outcome: wasConnected ? 'answered' : 'no_answer',
        isTransferring: false,
        ...(connectedAtMs !== undefined && { durationMs: Math.round(clock.now()) - connectedAtMs }),
        ...how,
      };
    });
    if (!didEnd || !wasConnected) return;
    if (keepsRecording) void keepRecording(account, callId).catch(() => {});
    else change(account, callId, () => ({ recording: { status: 'failed' } }));
  };

  const talk = (account: CloudAccount, callId: string, at: number, keepsRecording: boolean): void => {
    const line = TALK[at];
    if (!line) return end(account, callId, {}, keepsRecording);
    const atMs = Math.round(clock.now());
    const isOn = change(account, callId, (call) =>
      call.status === 'ended'
        ? null
        : {
            status: 'in_progress',
            connectedAtMs: call.connectedAtMs ?? atMs,
            transcript: [
              ...(call.transcript ?? []),
              { ...line, text: line.text.replace('{name}', account.identity.firstName), atMs },
            ],
          },
    );
    if (isOn) clock.schedule(LINE_MS, () => talk(account, callId, at + 1, keepsRecording));
  };

  /** "phone call"; "unanswered", "failed" or "unrecorded" after it changes how the call goes. */
  const place: Script = async ({ account, prompt, rest, say, transcript }) => {
    const callId = randomUUID();
    const how = rest.replace(/^call\s*/, '');
    const call: PhoneCall = {
      callId,
      name: 'The Harbour Table',
      toDisplay: '+1 202 555 0147',
      status: 'dialing',
    };
    await say('I’ll call them.');
    const { id: entryId } = transcript.append({
      kind: 'send-message',
      streaming: false,
      message: { type: 'phone-call', title: 'The Harbour Table', call },
    });
    callsOf(account).push({ callId, agentId: prompt.agentId, sessionId: prompt.sessionId, entryId });
    clock.schedule(RINGS_MS, () => {
      if (how === 'unanswered' || how === 'failed')
        end(account, callId, { outcome: how === 'failed' ? 'failed' : 'no_answer' });
      else talk(account, callId, 0, how !== 'unrecorded');
    });
  };

  return {
    place,
    hangUp: (account: CloudAccount, callId: string): boolean => {
      const isKnown = change(account, callId, (call) => (call.status === 'ended' ? null : {}));
      end(account, callId, { endReason: 'hung_up' });
      return isKnown;
    },
    /** The user's phone rings two seconds later, and the Bot leaves the call. */
    transfer: (account: CloudAccount, callId: string): boolean => {
      const isOn = change(account, callId, (call) =>
        call.status === 'in_progress' ? { isTransferring: true } : null,
      );
      if (isOn) clock.schedule(PROCESSING_MS, () => end(account, callId, { endReason: 'handed_off' }));
      return isOn;
    },
    retryRecording: (account: CloudAccount, callId: string): boolean => {
      const isLost = change(account, callId, ({ recording }) => (recording?.status === 'failed' ? {} : null));
      if (isLost) void keepRecording(account, callId).catch(() => {});
      return isLost;
    },
  };
}

export type OutboundCalls = ReturnType<typeof createOutboundCalls>;

function peaksOf(samples: Int16Array): number[] {
  const length = Math.max(1, Math.ceil(samples.length / PEAKS));
  return Array.from({ length: PEAKS }, (_, at) => {
    const loudest = samples
      .subarray(at * length, (at + 1) * length)
      .reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    return Math.round((loudest / 32_768) * 100) / 100;
  });
}
