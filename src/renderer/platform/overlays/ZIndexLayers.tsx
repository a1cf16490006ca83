import { type ReactNode, useLayoutEffect, useState } from 'react';
import { ZIndexContext } from './zIndexContext.ts';
import { createZIndexLevels, type ZIndexOptions } from './zIndexLevels.ts';

/** Gives a part of the page its own levels for everything that opens from it. */
export function ZIndexLayers({ children, startZIndex, step }: ZIndexOptions & { children?: ReactNode }) {
  const [levels] = useState(() => createZIndexLevels({ startZIndex, step }));
  useLayoutEffect(() => levels.configure({ startZIndex, step }), [levels, startZIndex, step]);
  return <ZIndexContext value={levels}>{children}</ZIndexContext>;
}
