import { ChatPlaceholder } from '../chat/transcript/ChatPlaceholder.tsx';
import { boxAccessOf } from '../client/box/boxAccess.ts';
import { useClient } from '../client/useClient.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { boxAccessTexts } from './app-view/boxAccessTexts.ts';
import { RetrySurface } from './app-view/RetrySurface.tsx';
import { StageMessage } from './layout/StageMessage.tsx';
import { text } from './messages.ts';

/** Why no conversation is open. */
export function NoChat() {
  const say = useTranslate();
  const { roster, desktop } = useClient();
  const { loadState, agents, boxFailure, isFetching } = useStore(roster.snapshots);
  if (loadState === 'loading') return <ChatPlaceholder />;
  if (loadState === 'failed')
    return (
      <RetrySurface
        {...boxAccessTexts(boxAccessOf(boxFailure), say)}
        isRetrying={isFetching}
        onRetry={roster.retry}
      />
    );
  // Such a window has no list to choose from.
  if (desktop.popoutAgentId !== null)
    return <StageMessage title={say(text.chatGone)} detail={say(text.chatGoneDetail)} />;
  if (agents.rows.length > 0) return <StageMessage title={say(text.chooseBot)} />;
  return <StageMessage title={say(text.noBots)} detail={say(text.noBotsDetail)} />;
}
