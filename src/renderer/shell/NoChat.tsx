import { ChatPlaceholder } from '../chat/transcript/ChatPlaceholder.tsx';
import { useClient } from '../client/useClient.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { StageMessage } from './layout/StageMessage.tsx';
import { text } from './messages.ts';

/** Why no conversation is open. */
export function NoChat() {
  const say = useTranslate();
  const { roster } = useClient();
  const { loadState, agents } = useStore(roster.snapshots);
  if (loadState === 'loading') return <ChatPlaceholder />;
  if (loadState === 'failed')
    return (
      <StageMessage
        title={say(text.botsFailed)}
        detail={say(text.botsFailedDetail)}
        action={{ label: say(text.tryAgain), run: roster.refresh }}
      />
    );
  return <StageMessage title={say(agents.rows.length === 0 ? text.noBots : text.chooseBot)} />;
}
