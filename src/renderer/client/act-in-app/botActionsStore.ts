import type { AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ClientModule } from '../clientModule.ts';

/** A function is called again for each new language, since the action may have been to change that. */
type Words = string | (() => string);

export type Affordance =
  | { kind: 'undo'; text: Words; undo(): Promise<void> }
  | { kind: 'offer'; text: string /** "Open", unless it says otherwise. */; label?: string; open(): void }
  | { kind: 'notice'; tone: 'info' | 'error'; text: Words };

type PaneOpener = (pane: { agentId: string; overviewTab: AgentPaneTab }) => void;
type VoiceCallStarter = (agentId: string) => 'started' | 'unavailable';

/** What the user is told of a Bot's action in the app, and what the window lends for such actions. */
export interface BotActionsStore {
  snapshots: CellView<{ affordance: (Affordance & { sequence: number }) | null }>;
  show(affordance: Affordance): void;
  dismiss(): void;
  lendPaneOpener(open: PaneOpener): () => void;
  lendVoiceCallStarter(start: VoiceCallStarter): () => void;
  /** False when nobody has lent an opener. */
  openPane(pane: Parameters<PaneOpener>[0]): boolean;
  startVoiceCall: VoiceCallStarter;
}

function createLoan<Lent>() {
  let lent: Lent | null = null;
  return {
    get: () => lent,
    lend(next: Lent) {
      lent = next;
      return () => {
        if (lent === next) lent = null;
      };
    },
  };
}

function createBotActionsStore(): BotActionsStore {
  const state = createCell<ReturnType<BotActionsStore['snapshots']['get']>>(
    { affordance: null },
    { name: 'bot-actions' },
  );
  const [opener, starter] = [createLoan<PaneOpener>(), createLoan<VoiceCallStarter>()];
  let sequence = 0;
  return {
    snapshots: state,
    show: (affordance) => state.set({ affordance: { ...affordance, sequence: ++sequence } }),
    dismiss: () => state.set({ affordance: null }),
    lendPaneOpener: opener.lend,
    lendVoiceCallStarter: starter.lend,
    openPane(pane) {
      const open = opener.get();
      open?.(pane);
      return open !== null;
    },
    startVoiceCall: (agentId) => starter.get()?.(agentId) ?? 'unavailable',
  };
}

export function createBotActionsModule(): ClientModule<{ botActions: BotActionsStore }> {
  const botActions = createBotActionsStore();
  return {
    members: { botActions },
    ports: {},
    lifecycle: { reset: botActions.dismiss, dispose: botActions.dismiss },
  };
}
