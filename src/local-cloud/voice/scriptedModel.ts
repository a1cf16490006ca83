import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  VOICE_CALL_HANGUP_TOOL,
  VOICE_CALL_NUDGE_MAIN_TOOL,
  VOICE_CALL_SEARCH_CONVERSATIONS_TOOL,
  VOICE_CALL_TRANSFER_TOOL,
  VOICE_CALL_USER_MESSAGE_TOPIC,
  VOICE_CALL_WORK_LANDED_TOOL,
} from '../../foundation/voice-call/callTools.ts';
import type { CallItem } from '../../foundation/voice-call/realtimeWire.ts';

export interface ModelTurn {
  say: string;
  call?: { name: string; arguments: Record<string, unknown> };
}

/** Stands in for the speech model of one conversation. It goes by fixed rules, and knows no language. */
export interface ScriptedModel {
  /** Answers the caller's words, which are null when nobody understood them. */
  hear(words: string | null): ModelTurn;
  /** Takes what the page writes into the conversation. */
  take(item: CallItem): void;
  /** Speaks by itself if there is news; null otherwise. */
  ownTurn(): ModelTurn | null;
  /** Speaks because the page has asked for it. */
  askedTurn(instructions: string | undefined): ModelTurn;
}

const STORY =
  'There was once a harbour master who counted the boats each evening. One night there was a boat too many. He counted again, from the other end, and there was one too few. So he sat down on the pier and waited for the morning. When it came, the boats were all there, and so was a duck that had slept on the water between them. He wrote into his book: all boats are in, and a duck. From then on he counted the duck each evening, and the number was always right.';
const CANT_UNDERSTAND = 'I can hear you, but I can’t understand speech here.';

const call = (name: string, args: Record<string, unknown>, say = ''): ModelTurn => ({
  say,
  call: { name, arguments: args },
});

/** The first word picks what the model does. Tests say these, and a user may write them into the chat. */
const rules: Readonly<Record<string, (rest: string) => ModelTurn>> = {
  task: (request) => call(VOICE_CALL_NUDGE_MAIN_TOOL, { request }),
  transfer: (to) => call(VOICE_CALL_TRANSFER_TOOL, { to, summary: 'They asked for you.' }),
  find: (query) => call(VOICE_CALL_SEARCH_CONVERSATIONS_TOOL, { query, if_missing: 'say_so' }),
  story: () => ({ say: STORY }),
  bye: () => call(VOICE_CALL_HANGUP_TOOL, {}, 'Goodbye, talk to you soon.'),
};

function byRules(words: string): ModelTurn | undefined {
  const [, word = '', rest = ''] = /^\W*(\w+)\W*(.*)$/s.exec(words) ?? [];
  const rule = word.toLowerCase();
  return Object.hasOwn(rules, rule) ? rules[rule]?.(rest.trim()) : undefined;
}

export function createScriptedModel(nameOfBot: () => string): ScriptedModel {
  const unsaid: { news: string[]; written: string[]; results: string[] } = {
    news: [],
    written: [],
    results: [],
  };
  let hasSpoken = false;
  const spoken = (turn: ModelTurn): ModelTurn => {
    hasSpoken ||= turn.say !== '';
    return turn;
  };
  return {
    hear(words) {
      if (words !== null) return spoken(byRules(words) ?? { say: `You said: ${words}` });
      return spoken({
        say: `${CANT_UNDERSTAND} Write to me in the chat instead. To hang up, write “bye”, or press the button.`,
      });
    },
    take(item) {
      if (item.type !== 'function_call_output') return;
      const { output } = item;
      const result = typeof output === 'string' ? (parseJsonOrUndefined(output) ?? output) : output;
      if (!isUnknownRecord(result)) return void unsaid.results.push(textOf(result));
      const topics = {
        [VOICE_CALL_WORK_LANDED_TOOL]: unsaid.news,
        [VOICE_CALL_USER_MESSAGE_TOPIC]: unsaid.written,
      };
      for (const [topic, texts] of Object.entries(topics)) texts.push(...entriesOf(result[topic]));
      if (result.status === 'landed') unsaid.news.push(...listOf(result.updates).map(textOf));
      else if (result.receipt !== undefined) unsaid.results.push('I’m on it.');
      else if (Array.isArray(result.hits)) unsaid.results.push(foundOf(result.hits));
      else if (result.error !== undefined) unsaid.results.push(`That didn’t work: ${textOf(result.error)}`);
    },
    ownTurn() {
      // The model says hello before it speaks by itself.
      if (!hasSpoken) return null;
      const written = unsaid.written.shift();
      if (written !== undefined)
        return byRules(written) ?? { say: 'I’ve read that. My answer is in the chat.' };
      return unsaid.news.length > 0 ? { say: unsaid.news.splice(0).join(' ') } : null;
    },
    askedTurn(instructions = '') {
      const texts = [...unsaid.results.splice(0), ...unsaid.news.splice(0)];
      if (!hasSpoken) texts.unshift(`Hello, ${nameOfBot()} speaking.`);
      const line = /“([^”]+)”/.exec(instructions)?.[1];
      return spoken({ say: texts.join(' ') || (line ?? 'I’m still here.') });
    },
  };
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const textOf = (value: unknown): string => (typeof value === 'string' ? value : JSON.stringify(value));

const entriesOf = (topic: unknown): string[] =>
  listOf(topic).flatMap((entry) =>
    isUnknownRecord(entry) && isUnknownRecord(entry.message) && typeof entry.message.content === 'string'
      ? [entry.message.content]
      : [],
  );

function foundOf(hits: readonly unknown[]): string {
  const [first] = hits;
  return isUnknownRecord(first) ? `I found this: ${textOf(first.quote)}` : 'I found nothing about that.';
}
