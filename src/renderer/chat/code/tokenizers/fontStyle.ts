import type { CSSProperties } from 'react';

const ITALIC = 1;
const BOLD = 2;
const UNDERLINE = 4;
const LINE_THROUGH = 8;

export function fontStyleToCss(bits = 0): CSSProperties | undefined {
  if (bits === 0) return undefined;
  const decorations = [bits & UNDERLINE && 'underline', bits & LINE_THROUGH && 'line-through'].filter(
    Boolean,
  );
  return {
    ...((bits & ITALIC) !== 0 && { fontStyle: 'italic' }),
    ...((bits & BOLD) !== 0 && { fontWeight: 'bold' }),
    ...(decorations.length > 0 && { textDecoration: decorations.join(' ') }),
  };
}
