import { invariant } from '../errors/invariant.ts';
import { isKeyOf } from '../validate/records.ts';

const PREFIX = 'voice-call';

/** A call is one of the channels on which a Bot can answer. */
export const VoiceCallAddress = {
  address: (callId: string): string => `${PREFIX}:${callId}`,
  callIdOf(address: string | null | undefined): string | null {
    if (!address?.startsWith(`${PREFIX}:`)) return null;
    return address.slice(PREFIX.length + 1).trim() || null;
  },
  CLOSING_LINE:
    'The call ended. This channel is closed from now on, so anything still owed goes in the chat.',
} as const;

const relayRefusals = {
  'no-caller-speech':
    'Nothing they have said on this call backs that. Ask what they actually want before you act on it.',
  'empty-request': 'Refused: the request was empty.',
  'agent-unavailable': 'You cannot get to your own work right now.',
};
export type RelayRefusal = keyof typeof relayRefusals;

const unhandled = (refusal: unknown) => `unhandled refusal: ${JSON.stringify(refusal)}`;

/** For the speech model, when the Bot has refused a task. */
export const VoiceCallRelayRefusal = {
  reply(refusal: RelayRefusal): string {
    invariant(isKeyOf(relayRefusals, refusal), () => unhandled(refusal));
    return relayRefusals[refusal];
  },
};

export type SpeakingRefusal = 'call-closed' | 'not-spoken';

/** For what a Bot tries to say on a call from outside of it. */
export const VoiceCallSpokenText = {
  spokenText: (text: string): string | null => text.trim() || null,
  refusal(isCallLive: boolean, spokenText: string | null): SpeakingRefusal | null {
    if (!isCallLive) return 'call-closed';
    return spokenText === null ? 'not-spoken' : null;
  },
};
