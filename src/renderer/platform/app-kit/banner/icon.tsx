import { Icon } from '../../ui-kit/icon/Icon.tsx';
import type { IconName, IconVariant } from '../../ui-kit/icon/namedIcons.ts';
import type { KitSentiment } from './bannerModel.ts';
import './icon.css';

type Glyph = 'warning' | { name: IconName; variant?: IconVariant | undefined; isSpinning?: boolean };

const glyphOf: Readonly<Record<KitSentiment, Glyph>> = {
  neutral: { name: 'info' },
  progress: { name: 'loading', isSpinning: true },
  info: { name: 'info' },
  success: { name: 'check-circle' },
  warning: 'warning',
  danger: 'warning',
};

export interface KitBannerIconProps {
  /** By default the sentiment's own icon. Null for none. */
  icon?: IconName | null | undefined;
  iconVariant?: IconVariant | undefined;
  sentiment: KitSentiment;
}

export function KitBannerIcon({ icon, iconVariant, sentiment }: KitBannerIconProps) {
  if (icon === null) return null;
  const glyph = icon ? { name: icon, variant: iconVariant, isSpinning: false } : glyphOf[sentiment];
  return (
    <span className="tamb-kit-banner-icon" data-tamb-banner="icon" data-sentiment={sentiment} aria-hidden>
      {glyph === 'warning' ? (
        <KitWarningGlyph />
      ) : (
        <Icon
          name={glyph.name}
          variant={glyph.variant}
          modifier={glyph.isSpinning ? 'spin' : undefined}
          size="lg"
        />
      )}
    </span>
  );
}

const KitWarningGlyph = () => (
  <svg width="20" height="20" viewBox="0 0 20 20" fill="currentColor" aria-hidden>
    <path
      fillRule="evenodd"
      d="M8.27 3.3a2 2 0 0 1 3.46 0l5.86 10.2A2 2 0 0 1 15.86 16.5H4.14a2 2 0 0 1-1.73-3L8.27 3.3ZM10 6.5a.9.9 0 0 0-.9.96l.22 3.4a.68.68 0 0 0 1.36 0l.22-3.4a.9.9 0 0 0-.9-.96Zm0 7.75a.95.95 0 1 0 0-1.9.95.95 0 0 0 0 1.9Z"
    />
  </svg>
);
