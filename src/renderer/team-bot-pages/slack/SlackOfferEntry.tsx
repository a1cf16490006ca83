import { use } from 'react';
import { slackOfferReasonOf } from '../../../card-formats/connectOffers.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { useAnswerable } from '../../chat/answers/answerable.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { SlackConnectorRow } from './SlackConnectorRow.tsx';
import { slackDialogModelOf } from './slackDialogModel.ts';

/** A Bot that would like to answer in Slack too. */
export function SlackOfferEntry({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  const say = useTranslate();
  const openTeamBot = use(ShellActionsContext)?.openTeamBot;
  const answerable = useAnswerable(entry);
  const botId = answerable.kind === 'yes' ? answerable.agentId : agentId;
  const model = slackDialogModelOf(useAgentRow(botId));
  const canOpen = answerable.kind === 'yes' && openTeamBot && model?.viewerCanInstall;
  const status = model?.slackStatus;
  const isConnected = status === 'connected' || status === 'needs_update';
  return (
    <RequestEntry entry={entry} subject="Slack">
      <SlackConnectorRow
        status={isConnected ? 'connected' : 'offered'}
        detail={
          status === 'pending'
            ? say(text.offerPending)
            : (slackOfferReasonOf(entry.message) ?? say(text.offer))
        }
        {...(canOpen && { onConnect: () => openTeamBot({ agentId: botId, panel: 'slack' }) })}
      />
    </RequestEntry>
  );
}
