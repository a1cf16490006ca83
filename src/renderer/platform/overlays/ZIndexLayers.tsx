import { createContext, type ReactNode, useLayoutEffect, useState } from 'react';
import { createZIndexLevels, type ZIndexLevels, type ZIndexOptions } from './zIndexLevels.ts';

/** Everything in a window shares its levels, so that what opens last lies on top. */
export const ZIndexContext = createContext<ZIndexLevels>(createZIndexLevels());

/** Gives a part of the page levels of its own. */
export function ZIndexLayers({ children, startZIndex, step }: ZIndexOptions & { children?: ReactNode }) {
  const [levels] = useState(() => createZIndexLevels({ startZIndex, step }));
  useLayoutEffect(() => levels.configure({ startZIndex, step }), [levels, startZIndex, step]);
  return <ZIndexContext value={levels}>{children}</ZIndexContext>;
}
