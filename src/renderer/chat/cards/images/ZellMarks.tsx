import type { CSSProperties } from 'react';
import { svgAddressOf } from './svgAddress.ts';

const LOGO = 'M150 110h900v210L470 897h580v220H150V907l580-577H150z';

const BADGE = svgAddressOf(
  38,
  24,
  `<rect x=".5" y=".5" width="37" height="23" rx="4" fill="#17181c" stroke="#fff6"/><path transform="translate(13 6) scale(.01)" d="${LOGO}" fill="#fff"/>`,
);

/** The logo, in the colour of the text around it. */
export const ZellLogoMark = ({ sizePx, style }: { sizePx: number; style?: CSSProperties }) => (
  <svg width={sizePx} height={sizePx} viewBox="0 0 1200 1227" style={style} aria-hidden>
    <path d={LOGO} fill="currentColor" />
  </svg>
);

export const CardBadgeImage = ({ heightPx, style }: { heightPx: number; style?: CSSProperties }) => (
  <img
    src={BADGE}
    alt=""
    draggable={false}
    width={Math.round((heightPx * 38) / 24)}
    height={heightPx}
    style={style}
  />
);
