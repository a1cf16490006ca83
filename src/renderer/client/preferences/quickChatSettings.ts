// As a type only: the declaration brings the checks, which the host alone runs.
import type { QuickChatEvents, quickChatEdge } from '../../../contracts/bridges/quickChat.ts';
import type { EdgeBridge } from '../../../foundation/edge/edgeBridge.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createResource } from '../../../foundation/resources/resource.ts';
import { reportOutcome } from '../../platform/errorReports.ts';

/** One showing of the window. What is said about an earlier one changes nothing. */
export interface QuickChatPresentation {
  presentationId: number;
  phase: 'presented' | 'dismissing' | 'hidden';
}

export type QuickChatSource = EdgeBridge<(typeof quickChatEdge)['methods'], QuickChatEvents>;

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
    setHeight: (height: number) => tell(source.setHeight({ height })),
    beginDismiss() {
      if (isAt('presented')) enter('dismissing');
      // The window may be shown before this page knows. The host then asks it to go.
      tell(source.requestDismiss());
    },
    finishDismiss(presentationId: number) {
      if (!isAt('dismissing', presentationId)) return;
      enter('hidden');
      tell(source.dismiss({ presentationId }));
    },
    holdOpen: () => tell(source.holdOpen()),
    takeFocusBack: () => tell(source.takeFocusBack()),
    noteWritten: () => tell(source.noteWritten()),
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
