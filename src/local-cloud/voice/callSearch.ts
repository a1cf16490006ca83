import { foldText, searchWords } from '../../foundation/searchWords.ts';
import {
  type CallSearchHit,
  type CallSearchResult,
  VOICE_CALL_SEARCH_CONTEXT_CHAR_LIMIT,
  VOICE_CALL_SEARCH_HIT_LIMIT,
  VOICE_CALL_SEARCH_OPEN_CHAR_LIMIT,
  VOICE_CALL_SEARCH_QUOTE_CHAR_LIMIT,
} from '../../foundation/voice-call/conversationSearch.ts';
import { saidIn } from '../search/search.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { VoiceCalls } from './calls.ts';

interface Said {
  id: string;
  where: string;
  writer: CallSearchHit['writer'];
  atMs: number;
  text: string;
}

export interface CallSearch {
  query: string;
  scope: 'everything' | 'chat' | 'calls';
  id?: string | undefined;
  from?: string | undefined;
  to?: string | undefined;
}

const dayOf = (atMs: number) => new Date(atMs).toISOString().slice(0, 10);

/** Looks through what a Bot and its user have written and said, newest first. Any word of the query will do. */
export function searchForCall(
  account: CloudAccount,
  calls: VoiceCalls,
  agentId: string,
  { query, scope, id, from = '', to = '9' }: CallSearch,
): CallSearchResult {
  const written = account.transcript(agentId).record.rows.map(
    ({ entry }): Said => ({
      id: entry.id,
      where: 'chat',
      writer: entry.kind === 'send-message' ? 'you' : 'them',
      atMs: entry.timestampMs,
      text: saidIn(entry),
    }),
  );
  const spoken = calls.spoken(account, agentId).map(
    (turn): Said => ({
      id: turn.id,
      where: 'call',
      writer: turn.speaker === 'assistant' ? 'you' : 'them',
      atMs: turn.atMs,
      text: turn.text,
    }),
  );
  const all = [...(scope === 'calls' ? [] : written), ...(scope === 'chat' ? [] : spoken)]
    .filter(({ text, atMs }) => text !== '' && dayOf(atMs) >= from && dayOf(atMs) <= to)
    .sort((one, other) => other.atMs - one.atMs);
  const words = searchWords(query);
  const found = id
    ? all.filter((said) => said.id === id)
    : all.filter(({ text }) => words.some((word) => foldText(text).includes(word)));
  const near = (said: Said, step: 1 | -1) =>
    all[all.indexOf(said) + step]?.text.slice(0, VOICE_CALL_SEARCH_CONTEXT_CHAR_LIMIT);
  return {
    more: found.length > VOICE_CALL_SEARCH_HIT_LIMIT,
    hits: found.slice(0, VOICE_CALL_SEARCH_HIT_LIMIT).map((said): CallSearchHit => {
      const [before, after] = [near(said, 1), near(said, -1)];
      return {
        id: said.id,
        where: said.where,
        when: dayOf(said.atMs),
        writer: said.writer,
        quote: said.text.slice(0, VOICE_CALL_SEARCH_QUOTE_CHAR_LIMIT),
        ...(id && { text: said.text.slice(0, VOICE_CALL_SEARCH_OPEN_CHAR_LIMIT) }),
        ...(id && before !== undefined && { before }),
        ...(id && after !== undefined && { after }),
      };
    }),
  };
}
