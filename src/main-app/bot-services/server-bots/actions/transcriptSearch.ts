import { ATTACHMENT_KINDS } from '../../../../foundation/model/previews/attachmentTexts.ts';
import { parseAgentId } from '../../../../foundation/model/bots/agentId.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import {
  OrvoBotTranscriptSearchTarget as Target,
  TranscriptsMethods,
} from '../../../../proto/duzaziru/v1/transcripts_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../clients/botClient.ts';

interface Search {
  query: string;
  limit?: number;
  /** Where to go on, as given by the coverage of an earlier answer. */
  continuation?: string;
}

const SearchService = serviceOf('duzaziru.v1.OrvoBotService', TranscriptsMethods);

const leadsSomewhere = ({ agentId, entryId }: { agentId: string; entryId: string }) =>
  parseAgentId(agentId) !== null && entryId !== '';

export function createTranscriptSearch(deps: BotClientDeps) {
  const { service, callOptions } = botClient(SearchService, deps);
  const ask = async (target: Target, search: Search, signal?: AbortSignal) => {
    const reply = await service().searchOrvoBotTranscripts({ ...search, target }, { ...callOptions, signal });
    return { reply, coverage: { isComplete: reply.complete, continuation: reply.continuation || null } };
  };
  return {
    async messages(search: Search, signal?: AbortSignal) {
      const { reply, coverage } = await ask(Target.MESSAGES, search, signal);
      const matches = reply.messageMatches.filter(leadsSomewhere).map((match) => {
        const { agentId, entryId, role, snippet } = match;
        return { agentId, entryId, role, snippet, timestampMs: Number(match.timestampMs) };
      });
      return { matches, coverage };
    },
    async files(search: Search, signal?: AbortSignal) {
      const { reply, coverage } = await ask(Target.FILES, search, signal);
      const matches = reply.fileMatches.filter(leadsSomewhere).map((match) => {
        const { agentId, entryId, fileName, ext, mime = null, width = null, height = null } = match;
        const kind = isOneOf(ATTACHMENT_KINDS, match.kind) ? match.kind : 'file';
        return {
          agentId,
          entryId,
          fileName,
          ext,
          mime,
          kind,
          width,
          height,
          timestampMs: Number(match.timestampMs),
        };
      });
      return { matches, coverage };
    },
  };
}
