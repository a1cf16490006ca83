import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { FileTarget } from '../shellActions.ts';

export type PageStageTarget =
  { kind: 'canvas' | 'document'; storeId: string; id: string } | { kind: 'file'; file: FileTarget };

/** Where a page is opened from. */
export type PageSurface = 'chat' | 'library';

export interface OpenedInStage {
  /** The Bot or group that the user goes on writing to. */
  agentId: string;
  /** Opened from the Bot's main chat while that is shown beside a thread. */
  isBesideThread?: boolean;
  groupChatId: string | undefined;
  target: PageStageTarget;
  surface?: PageSurface;
  /** Shown until the page's own title is known. */
  title: string;
  returnFocusTo: HTMLElement | null;
}

/** A picture, film or recording that the stage shows. */
export type StagedMedia = Pick<FileTarget, 'path' | 'name'>;

type HostChat = Required<Pick<OpenedInStage, 'agentId' | 'isBesideThread'>>;

export const isShownIn = (page: OpenedInStage, { agentId, isBesideThread }: HostChat): boolean =>
  page.agentId === agentId && (page.isBesideThread ?? false) === isBesideThread;

/** The page that lies over a chat, with the chat's own composer below it. Opening another replaces it. */
export function createPageStage() {
  /** The chats on screen: a Bot's main chat may stand beside one of its threads. */
  const hosts = new Set<HostChat>();
  const opened = createCell<OpenedInStage | null>(null, { name: 'page-stage' });
  const shownMedia = createCell<StagedMedia | null>(null, { name: 'page-stage-media' });
  const close = () => {
    shownMedia.set(null);
    opened.set(null);
  };
  return {
    snapshots: opened as CellView<OpenedInStage | null>,
    shownMedia: shownMedia as CellView<StagedMedia | null>,
    /** Called by every viewer that shows media. Only that of the opened file counts. */
    publishShownMedia(media: StagedMedia): () => void {
      const target = opened.get()?.target;
      if (target?.kind !== 'file' || target.file.path !== media.path) return () => {};
      shownMedia.set(media);
      return () => {
        if (shownMedia.get() === media) shownMedia.set(null);
      };
    },
    /** False when that Bot's chat isn't on screen. */
    open(page: OpenedInStage): boolean {
      const isShown = [...hosts].some((chat) => isShownIn(page, chat));
      if (isShown) opened.set(page);
      return isShown;
    },
    /** Registers a chat that is on screen. The release also closes the chat's page. */
    host(chat: HostChat): () => void {
      hosts.add(chat);
      return () => {
        hosts.delete(chat);
        const page = opened.get();
        if (page && isShownIn(page, chat)) close();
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
