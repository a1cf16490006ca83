import { choice } from '../../../foundation/validate/namedValidators.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { VOICE_CALL_SEARCH_CONVERSATIONS_TOOL } from '../../../foundation/voice-call/callTools.ts';
import {
  callSearch,
  callSearchResult,
  type CallSearchResult,
  VOICE_CALL_SEARCH_MISS_FALLBACKS,
} from '../../../foundation/voice-call/conversationSearch.ts';
import type { CoordinatorLegs } from '../../../contracts/coordinator/methodTable.ts';
import { callTool } from './callTool.ts';

const searchInput = rpcObject({
  ...callSearch,
  scope: rpcOptional(callSearch.scope),
  if_missing: choice(...VOICE_CALL_SEARCH_MISS_FALLBACKS),
});

const isBlank = (input: unknown): boolean =>
  isUnknownRecord(input) && typeof input.query === 'string' && input.query.trim() === '';

/** Looks up what the caller and the Bot have said and written before. */
export const createSearchConversationsTool = (
  search: (...args: Parameters<CoordinatorLegs['searchConversation']>) => Promise<CallSearchResult>,
) =>
  callTool({
    name: VOICE_CALL_SEARCH_CONVERSATIONS_TOOL,
    output: callSearchResult,
    readInput(given) {
      const name = VOICE_CALL_SEARCH_CONVERSATIONS_TOOL;
      if (isBlank(given))
        return { ok: false, error: `${name} needs a query: a few words naming the fact you want` };
      const read = searchInput.check(given, []);
      return read.ok
        ? { ok: true, input: read.value }
        : { ok: false, error: `invalid arguments for ${name}` };
    },
    // Models fill in what they don't need with empty texts.
    execute: ({ query, scope = 'everything', id, from, to }, context) =>
      search({ ...context, query, scope, ...(id && { id }), ...(from && { from }), ...(to && { to }) }),
  });
