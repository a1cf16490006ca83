import {
  type ComponentProps,
  type ComponentType,
  createContext,
  type MouseEvent,
  type ReactNode,
  useContext,
} from 'react';
import type { CellView } from '../../../foundation/resources/cell.ts';
import type { PageSurface } from '../../client/library/pageStage.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useOpenInPageStage } from '../page-stage/useOpenInPageStage.ts';
import { useShownTranscript } from '../references/shownTranscript.ts';
import { useCardStage } from '../stage/useCardStage.tsx';
import { useOptionalStore } from './useOptionalStore.ts';

export interface PageLocator {
  /** Empty for a canvas in the user's own store, whichever that is. */
  storeId: string;
  /** Id of the canvas or document. */
  id: string;
}

/** One of the user's own pages. */
export interface PageLink {
  kind: 'canvas' | 'document';
  locator: PageLocator;
  title: string;
}

export interface PageViewerProps {
  locator: PageLocator;
  title: string;
  groupChatId: string | undefined;
  surface: PageSurface;
  onClose(): void;
}

export interface PageLinks {
  pageOf(href: string): CellView<PageLink | null>;
  canvasOf(locator: PageLocator): CellView<{ isDeleted: boolean; shareUrl?: string } | null>;
  CanvasViewer: ComponentType<PageViewerProps>;
  DocumentViewer: ComponentType<PageViewerProps>;
}

/** Supplied by `pages/links/`. Without it, links to pages open outside. */
export const PageLinksContext = createContext<PageLinks | null>(null);

export const usePageLink = (href: string): PageLink | null =>
  useOptionalStore(useContext(PageLinksContext)?.pageOf(href));

interface PageAnchorProps extends ComponentProps<'a'> {
  href: string;
  page: PageLink;
}

export function CanvasPageLink({ locator, ...props }: PageAnchorProps & { locator: PageLocator }) {
  const canvas = useOptionalStore(useContext(PageLinksContext)?.canvasOf(locator));
  return (
    <PageLinkAnchor {...props} browserHref={canvas?.shareUrl ?? props.href} isDeleted={canvas?.isDeleted} />
  );
}

/** Opens the page inside the app; with a modifier key or the middle button, in the browser. */
export function PageLinkAnchor({
  href,
  page,
  browserHref = href,
  isDeleted = false,
  ...attributes
}: PageAnchorProps & { browserHref?: string; isDeleted?: boolean | undefined }) {
  const openOutside = useLinkOpener();
  const dialog = usePageDialog(page);
  // A reader who has the page open is told of the deletion there.
  if (isDeleted)
    return (
      <>
        <del>{attributes.children}</del>
        {dialog.portal}
      </>
    );

  const open = (event: MouseEvent<HTMLElement>) => {
    if (event.button > 1) return;
    event.preventDefault();
    if (event.button === 1 || event.metaKey || event.ctrlKey) openOutside(browserHref);
    else dialog.open(event.currentTarget);
  };
  return (
    <>
      <a {...attributes} href={browserHref} onClick={open} onAuxClick={open} />
      {dialog.portal}
    </>
  );
}

/** Shows a page inside the app. The caller has to draw `portal`. */
export function usePageDialog(
  page: PageLink,
  surface: PageSurface = 'chat',
): { open(invoker: HTMLElement): void; portal: ReactNode } {
  const groupChatId = useShownTranscript()?.groupChatId;
  const stage = useCardStage<PageLink>();
  const openInPageStage = useOpenInPageStage(surface);
  return {
    open(invoker) {
      const target = { kind: page.kind, ...page.locator };
      // Until the page's own title is known, the link's text stands in for it.
      const title = page.title || invoker.textContent.trim();
      if (!openInPageStage(target, title, invoker)) stage.open({ ...page, title }, invoker);
    },
    portal: stage.portal((shown, onClose) => (
      <PageLinkDialog page={shown} title={shown.title} {...{ groupChatId, surface, onClose }} />
    )),
  };
}

export function PageLinkDialog({
  page,
  surface = 'chat',
  ...shown
}: Omit<PageViewerProps, 'locator' | 'surface'> & { page: PageLink; surface?: PageSurface | undefined }) {
  const pages = useContext(PageLinksContext);
  if (!pages) return null;
  const props = { ...shown, surface };
  return page.kind === 'canvas' ? (
    <pages.CanvasViewer {...props} locator={page.locator} />
  ) : (
    <pages.DocumentViewer {...props} locator={page.locator} />
  );
}
