import type { VirtualElement } from '@floating-ui/dom';
import type { ComponentProps, ReactElement, ReactNode } from 'react';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitPopover } from '../../platform/app-kit/floating/KitPopover.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import { CopyLinkButton, OpenFullPageButton, ShareFailureNotice, ShareTrigger } from './parts.tsx';
import './sharing.css';
import type { useShareChange } from './useShareChange.ts';

/** Where the popover stands, if not at a share button of its own. */
export interface ShareAnchor {
  element: Element | VirtualElement;
  isOpen: boolean;
  onOpenChange(isOpen: boolean): void;
}

type LinkCopied = Extract<ArgsOf<'reportArtifactEngagement'>, { action: 'link_copied' }>;

export interface SharePopoverProps {
  /** For reports of a link that was copied. */
  page: Pick<LinkCopied, 'ref' | 'visibility'>;
  title: string;
  pageUrl: string | null;
  change: ReturnType<typeof useShareChange>;
  anchor?: ShareAnchor | undefined;
  children: ReactNode;
}

/** The popover in which canvases and documents are shared. */
export function SharePopover(props: SharePopoverProps): ReactElement {
  const { page, title, pageUrl, change, anchor, children } = props;
  const { reports } = useClient();
  const say = useTranslate();
  const phase = useStore(change.phase);
  const name = title ? say(text.shareTitle, { title }) : say(text.shareUntitled);
  const rootProps: ComponentProps<typeof KitPopover.Root> = anchor
    ? { open: anchor.isOpen, onOpenChange: anchor.onOpenChange }
    : {};
  return (
    <KitPopover.Root {...rootProps}>
      {!anchor && <KitPopover.Trigger render={<ShareTrigger phase={phase} />} />}
      <KitPopover.Popup
        placement="bottom-end"
        surfaceName="page-share"
        aria-label={name}
        // After the window was made smaller, the anchor may lie outside it.
        {...(anchor && { anchor: anchor.element, sticky: true })}
        surfaceStyle={{ width: 386, maxWidth: 'var(--available-width)' }}
      >
        <div ref={change.popupRef} className="tamb-page-share">
          <KitText as="h2" weight="semibold" truncate>
            {name}
          </KitText>
          {children}
          {change.failure && <ShareFailureNotice failure={change.failure} />}
          {pageUrl && (
            <footer>
              <CopyLinkButton
                href={pageUrl}
                onCopied={() => reports.reportArtifactEngagement({ action: 'link_copied', ...page })}
              />
              <OpenFullPageButton href={pageUrl} />
            </footer>
          )}
        </div>
      </KitPopover.Popup>
    </KitPopover.Root>
  );
}
