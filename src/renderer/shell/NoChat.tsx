import { ChatPlaceholder } from '../chat/transcript/ChatPlaceholder.tsx';
import { boxAccessOf } from '../client/box/boxAccess.ts';
import { useClient } from '../client/useClient.tsx';
import { reportOutcome } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { boxAccessTexts } from './app-view/boxAccessTexts.ts';
import { RetrySurface } from './app-view/RetrySurface.tsx';
import { StageMessage } from './layout/StageMessage.tsx';
import { text } from './messages.ts';
import { NoBots } from './NoBots.tsx';

/** Why no conversation is open. */
export function NoChat() {
  const say = useTranslate();
  const { roster, desktop, desktopWindow } = useClient();
  const { loadState, agents, boxFailure, isFetching } = useStore(roster.snapshots);
  if (loadState === 'loading') return <ChatPlaceholder />;
  const access = boxAccessOf(boxFailure);
  // A first Bot can't be made either while its computer is out of reach. A sleeping computer wakes for it.
  const isHeldUp = agents.rows.length === 0 && boxFailure !== null && access.kind !== 'asleep';
  if (loadState === 'failed' || isHeldUp)
    return <RetrySurface {...boxAccessTexts(access, say)} isRetrying={isFetching} onRetry={roster.retry} />;
  // A chat's own window has no list to choose from.
  if (desktop.popoutAgentId !== null)
    return (
      <StageMessage title={say(text.chatGone)} detail={say(text.chatGoneDetail)}>
        <Button onClick={() => reportOutcome('window', desktopWindow.close())}>
          {say(text.closeWindow)}
        </Button>
      </StageMessage>
    );
  if (agents.rows.length > 0) return <StageMessage title={say(text.chooseBot)} />;
  return <NoBots />;
}
