import { text, wholeNumber } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import type { MediaMatch, MessageMatch, SearchPage } from '../searchResults.ts';

const listQuery = {
  query: text,
  limit: rpcOptional(wholeNumber('uint32 limit', 0, 0xffffffff)),
  continuation: rpcOptional(text),
};

export const searchMethods = {
  searchAgents: forPerson<SearchPage<MessageMatch>>().args(listQuery),
  searchMedia: forPerson<SearchPage<MediaMatch>>().args(listQuery),
  searchConversation: forPerson().anyRecord,
  isGlobalSearchEnabled: inBackground().noArgs,
};
