import {
  type ToolDescriptor,
  VOICE_CALL_NUDGE_MAIN_TOOL,
  VOICE_CALL_SEARCH_CONVERSATIONS_TOOL,
} from '../../../foundation/voice-call/callTools.ts';

/** The tools with which the model can look something up itself, on this call. */
export type LookupTools = readonly string[];

export const lookupToolsOf = (tools: readonly ToolDescriptor[]): LookupTools =>
  tools.flatMap(({ name }) => (name === VOICE_CALL_SEARCH_CONVERSATIONS_TOOL ? [name] : []));

/** What is said differently to Bots that work in different ways. */
export interface LoopWording {
  tool(descriptor: ToolDescriptor): ToolDescriptor;
  sending: readonly string[];
  underWay: readonly string[];
  notInChat(lookups: LookupTools): readonly string[];
  noInventedWork: string;
}

export const standardWording: LoopWording = {
  tool: (descriptor) => descriptor,
  sending: [
    `Whatever has to be done, looked at or found out goes out by \`${VOICE_CALL_NUDGE_MAIN_TOOL}\`, in the same turn in which they ask for it. Put everything they named into the request: it is all that the work goes by.`,
    'Their words are the order. Don’t make it larger, and don’t leave out a condition because it seems small.',
  ],
  underWay: [
    'Once a request is out, say in a few words that you are on it, and go on talking. You are told by itself when something comes of it.',
  ],
  notInChat: (lookups) => [
    lookups.length > 0
      ? `What neither this call nor \`${lookups.join('`, `')}\` tells you, you don’t know yet: send for it, or ask.`
      : 'What this call doesn’t tell you, you don’t know yet: send for it, or ask.',
  ],
  noInventedWork:
    'Never report a step, a result or a time that no entry has told you of. “Not yet” is a good answer.',
};

/** These Bots do their work away from the user's computer in the cloud. */
const temporalWording: LoopWording = {
  ...standardWording,
  underWay: [
    ...standardWording.underWay,
    'Several requests can be under way at once. Keep them apart when you speak of them.',
  ],
};

export const wordingOf = (loop: 'box' | 'temporal'): LoopWording =>
  loop === 'temporal' ? temporalWording : standardWording;
