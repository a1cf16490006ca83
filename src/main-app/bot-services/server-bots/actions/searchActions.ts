import { checkedRequests } from './checkedRequests.ts';
import { createTranscriptSearch } from './transcriptSearch.ts';

export const searchActions = checkedRequests({
  searchAgents: (search, { access, signal }) => createTranscriptSearch({ access }).messages(search, signal),
  searchMedia: (search, { access, signal }) => createTranscriptSearch({ access }).files(search, signal),
});
