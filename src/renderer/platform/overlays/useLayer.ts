import { type CSSProperties, useContext, useLayoutEffect, useState } from 'react';
import { ZIndexContext } from './zIndexContext.ts';
import type { ZIndexLevels } from './zIndexLevels.ts';

/** Popovers, menus, dialogs and toasts lie in the order in which they opened; tooltips lie above them all. */
export type LayerName = 'popover' | 'tooltip';

export interface Layer {
  /** Null until a level is granted: an active popover has one before it is painted. */
  zIndex: number | null;
  /** For the outermost element that is drawn into the portal container. */
  style: CSSProperties;
}

const tooltipLayer: Layer = { zIndex: null, style: { zIndex: 10_000 } };
const noLayer: Layer = { zIndex: null, style: {} };

export function useLayer(name: LayerName, isActive: boolean): Layer {
  const levels = useContext(ZIndexContext);
  const [granted, setGranted] = useState(noLayer);
  const needsLevel = name === 'popover' && isActive;

  useLayoutEffect(() => (needsLevel ? claimLayer(levels, setGranted) : undefined), [levels, needsLevel]);

  return name === 'tooltip' ? tooltipLayer : granted;
}

function claimLayer(levels: ZIndexLevels, grant: (layer: Layer) => void): () => void {
  const { zIndex, release } = levels.claimZIndex();
  grant({ zIndex, style: { zIndex } });
  return () => {
    release();
    grant(noLayer);
  };
}
