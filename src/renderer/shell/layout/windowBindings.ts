import { type RefCallback, type RefObject, useCallback, useEffect } from 'react';
import type { DesktopWindowStore } from '../../client/preferences/desktopWindow.ts';
import type { ShellActions } from '../../client/shellActions.ts';
import type { AttachKeyboardLockdown } from '../../platform/input/keyboardLockdown.ts';

export interface WindowBindings {
  rootRef: RefObject<HTMLElement | null>;
  desktopWindow: Pick<DesktopWindowStore, 'subscribeFocusAgent' | 'subscribeOpenSettings'>;
  attachKeyboardLockdown: AttachKeyboardLockdown;
  selectAgent(agentId: string, thread: { sessionId: string }): void;
  /** Closes what covers the chat. */
  revealChat(): void;
  actions: Pick<ShellActions, 'openThread' | 'seedPrompt' | 'openSettings'>;
}

/** Serves the page's requests to turn to a Bot or to the settings. Gives the ref of the shell's root. */
export function useShellWindowBindings(bindings: WindowBindings): RefCallback<HTMLElement> {
  const { rootRef, desktopWindow, attachKeyboardLockdown, selectAgent, revealChat, actions } = bindings;
  useEffect(
    () =>
      desktopWindow.subscribeFocusAgent(({ id, taskId, prompt, isFromOutside = false }) => {
        // The settings may be open when the user presses a notification.
        revealChat();
        if (taskId) actions.openThread({ agentId: id, taskId });
        // The request is for the main chat, also when one of that Bot's threads is open.
        else selectAgent(id, { sessionId: '' });
        if (prompt) actions.seedPrompt(id, prompt, { isFromOutside });
      }),
    [desktopWindow, selectAgent, revealChat, actions],
  );
  useEffect(
    () =>
      desktopWindow.subscribeOpenSettings((place) =>
        actions.openSettings?.(place ?? { pane: 'general', anchor: null }),
      ),
    [desktopWindow, actions],
  );
  return useCallback(
    (root) => {
      rootRef.current = root;
      const detach = attachKeyboardLockdown(root);
      return () => {
        detach?.();
        rootRef.current = null;
      };
    },
    [rootRef, attachKeyboardLockdown],
  );
}
