import { expect, test, vi } from 'vitest';
import type { EdgeListeners } from '../../../foundation/edge/edgeBridge.ts';
import type { QuickChatEvents } from '../../../contracts/bridges/quickChat.ts';
import { createSpotlightSettings } from './quickChatSettings.ts';

function openQuickChat() {
  let host!: EdgeListeners<QuickChatEvents>;
  const never = () => new Promise<never>(() => {});
  const dismiss = vi.fn(never);
  const requestDismiss = vi.fn(never);
  const store = createSpotlightSettings({
    readSettings: never,
    setEnabled: never,
    setShortcut: never,
    setRecording: never,
    setReady: never,
    setHeight: never,
    noteWritten: never,
    requestDismiss,
    holdOpen: never,
    takeFocusBack: never,
    openChat: never,
    dismiss,
    subscribe(events) {
      host = events;
      return () => {};
    },
  });
  return { store, host, dismiss, requestDismiss };
}

test('the end of an earlier presentation leaves a newer one on screen', () => {
  const { store, host, dismiss } = openQuickChat();
  host.presented?.({ presentationId: 1 });
  store.beginDismiss();
  host.presented?.({ presentationId: 2 });
  host['dismiss-requested']?.({ presentationId: 1 });
  store.finishDismiss(1);
  expect(store.presentation.get()).toEqual({ presentationId: 2, phase: 'presented' });
  host['dismiss-requested']?.({ presentationId: 2 });
  store.finishDismiss(2);
  expect(dismiss.mock.calls).toEqual([[{ presentationId: 2 }]]);
});

test('Escape pressed before the page knows that it is shown still dismisses it', () => {
  const { store, host, requestDismiss } = openQuickChat();
  store.beginDismiss();
  expect(requestDismiss).toHaveBeenCalledOnce();
  host.presented?.({ presentationId: 1 });
  host['dismiss-requested']?.({ presentationId: 1 });
  expect(store.presentation.get()).toEqual({ presentationId: 1, phase: 'dismissing' });
});

test('opening a chat ends a dismissal that was under way', () => {
  const { store, host, dismiss } = openQuickChat();
  host.presented?.({ presentationId: 1 });
  store.beginDismiss();
  store.openChat('bot');
  store.finishDismiss(1);
  expect(store.presentation.get().phase).toBe('hidden');
  expect(dismiss).not.toHaveBeenCalled();
});
