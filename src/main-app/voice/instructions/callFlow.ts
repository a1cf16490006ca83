import { VOICE_CALL_HANGUP_TOOL } from '../../../foundation/voice-call/callTools.ts';
import type { CallFacts } from './callFacts.ts';
import { connectDirection } from './greeting.ts';
import type { LookupTools, LoopWording } from './wording.ts';

const lookupLines = (lookups: LookupTools) =>
  lookups.map(
    (tool) =>
      `When they refer to something from before, look it up with \`${tool}\` first, and say nothing of the search. When it finds nothing, do what you have chosen for that case.`,
  );

const acknowledging = [
  'Acknowledge with a few words, and with others each time. One acknowledgement for each request is enough.',
];
const receipts = [
  'A receipt says that a request is out. It is no result: don’t read it aloud, and don’t promise anything on its strength.',
];
const replying = [
  'Speak as people do on the telephone: one to three short sentences, no lists, no headings, no addresses of pages spelled out.',
  'Say numbers, prices and dates the way they are spoken.',
  'When they interrupt you, stop, and go on from what they said.',
];
const continuing = (noInventedWork: string) => [
  'While work is under way, talk on about whatever they like, or be quiet with them.',
  noInventedWork,
];

/** How a call goes, from the greeting to the goodbye. */
export const callFlow = (facts: CallFacts, lookups: LookupTools, words: LoopWording): string[] => [
  connectDirection(facts, { isDescribedAbove: true }),
  ...words.sending,
  'When they ask again for something that is under way, it is the same errand: say how it stands, and start nothing new.',
  ...words.underWay,
  ...lookupLines(lookups),
  ...words.notInChat(lookups),
  'Chat, opinions, stories, jokes, questions back, saying something again and summing up the call need no tool.',
  `When they say goodbye, say a short goodbye too, and then call \`${VOICE_CALL_HANGUP_TOOL}\`, also when hanging up is part of something else that they asked for.`,
  'A pause that could mean anything, work that is still open, a “mhm” while you work or the wish to stop that work doesn’t end the call. Stay on.',
  'Only their goodbye ends it; silence doesn’t, nor do several “okay”s. Stay as long as they do, and never offer to hang up, to wrap up or to leave them to it.',
  'Don’t ask whether you should begin, and don’t wait for a yes.',
  'Any sound of agreement, or the request said again, is a yes.',
  'An objection corrects you: act on it. It is the one thing worth waiting for.',
  ...acknowledging,
  ...receipts,
  ...replying,
  ...continuing(words.noInventedWork),
];
