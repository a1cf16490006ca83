import { type ReactNode, useState } from 'react';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './favicons.css';
import { useFaviconAddress, useLinkPreviewRecord } from './linkPreviewFacts.ts';

const SIZES_PX = { sm: 14, md: 16, lg: 20 };
export type FaviconSize = keyof typeof SIZES_PX;

interface FaviconMarkProps {
  src: string;
  size: FaviconSize;
  onError?: () => void;
}

/** Many icons are dark on nothing, so in the dark theme they stand on a plate. */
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

/** Has the host ask the site for its icon. */
export function SmallSiteFavicon({ url }: { url: string }) {
  const address = useFaviconAddress(url);
  return address ? <FaviconMark {...address} size="sm" /> : <SiteFavicon url={url} size="sm" />;
}
