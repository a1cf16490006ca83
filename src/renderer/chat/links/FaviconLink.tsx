import { isOwnSiteHost } from '../../../foundation/model/links/referenceLinks.ts';
import { shortWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { LinkAnchor, type LinkAnchorProps } from './LinkAnchor.tsx';
import { LinkFavicon } from './LinkFavicon.tsx';
import { LinkMarkLayout } from './LinkMarkLayout.tsx';
import { useLinkPreviewRecord } from './linkPreviewFacts.ts';
import type { LinkForm } from './linkTargets.ts';
import { usePageLink } from './pageLinks.tsx';

/** Links to the maker's own articles show the article's title, without the site's name at the end. */
function derivedTitleOf(href: string, title: string | null | undefined): string | undefined {
  const url = URL.parse(href);
  if (!url || !isOwnSiteHost(url.hostname) || !/^\/(?:docs|help|blog|changelog)\/./.test(url.pathname))
    return;
  return title?.replace(/ [|·–-] Mivren.*$/, '');
}

export interface FaviconLinkProps extends LinkAnchorProps {
  linkForm: LinkForm;
  /** The link's text for find in chat, whatever label is shown. */
  writtenWords: string;
}

/** A link in prose: its site's mark, then its label. */
export function FaviconLink({ href, linkForm, writtenWords, children, ...attributes }: FaviconLinkProps) {
  const record = useLinkPreviewRecord(href);
  const page = usePageLink(href);
  const showsAddress = !page?.title && linkForm !== 'labeled';
  const readTitle = page?.title || (showsAddress && derivedTitleOf(href, record?.title));
  const label = readTitle || (showsAddress ? shortWebAddress(href) : children);
  return (
    // A shortened address is copied whole.
    <LinkAnchor
      {...attributes}
      href={href}
      data-copy-text={showsAddress ? href : undefined}
      data-find-field={readTitle ? writtenWords : undefined}
    >
      <LinkMarkLayout mark={<LinkFavicon href={href} />} pageMark={page !== null}>
        {label}
      </LinkMarkLayout>
    </LinkAnchor>
  );
}
