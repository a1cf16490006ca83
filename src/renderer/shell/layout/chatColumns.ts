import { use, useLayoutEffect } from 'react';
import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { INFO_PANE_ID } from '../../client/shellActions.ts';
import { INFO_PANE_WIDTH, LEAST_CHAT_WIDTH, LEAST_THREAD_WIDTH } from '../../client/ui-state/columnWidths.ts';
import { useInfoPaneLayout } from '../../client/ui-state/useUiState.ts';
import { useClient } from '../../client/useClient.tsx';
import { focusedTextField } from '../../platform/input/textFields.ts';
import { isKitLayerOpen } from '../../platform/overlays/openSurfaces.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { ContentWidthContext } from './ContentWidthSensor.tsx';

/** Must match `shellRoot.css`. */
const BOARD_WIDTH = 320;

/** What stands before the open thread, where there is room for both. */
export type LeadingColumn = { kind: 'board' } | { kind: 'main-chat'; room: number } | null;

export function useLeadingColumn(): LeadingColumn {
  const { selection, tasksView, uiState } = useClient();
  const pane = useInfoPaneLayout();
  const room = (use(ContentWidthContext) ?? 0) - (pane.isOpen ? pane.width : 0);
  const hasThread = useStoreSelector(
    selection.snapshots,
    ({ currentSessionId }) => taskOfSession(currentSessionId) !== null,
  );
  const isFromBoard = useStore(tasksView.snapshots) === 'thread';
  const isSideBySide = useStore(uiState.isThreadSideBySideOptIn);
  if (!hasThread) return null;
  if (isFromBoard) return room >= BOARD_WIDTH + LEAST_CHAT_WIDTH ? { kind: 'board' } : null;
  return isSideBySide && room >= LEAST_CHAT_WIDTH + LEAST_THREAD_WIDTH ? { kind: 'main-chat', room } : null;
}

/**
 * Whether there is no room for the info pane beside the chat. It then lies over the chat, and isn't remembered as open.
 */
export function useIsPaneOverChat(): boolean {
  const { uiState } = useClient();
  const isOverChat = (use(ContentWidthContext) ?? Infinity) < LEAST_CHAT_WIDTH + INFO_PANE_WIDTH.least;
  useLayoutEffect(() => uiState.placeInfoPane(isOverChat, isInfoPaneInUse()), [uiState, isOverChat]);
  return isOverChat;
}

/** Its dialogs go with it, and so would what somebody is writing there. */
const isInfoPaneInUse = () =>
  isKitLayerOpen() ||
  document.querySelector('[aria-modal="true"]') !== null ||
  document.getElementById(INFO_PANE_ID)?.contains(focusedTextField()) === true;
