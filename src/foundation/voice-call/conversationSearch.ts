import { choice, flag, nonEmptyText, text, textUpTo, trimmedText } from '../validate/namedValidators.ts';
import { payloadMatching } from '../validate/payload.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../validate/rpcValidator.ts';

export const VOICE_CALL_SEARCH_SCOPES = ['everything', 'chat', 'calls'] as const;
/** What the model means to do when nothing is found. Saying it first keeps it from making something up. */
export const VOICE_CALL_SEARCH_MISS_FALLBACKS = ['ask_them', 'send_task', 'say_so'] as const;

export const VOICE_CALL_SEARCH_HIT_LIMIT = 5;
export const VOICE_CALL_SEARCH_QUOTE_CHAR_LIMIT = 240;
export const VOICE_CALL_SEARCH_OPEN_CHAR_LIMIT = 2000;
export const VOICE_CALL_SEARCH_CONTEXT_CHAR_LIMIT = 500;

/** `id` opens one hit; `from` and `to` are days, as YYYY-MM-DD. */
export const callSearch = {
  query: trimmedText,
  scope: choice(...VOICE_CALL_SEARCH_SCOPES),
  id: rpcOptional(text),
  from: rpcOptional(text),
  to: rpcOptional(text),
};

const context = rpcOptional(textUpTo('text around the hit', VOICE_CALL_SEARCH_CONTEXT_CHAR_LIMIT));

const hit = rpcObject({
  id: nonEmptyText,
  where: text,
  when: text,
  /** From the Bot's side: "you" is the Bot. */
  writer: choice('you', 'them'),
  quote: textUpTo('short quote', VOICE_CALL_SEARCH_QUOTE_CHAR_LIMIT),
  text: rpcOptional(textUpTo('text of the hit', VOICE_CALL_SEARCH_OPEN_CHAR_LIMIT)),
  before: context,
  after: context,
});
export type CallSearchHit = Checked<typeof hit>;

export const callSearchResult = rpcObject({
  hits: payloadMatching(
    `at most ${VOICE_CALL_SEARCH_HIT_LIMIT} hits`,
    (value): value is CallSearchHit[] =>
      Array.isArray(value) &&
      value.length <= VOICE_CALL_SEARCH_HIT_LIMIT &&
      rpcArray(hit).check(value, []).ok,
  ),
  more: flag,
});
export type CallSearchResult = Checked<typeof callSearchResult>;
