import { useState } from 'react';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import './travel.css';

export interface AirlineMarkProps {
  airline: { code: string; logoUrl?: string };
  size?: 'sm' | 'md' | 'lg';
  isSelected?: boolean;
}

/** The airline's code, until its logo has loaded. */
export function AirlineMark({
  airline: { code, logoUrl },
  size = 'md',
  isSelected = false,
}: AirlineMarkProps) {
  const [loadedUrl, setLoadedUrl] = useState<string>();
  const [failedUrl, setFailedUrl] = useState<string>();
  const triesLogo = !isSelected && logoUrl !== undefined && logoUrl !== failedUrl;
  const hasLogo = triesLogo && logoUrl === loadedUrl;
  return (
    <span className="tamb-airline-mark" data-size={size} data-selected={isSelected || undefined} aria-hidden>
      {triesLogo && (
        <img
          src={logoUrl}
          alt=""
          draggable={false}
          referrerPolicy="no-referrer"
          data-pending={!hasLogo || undefined}
          onLoad={() => setLoadedUrl(logoUrl)}
          onError={() => setFailedUrl(logoUrl)}
        />
      )}
      {isSelected ? <Icon name="check" size={size === 'lg' ? 'lg' : 'sm'} /> : !hasLogo && code}
    </span>
  );
}
