import { agentId, text, wholeNumber } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { callSearch, type CallSearchResult } from '../../../foundation/voice-call/conversationSearch.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import type { MediaMatch, MessageMatch, SearchPage } from '../searchResults.ts';

const listQuery = {
  query: text,
  limit: rpcOptional(wholeNumber('uint32 limit', 0, 0xffffffff)),
  continuation: rpcOptional(text),
};

/** The box finds only what its own Bots have. */
const ofAllBots = { servedBy: 'backend', boxStandsIn: true } as const;

export const searchMethods = {
  searchAgents: forPerson<SearchPage<MessageMatch>>(ofAllBots).args(listQuery),
  searchMedia: forPerson<SearchPage<MediaMatch>>(ofAllBots).args(listQuery),
  /** Finds what was said before, for the speech model of a call. */
  searchConversation: forPerson<CallSearchResult>().args({ agentId, callId: text, ...callSearch }),
  isGlobalSearchEnabled: inBackground().noArgs,
};
