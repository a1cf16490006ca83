import { createContext, type ReactNode, useCallback, useContext, useState } from 'react';
import './overlayLayer.css';

const overlayLayerAttribute = 'data-tamb-overlay-layer';

const PortalContainer = createContext<HTMLElement | null>(null);

/** Where menus, dialogs and the like are drawn. Without one, the document's body takes them. */
export const usePortalContainer = (): HTMLElement | null => useContext(PortalContainer);

/** The same for code outside of components. */
export const findOverlayLayer = (): HTMLElement =>
  document.querySelector<HTMLElement>(`[${overlayLayerAttribute}]`) ?? document.body;

/** Holds a part of the page, and above everything else the layer for what opens over it. */
export function KitOverlayLayerRoot({ children }: { children?: ReactNode }) {
  const [container, setContainer] = useState<HTMLElement | null>(null);
  const attach = useCallback((layer: HTMLElement | null) => {
    if (!layer) return;
    layer.showPopover();
    setContainer(layer);
    return () => {
      setContainer(null);
      layer.hidePopover();
    };
  }, []);
  return (
    <PortalContainer value={container}>
      {children}
      <div ref={attach} popover="manual" {...{ [overlayLayerAttribute]: '' }} />
    </PortalContainer>
  );
}
