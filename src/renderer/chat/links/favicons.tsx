import { type ReactNode, useContext, useEffect, useState } from 'react';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './favicons.css';
import { LinkPreviewsContext, useFaviconAddress, useLinkPreviewRecord } from './linkPreviewFacts.ts';

const SIZES_PX = { sm: 14, md: 16, lg: 20 };
export type FaviconSize = keyof typeof SIZES_PX;

interface FaviconMarkProps {
  src: string;
  size: FaviconSize;
  onError?: () => void;
}

/** Many icons are dark on a transparent ground, so the dark theme puts a plate behind them. */
function FaviconMark({ src, size, onError }: FaviconMarkProps) {
  const isPlated = useResolvedTheme() === 'dark';
  const [brokenSrc, setBrokenSrc] = useState<string | null>(null);
  const px = SIZES_PX[size];
  if (src === brokenSrc) return <Icon name="globe" size={px} />;
  return (
    <img
      className="tamb-favicon-mark"
      data-plated={isPlated || undefined}
      src={src}
      alt=""
      draggable={false}
      width={px}
      height={px}
      onError={onError ?? (() => setBrokenSrc(src))}
    />
  );
}

/** The icon that came with the link's preview. Starts no read. */
export function SiteFavicon({
  url,
  size,
  fallback,
}: {
  url: string;
  size: FaviconSize;
  fallback?: ReactNode;
}) {
  const src = useLinkPreviewRecord(url)?.faviconDataUrl;
  if (src) return <FaviconMark src={src} size={size} />;
  return fallback ?? <Icon name="globe" size={SIZES_PX[size]} />;
}

interface FaviconImageProps {
  src: string | null | undefined;
  url: string;
  size: 'sm' | 'lg';
}

export const FaviconImage = ({ src, url, size }: FaviconImageProps) =>
  src ? <FaviconMark src={src} size={size} /> : <SiteFavicon url={url} size={size} />;

/** A site's own icon, or else its favicon. The host asks the site for them. */
export function SiteIcon({ url, size }: { url: string; size: FaviconSize }) {
  const links = useContext(LinkPreviewsContext)?.linkMetadata;
  const page = URL.parse(url);
  // One answer serves all pages of a site.
  const site = page?.protocol === 'https:' ? page.origin : undefined;
  useEffect(() => {
    if (site) links?.load(site);
  }, [links, site]);
  const known = useLinkPreviewRecord(site);
  const address = useFaviconAddress(url);
  const src = known?.siteIconDataUrl ?? known?.faviconDataUrl;
  if (src) return <FaviconMark key={src} src={src} size={size} />;
  return address ? <FaviconMark {...address} size={size} /> : <SiteFavicon url={url} size={size} />;
}
