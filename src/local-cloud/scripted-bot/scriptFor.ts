import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { echo } from './scripts/talk.ts';
import type { Script } from './turn.ts';

/** Scripts by the first word of the prompt, under headings for people to read. */
export type ScriptsByTopic = Record<string, Record<string, Script>>;

/** Answers to the sentences that the buttons of cards send, which nobody types. The first match counts. */
export type CardAsks = readonly (readonly [RegExp, Script])[];

/** The first word of a prompt picks the script. Any other prompt is echoed, or answered with words to try. */
export function scriptFor(
  { topics, scripts, asks }: { topics: ScriptsByTopic; scripts: Record<string, Script>; asks: CardAsks },
  prompt: string,
  { isFriendly }: { isFriendly: boolean },
): Script {
  const word = prompt.trim().split(/\s+/, 1)[0] ?? '';
  const named = (name: string) => (Object.hasOwn(scripts, name) ? scripts[name] : undefined);
  const picked = named(word);
  if (picked) return picked;
  const asked = asks.find(([pattern]) => pattern.test(prompt));
  if (asked) return asked[1];
  // People may begin the word with a capital, like a sentence.
  const alone = isFriendly && named(prompt.trim().toLowerCase());
  if (alone) return alone;
  if (!isFriendly || word === '') return echo;
  return (turn) => {
    const list = whatToTry(topics);
    const last = turn.ownLast()?.message;
    const isThere = isUnknownRecord(last) && (last.content === list || last.content === ONLY_WORDS);
    return turn.say(isThere ? ONLY_WORDS : list, { pieces: 30 });
  };
}

/** Said right below the list, instead of repeating it. */
const ONLY_WORDS =
  'As a scripted stand-in, I can answer only the words on that list. `markdown`, `card` and `ask` are good ones to start with.';

/** The chat shows the end of so long an answer, so that says it all once more. */
const SECOND_WORDS =
  'These are the only words I can answer. `markdown`, `card` and `ask` are good ones to start with, and many take a second word: `card flights`, `draft slack`, `form card`, `approve stack` or `tool write`.';

function whatToTry(topics: ScriptsByTopic): string {
  const lines = Object.entries(topics).map(([topic, scripts]) => {
    const words = Object.keys(scripts).map((word) => `\`${word}\``);
    return `- **${topic}:** ${words.join(', ')}`;
  });
  return `I’m a scripted stand-in that runs on this computer, so I can’t think about that. But send me one of these words, and I’ll show you what the app can do:\n\n${lines.join('\n')}\n\n${SECOND_WORDS}`;
}
