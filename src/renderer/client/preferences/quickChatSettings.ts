import type { Stop } from '../../../foundation/ports/listeners.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createResource } from '../../../foundation/resources/resource.ts';
import { reportOutcome } from '../../platform/errorReports.ts';

export interface QuickChatSnapshot {
  isAvailable: boolean;
  settings: { isEnabled: boolean; shortcut: string };
  /** Whether another app holds the shortcut. */
  isShortcutTaken: boolean;
}

/** One showing of the window. What is said about an earlier one changes nothing. */
export interface QuickChatPresentation {
  presentationId: number;
  phase: 'presented' | 'dismissing' | 'hidden';
}

export interface QuickChatEvents {
  'settings-changed'(snapshot: QuickChatSnapshot): void;
  presented(event: { presentationId: number }): void;
  'dismiss-requested'(event: { presentationId: number }): void;
}

// LATER(quick-chat): derive this from the edge that the host gives to the page.
export interface QuickChatSource {
  readSettings(): Promise<QuickChatSnapshot>;
  setEnabled(args: { enabled: boolean }): Promise<QuickChatSnapshot>;
  setShortcut(args: { shortcut: string }): Promise<QuickChatSnapshot>;
  setRecording(args: { isRecording: boolean }): Promise<unknown>;
  setReady(args: { isReady: boolean }): Promise<unknown>;
  requestDismiss(): Promise<unknown>;
  dismiss(args: { presentationId: number }): Promise<unknown>;
  holdOpen(): Promise<unknown>;
  openChat(args: { agentId: string }): Promise<unknown>;
  subscribe(events: QuickChatEvents): Stop;
}

export type SpotlightSettings = ReturnType<typeof createSpotlightSettings>;

const tell = (call: Promise<unknown>) => reportOutcome('quick-chat', call);

/** The settings of the window that a global shortcut brings up, and whether it is shown. */
export function createSpotlightSettings(source: QuickChatSource) {
  const settings = createResource({ name: 'quick-chat.settings', read: () => source.readSettings() });
  const presentation = createCell<QuickChatPresentation>(
    { presentationId: 0, phase: 'hidden' },
    { name: 'quick-chat.presentation' },
  );
  const isAt = (phase: QuickChatPresentation['phase'], presentationId = presentation.get().presentationId) =>
    presentation.get().phase === phase && presentation.get().presentationId === presentationId;
  const enter = (phase: QuickChatPresentation['phase']) => presentation.set({ ...presentation.get(), phase });

  const stopListening = source.subscribe({
    'settings-changed': (snapshot) => settings.ingest(snapshot),
    presented: ({ presentationId }) => presentation.set({ presentationId, phase: 'presented' }),
    'dismiss-requested'({ presentationId }) {
      if (isAt('presented', presentationId)) enter('dismissing');
    },
  });

  return {
    settings: settings.snapshots,
    presentation,
    loadSettings: settings.load,
    refreshSettings: settings.refresh,
    setEnabled: (enabled: boolean) => settings.write(() => source.setEnabled({ enabled })),
    setShortcut: (shortcut: string) => settings.write(() => source.setShortcut({ shortcut })),
    setRecording: (isRecording: boolean) => tell(source.setRecording({ isRecording })),
    setReady: (isReady: boolean) => tell(source.setReady({ isReady })),
    beginDismiss() {
      if (!isAt('presented')) return;
      enter('dismissing');
      tell(source.requestDismiss());
    },
    finishDismiss(presentationId: number) {
      if (!isAt('dismissing', presentationId)) return;
      enter('hidden');
      tell(source.dismiss({ presentationId }));
    },
    holdOpen: () => tell(source.holdOpen()),
    openChat(agentId: string) {
      enter('hidden');
      tell(source.openChat({ agentId }));
    },
    dispose() {
      stopListening();
      settings.dispose();
    },
  };
}
