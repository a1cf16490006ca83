import { type CSSProperties, useState } from 'react';
import { hashText } from '../../../../foundation/hashText.ts';
import { isOwnSiteHost } from '../../../../foundation/model/links/referenceLinks.ts';
import { useFaviconAddress } from '../../../chat/links/linkPreviewFacts.ts';
import appIcon from '../../../platform/app-kit/icons/appIcon.svg';
import { iconOfSite } from '../../../platform/brand-icons/resolver.ts';
import { ToolIcon } from '../../../platform/brand-icons/ToolIcon.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import './siteMark.css';
import { isHostName } from './sites.ts';

interface SiteMarkProps {
  host: string | undefined;
  /** `tile` heads a row, `input` stands in a field. */
  variant: 'tile' | 'input';
}

const SIZES_PX = { tile: 28, input: 18 };
const GROUNDS = ['blue', 'green', 'orange', 'purple', 'magenta', 'cyan'];

/** A website by its picture, or else by its first letter. */
export function SiteMark({ host, variant }: SiteMarkProps) {
  if (!host || !isHostName(host))
    return (
      <span className="tamb-site-mark" data-variant={variant} aria-hidden>
        <Icon name="globe" size={variant === 'tile' ? 'sm' : 'xs'} />
      </span>
    );
  const brand = iconOfSite(host);
  if (brand) return <ToolIcon {...brand} name={host} size={SIZES_PX[variant]} />;
  // A failed picture says nothing about the next site's.
  return <HostMark key={host} host={host} variant={variant} />;
}

function HostMark({ host, variant }: { host: string } & Pick<SiteMarkProps, 'variant'>) {
  const favicon = useFaviconAddress(`https://${host}`);
  const [state, setState] = useState<'loading' | 'shown' | 'unusable'>('loading');
  const src = isOwnSiteHost(host) ? appIcon : favicon?.src;
  const ground = GROUNDS[Number.parseInt(hashText(host), 36) % GROUNDS.length];
  return (
    <span
      className="tamb-site-mark"
      data-variant={variant}
      data-letter={state === 'shown' ? undefined : ''}
      style={{ '--site': `var(--mivren-bg-${ground}-bright)` } as CSSProperties}
      aria-hidden
    >
      {state !== 'shown' &&
        host
          .replace(/^www\./, '')
          .charAt(0)
          .toUpperCase()}
      {src && state !== 'unusable' && (
        <img
          src={src}
          alt=""
          draggable={false}
          // A vault may name hundreds of sites.
          loading="lazy"
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
            // Some sites answer with a placeholder pixel.
            setState(naturalWidth > 1 && naturalHeight > 1 ? 'shown' : 'unusable')
          }
          onError={() => {
            favicon?.onError();
            setState('unusable');
          }}
        />
      )}
    </span>
  );
}
