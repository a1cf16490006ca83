import { useMemo } from 'react';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import type { Reports } from '../../../client/telemetry/reports.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { useRosterBot } from '../../entry-views/pieces/useRosterBot.ts';
import { useCardFacts } from '../message/useCardFacts.ts';
import { type CardAsk, hasLanded } from './askAgent.ts';
import { useAsCardAsk, useAskAgent } from './useAskAgent.ts';

export type BookLinkRequest = { url: string } & Parameters<Reports['reportFlightBookOnClick']>[0];

export type BookAction = { openLink(request: BookLinkRequest): void } & (
  | { kind: 'link' }
  /** When `send` answers false, the card falls back to its link. */
  | { kind: 'agent'; send(prompt: string, displayText?: string): Promise<boolean> }
);

export interface TravelCardActions {
  ask: CardAsk | null;
  book: BookAction | null;
}

export function useTravelCardActions(entryId: string): TravelCardActions {
  const { reports } = useClient();
  const open = useLinkOpener();
  const askAgent = useAskAgent();
  const ask = useAsCardAsk(askAgent);
  const takesActions = !useCardFacts().othersEntryIds.has(entryId);
  const { agentId, viewer } = useTranscriptInteractions();
  const bot = useRosterBot(agentId);
  // Booking through the Bot puts names, birthdays and payment into the conversation.
  const isShared = viewer?.viewerIsOwner === false || bot?.isGroup === true || (bot?.people?.length ?? 0) > 1;
  return useMemo(() => {
    if (!takesActions) return { ask: null, book: null };
    const openLink = ({ url, ...report }: BookLinkRequest) => {
      reports.reportFlightBookOnClick(report);
      open(url);
    };
    const book: BookAction =
      askAgent && !isShared
        ? {
            kind: 'agent',
            openLink,
            send: (prompt, displayText) => hasLanded('card-book', askAgent(prompt, displayText)),
          }
        : { kind: 'link', openLink };
    return { ask, book };
  }, [takesActions, ask, askAgent, isShared, reports, open]);
}
