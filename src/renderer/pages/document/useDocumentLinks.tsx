import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { runDisplayOf } from '../../chat/cloud-agents/runDisplay.ts';
import { type PageLink, PageLinkDialog, PageLinksContext } from '../../chat/links/pageLinks.tsx';
import { useCardStage } from '../../chat/stage/useCardStage.tsx';
import { openCloudAgent } from '../../client/cloud-agents/openCloudAgent.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import type { CitationLinkOptions } from '../../document-editor/links/citationLink.tsx';
import type { LinkMenuRequest, LinkTarget } from '../../document-editor/links/linkTarget.ts';
import { KitContextMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** What the links of a document look like, and what opens them. `menu` is to be drawn beside the text. */
export function useDocumentLinks(
  locator: DocumentLocator,
  groupChatId: string | undefined,
): { links: Omit<CitationLinkOptions, 'portals'>; menu: ReactNode } {
  const client = useClient();
  const say = useTranslate();
  const pages = useContext(PageLinksContext);
  const actions = useContext(ShellActionsContext);
  const openOutside = useLinkOpener();
  const showToast = useShowToast();
  const stage = useCardStage<PageLink>();
  const [request, setRequest] = useState<LinkMenuRequest | null>(null);

  const openFile = async (path: string) => {
    const urls = await client.documentAssets.urlsFor(locator, [path], groupChatId);
    const url = urls.get(path);
    if (url) openOutside(url);
    else showToast({ kind: 'info', text: say(text.fileGone) });
  };
  const open = (target: LinkTarget) => {
    if (target.kind === 'file') return reportOutcome('document-file', openFile(target.path));
    if (target.kind === 'agent') {
      if (target.agent.kind === 'cloud') openCloudAgent(client, target.agent.id);
      else actions?.openDeepLink?.({ version: 1, route: 'agent', id: target.agent.id });
      return;
    }
    const page = pages?.pageOf(target.href).get();
    if (page)
      stage.open(
        page,
        document.activeElement instanceof HTMLElement ? document.activeElement : document.body,
      );
    else openOutside(target.href);
  };
  // The editor is made only once, and reads the current values from here.
  const latest = useRef({ open, say, pages });
  useEffect(() => {
    latest.current = { open, say, pages };
  });

  const [links] = useState<Omit<CitationLinkOptions, 'portals'>>(() => {
    const pageOf = (target: LinkTarget) =>
      target.kind === 'web' ? latest.current.pages?.pageOf(target.href) : undefined;
    const runOf = (target: LinkTarget) =>
      target.kind === 'agent' && target.agent.kind === 'cloud'
        ? client.cloudAgents.watchInfo(target.agent.id)
        : undefined;
    return {
      onLinkClick: (target) => latest.current.open(target),
      onLinkContextMenu: setRequest,
      richLinkPresentationProvider: {
        resolve(target) {
          if (pageOf(target)?.get()) return { icon: { name: 'file-text', color: 'blue' } };
          const run = runOf(target);
          if (!run) return undefined;
          const info = shownValue(run.get());
          const statusLabel = info && latest.current.say(runDisplayOf(info).label);
          return { icon: { name: 'cloud', color: 'blue' }, ...(statusLabel && { statusLabel }) };
        },
        subscribe: (target, fn) => (pageOf(target) ?? runOf(target))?.subscribe(fn) ?? (() => {}),
      },
      renderRichLinkIcon(target) {
        const page = pageOf(target)?.get();
        return page ? <FileKindIcon kind={page.kind} size={16} /> : undefined;
      },
    };
  });

  const menu = (
    <>
      <KitContextMenu.Root
        open={request?.point ?? null}
        onOpenChange={(isOpen) => !isOpen && setRequest(null)}
      >
        <KitContextMenu.Content>
          <KitContextMenu.Item onSelect={() => request && open(request.target)}>
            {say(text.openLink)}
          </KitContextMenu.Item>
          <KitContextMenu.Item
            onSelect={() =>
              request && reportOutcome('copy-link', navigator.clipboard.writeText(request.href))
            }
          >
            {say(text.copyLink)}
          </KitContextMenu.Item>
        </KitContextMenu.Content>
      </KitContextMenu.Root>
      {stage.portal((page, onClose) => (
        <PageLinkDialog page={page} title={page.title} groupChatId={groupChatId} onClose={onClose} />
      ))}
    </>
  );
  return { links, menu };
}
