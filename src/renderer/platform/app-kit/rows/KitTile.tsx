import type { ReactNode } from 'react';
import { ControlIcon, type IconLike } from '../../ui-kit/icon/ControlIcon.tsx';
import { normalizeTone, type ToneName } from '../../ui-kit/styling/tone.ts';
import './KitTile.css';

/** The square that an icon stands on at the head of a row or a card. */
export const KitTile = ({
  icon,
  tone,
  children,
}: {
  icon?: IconLike;
  tone?: ToneName;
  children?: ReactNode;
}) => (
  <span className="tamb-kit-tile" data-tone={normalizeTone(tone)} aria-hidden>
    {icon ? <ControlIcon icon={icon} size="sm" /> : children}
  </span>
);
