import { memo, type RefObject, useMemo, useSyncExternalStore } from 'react';
import { useClient } from '../../../client/useClient.tsx';
import { oncePerFrame } from '../../../platform/stores/oncePerFrame.ts';
import { useHeldBodyWarmup } from '../../entry-views/pieces/cardRoutes.tsx';
import type { PlaneHandle } from '../../plane/planeHandle.ts';
import { planeKeyOf } from '../../plane/planeKey.ts';
import { usePlaneHold } from '../../plane/switching/planeHold.ts';
import { usePlaneInstall } from '../../plane/switching/planeInstall.ts';
import { useStageHold } from '../../plane/switching/stageHold.ts';
import { useSilenceOnLeave } from '../../voice-memos/useSilenceOnLeave.ts';
import { type JumpRequest, type JumpTarget, usePendingJump } from '../jump/usePendingJump.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';
import { ChatPlane } from './ChatPlane.tsx';
import { HeldTranscriptFrame } from './HeldTranscriptFrame.tsx';

export interface ChatStageProps {
  chat: ViewedChat;
  planeRef: RefObject<PlaneHandle | null>;
  jumpRequest: JumpRequest | null;
  jumpTo: (target: JumpTarget) => void;
  onSearching: (isSearching: boolean) => void;
}

/** The only part of the screen that follows the entries. It outlasts a switch of chats, to bridge it without a blank. */
export const ChatStage = memo(function ChatStage(props: ChatStageProps) {
  const { chat, planeRef, jumpRequest, jumpTo, onSearching } = props;
  const address = { agentId: chat.agent.id, sessionId: chat.sessionId };
  const planeKey = planeKeyOf({ surface: 'chat', ...address });
  const snapshots = useClient().transcript.snapshotsFor(address.agentId, address);
  const paced = useMemo(() => oncePerFrame(snapshots), [snapshots]);
  // Drawn at once, not in a later task: the scroller's render during a resize would take a waiting update along,
  // and the row would then grow after it was measured for that frame.
  const loaded = useSyncExternalStore(paced.subscribe, paced.get);
  const { snapshot, install, installNow } = usePlaneInstall(
    planeKey,
    chat.agent.viewerIsOwner === false,
    loaded,
  );
  const { firstLayoutScope, view } = usePlaneHold(address, null);

  const hasRows = snapshot.entries.length > 0;
  const isLaidOut = view === 'plane' || (!hasRows && snapshot.read.status === 'failed');
  const shown = hasRows ? 'transcript' : 'placeholder';
  const { held, release } = useStageHold({
    frameKey: planeKey,
    surface: isLaidOut ? shown : 'awaiting',
    column: 'chat',
  });
  useHeldBodyWarmup(loaded.entries, !isLaidOut);
  useSilenceOnLeave(address.agentId, address.sessionId);
  usePendingJump(jumpRequest, address, snapshot, isLaidOut ? planeRef : null, onSearching);

  return (
    <>
      <div data-transcript-frame="live" aria-busy={!isLaidOut}>
        <ChatPlane
          key={planeKey}
          {...{ chat, planeKey, snapshot, firstLayoutScope, planeRef, jumpTo }}
          isCovered={hasRows && !isLaidOut}
        />
      </div>
      <HeldTranscriptFrame
        held={held}
        isRowsInstallPending={install === 'pending'}
        onRowsInstallUnheld={installNow}
        onCopyRefused={release}
      />
    </>
  );
});
