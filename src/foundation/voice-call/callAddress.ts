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
  /** Whether the owner has begun the Bot's turn, and not a routine, another Bot or a message from a channel. */
  isOwnerStarted: (turnKind: string): boolean => ['turn', 'voice-call', 'handoff-resume'].includes(turnKind),
  CLOSING_LINE:
    'The call ended. This channel is closed from now on, so anything still owed goes in the chat.',
  LABEL: 'the call',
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

const speakingRefusals = {
  'call-closed': (address: string, tool: string) =>
    `The voice call at ${address} is closed, so nobody heard that. Anything still owed goes in writing: a ${tool} with no channel for this chat, or another connected channel.`,
  subagent: (address: string, tool: string) =>
    `Only the main agent speaks on the user's voice call, so nothing was said on ${address}. Put it in writing: a ${tool} with no channel, or your final response.`,
  'not-spoken': (address: string) =>
    `${address} is a voice call: it carries spoken words only, so nothing was said. Send type:text with something to say and no images there, and put files or images in writing instead.`,
};
export type SpeakingRefusal = keyof typeof speakingRefusals;

/** For what a Bot tries to say on a call from outside of it. */
export const VoiceCallSpokenText = {
  spokenText: (text: string): string | null => text.trim() || null,
  refusal(isCallLive: boolean, spokenText: string | null): SpeakingRefusal | null {
    if (!isCallLive) return 'call-closed';
    return spokenText === null ? 'not-spoken' : null;
  },
  /** What the Bot reads when it is refused. `tool`: the one by which it sends written messages. */
  reason(refusal: SpeakingRefusal, address: string, tool: string): string {
    invariant(isKeyOf(speakingRefusals, refusal), () => unhandled(refusal));
    return speakingRefusals[refusal](address, tool);
  },
};
