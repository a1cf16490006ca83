import { type HTMLAttributes, type ReactElement, type ReactNode, useContext, useEffect } from 'react';
import { zellUsernameOf } from '../../../foundation/model/links/zellLinks.ts';
import { KitHoverCard } from '../../platform/app-kit/floating/KitHoverCard.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useIsInTranscript } from '../entry-views/pieces/TranscriptInteractions.tsx';
import { classifyHover } from './classifyHover.ts';
import { useDestinationHintHandlers } from './destinationHint.tsx';
import { LinkPreviewsContext } from './linkPreviewFacts.ts';
import { text } from './messages.ts';

/** What the owner of a link adds to its hover card. */
export interface HoverDetail {
  line?: ReactNode;
  knownTitle?: string | null | undefined;
  open?: () => void;
  readStatus?: string | undefined;
}

export interface LinkHoverPreviewProps {
  href: string | null | undefined;
  detail?: HoverDetail;
  children: (hoverProps: HTMLAttributes<HTMLElement>) => ReactElement;
}

const LinkHoverPreviewCard = lazyModule(() => import('./LinkHoverPreviewCard.tsx')).component(
  (module) => module.LinkHoverPreviewCard,
  ({ hostname }) => <div style={{ padding: 'var(--mivren-spacing-3)' }}>{hostname}</div>,
);

const ZellProfileHover = lazyModule(() => import('../cards/zell/ZellProfile.tsx')).component(
  (module) => module.ZellProfileHover,
  ({ children }) => children,
);

/** A link to a profile that a card of the conversation describes gets that profile's card, and no preview. */
export function LinkHoverPreview(props: LinkHoverPreviewProps) {
  const username = useIsInTranscript() && props.href ? zellUsernameOf(props.href) : undefined;
  const site = <SiteHoverPreview {...props} />;
  if (username === undefined) return site;
  return (
    <ZellProfileHover username={username} unknown={site}>
      {props.children({})}
    </ZellProfileHover>
  );
}

/** Tells where a link leads, since its label may claim otherwise. A site is asked only once its card has opened. */
function SiteHoverPreview({ href, detail, children }: LinkHoverPreviewProps) {
  const say = useTranslate();
  const store = useContext(LinkPreviewsContext)?.linkMetadata;
  const link = classifyHover(href, store !== undefined);
  const hintHandlers = useDestinationHintHandlers(link?.url);
  const earlyUrl = link?.kind === 'preview-card' && link.isReadEarly ? link.url : null;
  useEffect(() => {
    if (earlyUrl) store?.loadText(earlyUrl);
  }, [store, earlyUrl]);
  if (link?.kind !== 'preview-card') return children(link ? hintHandlers : {});

  const warm = () => store?.loadText(link.url);
  return (
    <KitHoverCard
      aria-label={say(text.linkPreview, { 0: link.hostname })}
      openDelay={400}
      closeDelay={150}
      width={320}
      maxHeight="min(400px, var(--available-height))"
      contentStyle={{ padding: 0 }}
      content={(close) => <LinkHoverPreviewCard {...link} detail={detail} close={close} />}
    >
      {children({ onPointerEnter: warm, onFocus: warm })}
    </KitHoverCard>
  );
}
