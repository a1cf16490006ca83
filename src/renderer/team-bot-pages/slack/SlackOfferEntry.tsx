import { use } from 'react';
import { slackOfferReasonOf } from '../../../card-formats/connectOffers.ts';
import type { RosterSlackStatus } from '../../../contracts/host/serverRoster.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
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

interface Standing {
  row?: 'connected' | 'reconnect';
  detail?: MessageId;
  /** There is nothing to connect, only to look at. */
  isWaiting?: boolean;
}

/** What the card says in place of the Bot's reason. */
const STANDINGS: Partial<Record<RosterSlackStatus, Standing>> = {
  connected: { row: 'connected', detail: text.offerConnected },
  needs_update: { row: 'connected', detail: text.offerConnected },
  pending: { detail: text.offerPending, isWaiting: true },
  request_unsent: { detail: text.offerUnsent, isWaiting: true },
  declined: { detail: text.offerDeclined },
  removed: { detail: text.offerRemoved },
  reconnect: { row: 'reconnect', detail: text.offerLost },
};

/** A Bot that would like to answer in Slack too. */
export function SlackOfferEntry({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  const say = useTranslate();
  const openTeamBot = use(ShellActionsContext)?.openTeamBot;
  const answerable = useAnswerable(entry);
  const botId = answerable.kind === 'yes' ? answerable.agentId : agentId;
  const model = slackDialogModelOf(useAgentRow(botId));
  const canOpen = answerable.kind === 'yes' && openTeamBot && model?.isSupported && model.viewerCanInstall;
  const status = model?.slackStatus ?? 'none';
  const known = STANDINGS[status];
  const cannotHave = model !== null && !model.isSupported;
  const workspaceName = model?.workspaceName ?? say(text.someWorkspace);
  const offered = known?.detail
    ? say(known.detail, { workspaceName })
    : (slackOfferReasonOf(entry.message) ?? say(text.offer));
  const detail = cannotHave ? say(text.unavailable, { agentName: model.agentName }) : offered;
  return (
    <RequestEntry entry={entry} subject="Slack">
      <SlackConnectorRow
        status={known?.row ?? 'offered'}
        detail={detail}
        {...(canOpen && { onConnect: () => openTeamBot({ agentId: botId, panel: 'slack' }) })}
        connectLabel={known?.isWaiting ? say(text.details) : undefined}
      />
    </RequestEntry>
  );
}
