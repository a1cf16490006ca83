import { type RefObject, useCallback, useLayoutEffect, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { isCommandKey } from '../../platform/input/commandKey.ts';
import { isKitLayerOpen } from '../../platform/overlays/openSurfaces.ts';
import { stageMarkers } from '../stage/markers.ts';

export interface FindRequest {
  /** Zero while find is closed; each further request selects the query again. */
  focusNonce: number;
  open: () => void;
  close: () => void;
}

/** Find belongs to one conversation, and closes with it. */
export function useFindRequest(conversationKey: string, chat: RefObject<HTMLElement | null>): FindRequest {
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const [request, setRequest] = useState({ conversationKey, focusNonce: 0 });
  if (request.conversationKey !== conversationKey) setRequest({ conversationKey, focusNonce: 0 });
  const open = useCallback(
    () => setRequest((before) => ({ ...before, focusNonce: before.focusNonce + 1 })),
    [],
  );
  const close = useCallback(() => setRequest((before) => ({ ...before, focusNonce: 0 })), []);

  // A layout effect, since on a slow start other effects run well after the composer takes keys.
  useLayoutEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.defaultPrevented || !isCommandKey(event, 'f', { isMac }) || isKitLayerOpen()) return;
      // Behind a stage, nobody would see the search.
      if (document.querySelector(`[${stageMarkers.stage}]`)) return;
      // With two chats side by side, the one with the focus searches.
      const focusedChat = document.activeElement?.closest('.tamb-chat');
      if (focusedChat && focusedChat !== chat.current) return;
      event.preventDefault();
      open();
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [isMac, open, chat]);
  return { focusNonce: request.focusNonce, open, close };
}
