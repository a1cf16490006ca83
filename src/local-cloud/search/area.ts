import {
  OrvoBotTranscriptSearchTarget as Target,
  TranscriptsMethods,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea } from '../parts.ts';
import type { Bot } from '../world/bot.ts';
import { searchFiles, searchMessages } from './search.ts';

const isInBox = (bot: Bot) => bot.runsOn === 'box';

/** The backend searches all conversations; the box only those of its own Bots. */
export const searchArea = (): CloudArea => ({
  commands: checkedCommands({
    searchAgents: (search, { account }) =>
      searchMessages(account, account.bots.all().filter(isInBox), search),
    searchMedia: (search, { account }) => searchFiles(account, account.bots.all().filter(isInBox), search),
  }),
  methods: [
    backendMethods('OrvoBotService', TranscriptsMethods, {
      searchOrvoBotTranscripts(request, context) {
        const account = callerOf(context);
        if (request.target === Target.FILES) {
          const { matches, coverage } = searchFiles(account, account.bots.all(), request);
          const fileMatches = matches.map(({ mime, width, height, ...match }) => ({
            ...onWire(match),
            mime: mime ?? undefined,
            width: width ?? undefined,
            height: height ?? undefined,
          }));
          return { fileMatches, ...coverageOnWire(coverage) };
        }
        const { matches, coverage } = searchMessages(account, account.bots.all(), request);
        return { messageMatches: matches.map(onWire), ...coverageOnWire(coverage) };
      },
    }),
  ],
});

const onWire = <Match extends { timestampMs: number }>({ timestampMs, ...match }: Match) => ({
  ...match,
  timestampMs: BigInt(Math.round(timestampMs)),
});

const coverageOnWire = (coverage: { isComplete: boolean; continuation: string | null }) => ({
  complete: coverage.isComplete,
  continuation: coverage.continuation ?? undefined,
});
