import { useContext } from 'react';
import { isOwnSiteHost } from '../../../foundation/model/links/referenceLinks.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import appIcon from '../../platform/app-kit/icons/appIcon.svg';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { TrustedSourceContext } from '../markdown/markdownContext.tsx';
import { useFaviconAddress, useLinkPreviewRecord } from './linkPreviewFacts.ts';
import { usePageLink } from './pageLinks.tsx';

const ICON_PX = 14;
const MOST_FAILED_SOURCES = 500;

/** For as long as the page lives. */
const failedSources = createCell<readonly string[]>([]);

/** Sites whose icons are black on a transparent ground. */
const darkIconHosts = /(?:^|\.)(?:github\.com|wikipedia\.org)$/;

/** The mark before a link: the first usable picture of its site, else a globe. */
export function LinkFavicon({ href }: { href: string }) {
  const page = usePageLink(href);
  const record = useLinkPreviewRecord(href);
  const address = useFaviconAddress(href);
  // Asking a site that another person named would tell that person who read the message, and when.
  const mayAskSite = useContext(TrustedSourceContext);
  const failed = useStore(failedSources);
  const isDark = useResolvedTheme() === 'dark';
  if (page) return <Icon name="file-text" size={ICON_PX} data-kind="page" />;

  const host = URL.parse(href)?.hostname ?? '';
  // Only the maker's own site has a site image, which goes before its favicon.
  const chosen = [
    { src: isOwnSiteHost(host) ? appIcon : null, isFavicon: false },
    { src: record?.faviconDataUrl, isFavicon: true },
    { src: mayAskSite ? address?.src : null, isFavicon: true },
  ].find(({ src }) => src && !failed.includes(src));
  const src = chosen?.src;
  if (!src) return <Icon name="globe" size={ICON_PX} />;
  const giveUp = () => failedSources.set([...failedSources.get().slice(-MOST_FAILED_SOURCES), src]);
  return (
    <FaviconImage
      key={src}
      src={src}
      isFavicon={chosen.isFavicon}
      isInverted={isDark && darkIconHosts.test(host)}
      onError={src === address?.src ? address.onError : giveUp}
      onUnusable={giveUp}
    />
  );
}

interface FaviconImageProps {
  src: string;
  isFavicon: boolean;
  isInverted: boolean;
  onError(): void;
  onUnusable(): void;
}

const FaviconImage = ({ src, isFavicon, isInverted, onError, onUnusable }: FaviconImageProps) => (
  <img
    className="tamb-link-favicon"
    src={src}
    alt=""
    aria-hidden
    draggable={false}
    width={ICON_PX}
    height={ICON_PX}
    data-site-image={!isFavicon || undefined}
    data-inverted={isInverted || undefined}
    onError={onError}
    onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
      // Some sites answer with a placeholder pixel.
      if (naturalWidth <= 1 || naturalHeight <= 1) onUnusable();
    }}
  />
);
