import { use } from 'react';
import type { SendMessageEntry } from '../../card-formats/transcriptEntry.ts';
import { RequestCard } from '../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../chat/answers/RequestEntry.tsx';
import type { CardViewProps } from '../chat/entry-views/pieces/cardRoutes.tsx';
import { ShellActionsContext } from '../client/shellActions.ts';
import { KitButton } from '../platform/app-kit/buttons/buttons.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { useExposedGate } from './useExposedGate.ts';

// LATER(bot-resources): the resources panel stands in the card itself, opened at `message.tab`, its rows in a `PieceList`.
export function BotResourcesCard({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  const say = useTranslate();
  const openPane = use(ShellActionsContext)?.openPane;
  if (!useExposedGate('tamb_bot_resources_card') || !openPane) return null;
  const open = <KitButton onClick={() => openPane({ agentId })}>{say(text.open)}</KitButton>;
  return (
    <RequestEntry entry={entry}>
      <RequestCard icon="library" title={say(text.resources)} isWaiting={false} actions={open} />
    </RequestEntry>
  );
}
