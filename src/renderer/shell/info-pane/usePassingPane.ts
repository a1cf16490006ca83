import { useEffect } from 'react';
import { INFO_PANE_ID } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { isKeyHandled, markKeyHandled } from '../../platform/input/unusedEscape.ts';
import { isKitLayerOpen } from '../../platform/overlays/openSurfaces.ts';

/** While the pane lies over the chat, a press beside it, Escape and another conversation close it. */
export function usePassingPane(isOverChat: boolean): void {
  const { selection, uiState } = useClient();
  useEffect(() => {
    if (!isOverChat) return;
    const close = () => uiState.setInfoPaneOpen(false);
    const listening = new AbortController();
    const { signal } = listening;
    const onPress = ({ target }: PointerEvent) => {
      // The button that opened the pane closes it by itself.
      const isOwn =
        target instanceof Element && target.closest(`#${INFO_PANE_ID}, [aria-controls="${INFO_PANE_ID}"]`);
      // What was opened from the pane would go with it.
      const isBelowModal = document.querySelector('[aria-modal="true"]') !== null;
      if (!isOwn && !isBelowModal && !isKitLayerOpen()) close();
    };
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || isKeyHandled(event) || isKitLayerOpen()) return;
      markKeyHandled(event);
      close();
    };
    // Listens in the capture phase, before the layer that the press closes is gone.
    document.addEventListener('pointerdown', onPress, { capture: true, signal });
    addEventListener('keydown', onKeyDown, { signal });

    const conversation = () => `${selection.readCurrentAgentId()} ${selection.readCurrentSessionId()}`;
    const opened = conversation();
    const stopFollowing = selection.snapshots.subscribe(() => conversation() !== opened && close());
    return () => {
      listening.abort();
      stopFollowing();
    };
  }, [isOverChat, selection, uiState]);
}
