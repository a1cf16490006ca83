import type { CSSProperties } from 'react';

/** Style records that callers and containers append to a control; later entries win. */
export type RootStyle = CSSProperties | readonly (RootStyle | null | false | undefined)[];

/** Style sheets decide how a control looks; only what a caller appends lands in the `style` attribute. */
export function composeStyle(parts: {
  rootClass: string;
  styles?: RootStyle | undefined;
  className?: string | undefined;
  style?: CSSProperties | undefined;
}): { className: string; style?: CSSProperties } {
  const className = parts.className ? `${parts.rootClass} ${parts.className}` : parts.rootClass;
  const style: CSSProperties = {};
  append(style, parts.styles);
  append(style, parts.style);
  return Object.keys(style).length > 0 ? { className, style } : { className };
}

function append(target: CSSProperties, styles: RootStyle | null | false | undefined): void {
  if (!styles) return;
  if (isList(styles)) for (const entry of styles) append(target, entry);
  else Object.assign(target, styles);
}

const isList = (styles: RootStyle): styles is Extract<RootStyle, readonly unknown[]> => Array.isArray(styles);
