import { useEffect, useState } from 'react';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import './cardPicture.css';

export interface CardPictureProps {
  url: string | undefined;
  alt?: string;
  /** Stands in when there is no picture, or it doesn't load. */
  icon?: IconName;
  /** `thumbnail` and `tile` are the squares at the head of a row; `fill` takes the box of its parent. */
  size?: 'tile' | 'thumbnail' | 'fill';
}

/** A picture from the web. Its box never depends on the picture, so nothing moves when that arrives or fails. */
export function CardPicture({ url, alt = '', icon = 'image', size = 'thumbnail' }: CardPictureProps) {
  const [failedUrl, setFailedUrl] = useState<string>();
  useEffect(() => {
    if (!failedUrl) return undefined;
    const tryAgain = () => setFailedUrl(undefined);
    window.addEventListener('online', tryAgain);
    return () => window.removeEventListener('online', tryAgain);
  }, [failedUrl]);
  return (
    <span className="tamb-card-picture" data-size={size}>
      {url && url !== failedUrl ? (
        <img
          key={url}
          src={url}
          alt={alt}
          decoding="async"
          draggable={false}
          referrerPolicy="no-referrer"
          onError={() => setFailedUrl(url)}
        />
      ) : (
        <Icon name={icon} size={size === 'tile' ? 'sm' : 'xl'} color="tertiary" aria-hidden />
      )}
    </span>
  );
}
