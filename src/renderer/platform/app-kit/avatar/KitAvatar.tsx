import { type CSSProperties, useState } from 'react';
import { composeStyle, type RootStyle } from '../../ui-kit/styling/composeStyle.ts';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import type { IconName } from '../../ui-kit/icon/namedIcons.ts';
import './KitAvatar.css';

export interface KitAvatarProps {
  sizePx: number;
  /** A photo. Without one, or when it can't be loaded, the icon stands in, then the initials. */
  src?: string | null | undefined;
  icon?: IconName;
  initials?: string;
  fontSizePx?: number;
  /** The colour behind the icon or the initials, and their own colour. */
  tint?: string;
  color?: string;
  /** People are round, all others have corners. */
  shape?: 'round' | 'square';
  className?: string;
  style?: RootStyle;
}

/** A picture of someone who is named beside it, so screen readers pass it by. */
export function KitAvatar({
  sizePx,
  src,
  icon,
  initials,
  fontSizePx,
  tint,
  color,
  shape = 'round',
  className,
  style,
}: KitAvatarProps) {
  const [failedSrc, setFailedSrc] = useState<string>();
  const hasPhoto = Boolean(src) && src !== failedSrc;
  const look = {
    '--size': `${sizePx}px`,
    fontSize: fontSizePx,
    background: hasPhoto ? undefined : tint,
    color,
  } as CSSProperties;
  return (
    <span
      {...composeStyle({ rootClass: 'tamb-avatar', styles: [look, style], className })}
      data-shape={shape}
      aria-hidden
    >
      {hasPhoto ? (
        <img src={src!} alt="" draggable={false} onError={() => setFailedSrc(src!)} />
      ) : icon ? (
        <Icon name={icon} variant="filled" size={Math.round(sizePx * 0.56)} />
      ) : (
        initials
      )}
    </span>
  );
}

export const KitIconAvatar = ({ icon, sizePx }: { icon: IconName; sizePx: number }) => (
  <KitAvatar icon={icon} sizePx={sizePx} />
);

/** The mark of a shop, a carrier and the like. */
export const KitImageMark = ({ src, sizePx, style }: { src: string; sizePx: number; style?: RootStyle }) => (
  <KitAvatar src={src} sizePx={sizePx} shape="square" style={style} />
);
