import { DirectionProvider } from '@base-ui/react/direction-provider';
import type { ReactNode } from 'react';
// The order of the layers has to be known before a control's sheet loads.
import '../../theme/reset.css';
import { readingDirection } from '../../input/readingDirection.ts';
import { KitOverlayLayerRoot } from '../../overlays/overlayLayer.tsx';
import './galleryStage.css';

/** Gives popups the room that they need, and the layer that they are drawn in. */
export const Stage = ({ height, children }: { height: number; children: ReactNode }) => (
  <DirectionProvider direction={readingDirection()}>
    <KitOverlayLayerRoot>
      <div className="ui-gallery-stage" style={{ minHeight: height }}>
        {children}
      </div>
    </KitOverlayLayerRoot>
  </DirectionProvider>
);

/** A popup that stands open would lie over the other sections. */
export const isAlone = new URLSearchParams(location.search).has('section');

/** A place for one popup that stands open. */
export const Spot = ({ x, y, children }: { x: number; y: number; children: ReactNode }) => (
  <div className="ui-gallery-stage__spot" style={{ insetInlineStart: x, top: y }}>
    {children}
  </div>
);
