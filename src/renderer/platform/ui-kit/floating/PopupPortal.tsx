import { type ComponentType, createContext, type ReactNode, useContext } from 'react';
import { usePortalContainer } from '../../overlays/overlayLayer.tsx';
import { type Layer, type LayerName, useLayer } from '../../overlays/useLayer.ts';

interface PortalProps {
  container?: HTMLElement;
  children?: ReactNode;
}

interface PopupPortalProps {
  /** The portal of the primitive, which draws nothing while the popup is gone. */
  as: ComponentType<PortalProps>;
  layer: LayerName;
  children: (layer: Layer) => ReactNode;
}

const IsInPopup = createContext(false);

/** Draws a popup in the overlay layer. What opens inside a popup stays in its portal, so that both count as one. */
export function PopupPortal({ as: Portal, layer, children }: PopupPortalProps) {
  const container = usePortalContainer();
  const isNested = useContext(IsInPopup);
  return (
    <Portal {...(container && !isNested && { container })}>
      <IsInPopup value={true}>
        <OnLayer name={layer}>{children}</OnLayer>
      </IsInPopup>
    </Portal>
  );
}

/** Mounted with the popup, so the level holds until the popup has faded out. */
const OnLayer = ({ name, children }: { name: LayerName; children: (layer: Layer) => ReactNode }) =>
  children(useLayer(name, true));
