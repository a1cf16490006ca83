import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { FileTarget } from '../shellActions.ts';

export type PageStageTarget =
  { kind: 'canvas' | 'document'; storeId: string; id: string } | { kind: 'file'; file: FileTarget };

export interface OpenedInStage {
  /** The Bot or group that the user goes on writing to. */
  agentId: string;
  groupChatId: string | undefined;
  target: PageStageTarget;
  /** Until the page's own is known. */
  title: string;
  returnFocusTo: HTMLElement | null;
}

/** The page that lies over a chat, with the chat's own composer below it. Another takes its place. */
export function createPageStage() {
  /** The Bot whose chat is on screen, and can show a page. */
  let hostAgentId: string | null = null;
  const opened = createCell<OpenedInStage | null>(null, { name: 'page-stage' });
  const close = () => opened.set(null);
  return {
    snapshots: opened as CellView<OpenedInStage | null>,
    /** False when that Bot's chat isn't on screen. */
    open(page: OpenedInStage): boolean {
      const isShown = page.agentId === hostAgentId;
      if (isShown) opened.set(page);
      return isShown;
    },
    /** For the chat that is on screen. It takes its page along when it goes. */
    host(agentId: string): () => void {
      hostAgentId = agentId;
      return () => {
        if (hostAgentId !== agentId) return;
        hostAgentId = null;
        close();
      };
    },
    close,
    closeWhere(isMeant: (page: OpenedInStage) => boolean) {
      const page = opened.get();
      if (page && isMeant(page)) close();
    },
    reset: close,
    dispose: close,
  };
}
