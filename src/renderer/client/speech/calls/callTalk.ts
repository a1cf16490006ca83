import type { VoiceCallRecord } from '../../../../foundation/voice-call/callRecord.ts';
import {
  type CallerItems,
  VoiceCallTranscriptPlacement,
} from '../../../../foundation/voice-call/transcriptPlacement.ts';
import type { CallActivity, CallEvent } from './callPhases.ts';

export type CallTurn = VoiceCallRecord['turns'][number];
export type CallNudge = VoiceCallRecord['nudges'][number];

/** What is said on a call and asked of its Bot, on whatever line. Only `turns.ts` and `news.ts` change it. */
export interface CallTalk {
  activity: CallActivity;
  turns: CallTurn[];
  callerItems: CallerItems;
  events: { kind: CallEvent; atMs: number }[];
  nudges: CallNudge[];
  /** What the model knows of the Bot's work without having been asked to tell it. */
  overheard: { id: string; text: string; atMs: number }[];

  /** The answer that is being given has been heard in part. */
  spokeThisResponse: boolean;
  owesReceipt: boolean;
  owesNews: boolean;
  /** The turn in which the Bot was speaking when the news came. It can't have told the news. */
  newsIgnoreTurnId: string | null;
}

export const newTalk = (): CallTalk => ({
  activity: 'quiet',
  turns: [],
  callerItems: VoiceCallTranscriptPlacement.NO_ITEMS,
  events: [],
  nudges: [],
  overheard: [],
  spokeThisResponse: false,
  owesReceipt: false,
  owesNews: false,
  newsIgnoreTurnId: null,
});
